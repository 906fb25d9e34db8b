import { isRecord } from '#core/plainData.ts';
import type { RoleSpec } from '#simulation/npc/role.ts';

interface Writer {
  readonly package: string;
  readonly role: string;
  readonly kind: 'definition' | 'patch';
}

/** One definition or change, with what it said. */
export interface RoleLayer extends Writer {
  readonly said: RoleSpec;
}

/** Who said what of a role and its ancestors, and who was overruled. */
export interface RoleProvenance {
  readonly id: string;
  readonly owner: string;
  readonly chain: readonly string[];
  /** From the first to the last word. */
  readonly layers: readonly (Writer & { readonly fields: readonly string[] })[];
  readonly overrides: readonly {
    readonly field: string;
    readonly previous: Writer;
    readonly next: Writer;
  }[];
}

/** Who overruled what another package had said, in the order in which it happened. */
export function roleHistory(said: readonly RoleLayer[]): Pick<RoleProvenance, 'layers' | 'overrides'> {
  const layers: RoleProvenance['layers'][number][] = [];
  const overrides: RoleProvenance['overrides'][number][] = [];
  const last = new Map<string, Writer>();
  for (const { role, package: by, kind, said: words } of said) {
    const writer: Writer = { package: by, role, kind };
    const fields = [...fieldPaths(words)];
    layers.push({ ...writer, fields });
    for (const field of fields) {
      const previous = last.get(field);
      if (previous && previous.package !== by) {
        overrides.push({ field, previous: { ...previous }, next: { ...writer } });
      }
      last.set(field, writer);
    }
  }
  return { layers, overrides };
}

/** "look.model" for what stands in a record within the record. */
function* fieldPaths(record: object, prefix = ''): Generator<string> {
  for (const [key, value] of Object.entries(record)) {
    if (key === 'extends' || value === undefined) continue;
    if (isRecord(value)) yield* fieldPaths(value, `${prefix}${key}.`);
    else yield prefix + key;
  }
}
