/*
 * Keeps assemblies by ID together with the package that owns them. Validation happens once, in
 * define, so get and list can rely on complete definitions; get passes the stored one through
 * cloneData for each caller.
 */
import { isModelId } from '#content/definitions/ids.ts';
import type { CleanUp } from '#core/disposal.ts';
import { cloneData } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import type { AssemblyDefinition } from './assembly.ts';
import { validateAssembly } from './assemblyCheck.ts';

interface OwnedAssembly {
  readonly owner: string;
  readonly definition: AssemblyDefinition;
}

/** The registry of assemblies that a world's packages define. */
export class AssemblyDefinitions implements Restorable {
  readonly definitions = new Map<string, OwnedAssembly>();

  /**
   * Capturing growth is enough because define only adds entries: it refuses a known ID, so none is
   * replaced.
   */
  capture(): CleanUp {
    return captureGrowth(this.definitions);
  }

  define(owner: string, id: string, value: unknown): string {
    // The dot is part of the prefix: owner `pack` may define `pack.tower` but not `packs.tower`.
    if (!isModelId(id) || !id.startsWith(`${owner}.`) || this.definitions.has(id)) {
      throw new Error('Assembly ID must be unique and start with the package ID');
    }
    // Validation runs before the entry is set, so a failed definition leaves the registry
    // unchanged.
    this.definitions.set(id, { owner, definition: validateAssembly(value) });
    return id;
  }

  get(id: string): AssemblyDefinition {
    const known = this.definitions.get(id);
    if (!known) throw new Error(`Unknown assembly: ${id}`);
    return cloneData(known.definition);
  }

  list(): { id: string; owner: string; label: string; parts: number }[] {
    return Array.from(this.definitions, ([id, { owner, definition }]) => ({
      id,
      owner,
      label: definition.label,
      parts: definition.parts.length,
    }));
  }
}
