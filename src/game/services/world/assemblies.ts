import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import { type CaptureOptions, captureAssembly } from '#simulation/objects/assemblies/captureAssembly.ts';
import {
  type RestoredAssembly,
  type RestoreOptions,
  restoreAssembly,
} from '#simulation/objects/assemblies/restoreAssembly.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** Groups of objects that are saved and placed as a unit. */
export interface AssemblyServices {
  /** The assemblies defined by packages. */
  definitions(): { id: string; owner: string; label: string; parts: number }[];
  /** Captures the objects' current state, with the connections and joints among them. */
  capture(objects: readonly ObjectHandle[], options?: CaptureOptions): AssemblyDefinition;
  /** Places a captured or package-defined assembly, atomically. */
  restore(assembly: AssemblyDefinition | string, options?: RestoreOptions): RestoredAssembly;
}

export const createAssemblyServices = ({ world, active }: ServiceContext): AssemblyServices =>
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
