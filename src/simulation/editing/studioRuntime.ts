import type { MapDocument, Shared } from '#content/documents/mapDocument.ts';

/** A world that shows a map document, whoever made it. */
export interface StudioRuntime {
  /** Puts the world on the stage. When that fails, the world before it is still there. */
  activate(): void;
  dispose(): void;
  /** What would bring the running world to another document; nothing when it has to be built anew. */
  preparePatch?(document: Shared<MapDocument>): Promise<RuntimePatch | undefined>;
}

export interface RuntimePatch {
  /** Changes the world at once, or not at all. */
  commit(): void;
  /** Frees what was prepared and not committed. */
  dispose(): void;
}

/** Neither option makes a world to edit in. */
export interface RuntimeOptions {
  /** Another map is opened: nobody stays where they stood. */
  readonly resetView?: boolean;
  /** The mode that the map is tried out in. */
  readonly playtest?: string;
}

/** Makes a world that is not on the stage yet. */
export type PrepareRuntime<Runtime extends StudioRuntime> = (
  document: MapDocument,
  options: RuntimeOptions,
) => Promise<Runtime>;
