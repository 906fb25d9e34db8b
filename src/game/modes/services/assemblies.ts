import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { type CaptureOptions, captureAssembly } from '#simulation/objects/captureAssembly.ts';
import type { ObjectHandle } from '#simulation/objects/objectRecord.ts';
import {
  type RestoredAssembly,
  type RestoreOptions,
  restoreAssembly,
} from '#simulation/objects/restoreAssembly.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Groups of objects that are kept and placed as one. */
export interface AssemblyServices {
  /** Those that packages brought along. */
  definitions(): { id: string; owner: string; label: string; parts: number }[];
  /** The objects as they are now, with the connections and joints among them. */
  capture(objects: readonly ObjectHandle[], options?: CaptureOptions): AssemblyDefinition;
  /** Places one that was captured, or that a package defines, whole or not at all. */
  restore(assembly: AssemblyDefinition | string, options?: RestoreOptions): RestoredAssembly;
}

export const assemblyFamily = ({ world, active }: ServiceContext): AssemblyServices =>
  Object.freeze<AssemblyServices>({
    definitions() {
      active();
      return world.assemblyDefinitions.list();
    },
    capture(objects, options) {
      active();
      return captureAssembly(world.objects, objects, options);
    },
    restore(assembly, options) {
      active();
      const definition = typeof assembly === 'string' ? world.assemblyDefinitions.get(assembly) : assembly;
      return restoreAssembly(world.objects, definition, options);
    },
  });
