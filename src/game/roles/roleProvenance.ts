import { isRecord } from '#core/plainData.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';

interface Writer {
  readonly package: string;
  readonly role: string;
  readonly kind: 'definition' | 'patch';
}

/** One definition or patch, with its content. */
export interface RoleLayer extends Writer {
  readonly spec: RoleSpec;
}

/** Which package set which fields of a role and its ancestors, and which were overridden. */
export interface RoleProvenance {
  readonly id: string;
  readonly owner: string;
  readonly chain: readonly string[];
  /** In order of application. */
  readonly layers: readonly (Writer & { readonly fields: readonly string[] })[];
  readonly overrides: readonly {
    readonly field: string;
    readonly previous: Writer;
    readonly next: Writer;
  }[];
}

/** Lists the layers' fields, and each override of one package's field by another, in order. */
export function roleHistory(applied: readonly RoleLayer[]): Pick<RoleProvenance, 'layers' | 'overrides'> {
  const layers: RoleProvenance['layers'][number][] = [];
  const overrides: RoleProvenance['overrides'][number][] = [];
  const last = new Map<string, Writer>();
  for (const { role, package: by, kind, spec } of applied) {
    const writer: Writer = { package: by, role, kind };
    const fields = [...fieldPaths(spec)];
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

/** Yields the dotted path of each leaf field, such as "look.model". */
function* fieldPaths(record: object, prefix = ''): Generator<string> {
  for (const [key, value] of Object.entries(record)) {
    if (key === 'extends' || value === undefined) continue;
    if (isRecord(value)) yield* fieldPaths(value, `${prefix}${key}.`);
    else yield prefix + key;
  }
}
