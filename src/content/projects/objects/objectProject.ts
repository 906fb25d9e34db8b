// The Object Workshop's document: a pack of world objects and saved assemblies, saved as a `.zbobjects` file.
import type { AuthoredObject, ObjectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import type { AssemblyDefinition } from '#content/documents/assembly.ts';
import type { WorkshopProject } from '../projectMetadata.ts';
import type { EmbeddedObjectModel } from './objectModel.ts';

/** Unapplied form values by control id: booleans for check boxes, otherwise the text as typed. */
export type DraftFields = Record<string, boolean | string>;

export interface ObjectEntry<Definition = AuthoredObject> {
  /** Names the model file and, after the pack's id and a dot, the registered object. */
  id: string;
  definition: Definition;
  model?: EmbeddedObjectModel;
  /** Blocks the export. */
  draftFields?: DraftFields;
}

export interface AssemblyEntry {
  id: string;
  /** Its parts name the pack's models by `localModelId`. */
  definition: AssemblyDefinition;
}

/** In a draft, ids, definitions and assemblies may hold any plain data. */
export interface ObjectProject<Definition = AuthoredObject> extends WorkshopProject {
  /** 2 with embedded models or assemblies; 3 with doors or installed models. */
  formatVersion: 1 | 2 | 3;
  objects: ObjectEntry<Definition>[];
  assemblies?: AssemblyEntry[];
}

export type ValidObjectProject = ObjectProject<ObjectDefinition>;

export const OBJECT_FORMAT = 'zembrick.objects';
/** In characters of compact JSON. */
export const OBJECT_PROJECT_LIMIT = 96 * 1024 * 1024;
/** For objects, and for assemblies. */
export const MAX_ENTRIES = 64;
/** Stands for the pack's id inside a project, so that renaming the pack keeps its assemblies intact. */
export const LOCAL_NAMESPACE = 'local';

export const modelId = (namespace: string, objectId: string): string => `${namespace}.${objectId}.model`;
export const localModelId = (objectId: string): string => modelId(LOCAL_NAMESPACE, objectId);

/** The definitions of all objects, then those of all assembly parts. */
export const allDefinitions = ({ objects, assemblies = [] }: ValidObjectProject): ObjectDefinition[] =>
  [...objects, ...assemblies.flatMap(({ definition }) => definition.parts)].map(
    ({ definition }) => definition,
  );

export const newObjectProject = (): ObjectProject => ({
  format: OBJECT_FORMAT,
  formatVersion: 1,
  id: 'my-objects',
  label: 'My objects',
  summary: '',
  description: '',
  author: '',
  version: '1.0.0',
  objects: [
    {
      id: 'lamp',
      definition: {
        label: 'My lamp',
        size: [0.3, 0.3, 0.3],
        color: 0xe7d5a6,
        physics: { mode: 'dynamic', mass: 2 },
        components: { light: { type: 'point', color: 0xffdfaf, intensity: 2, range: 12, on: true } },
      },
    },
  ],
});
