import type { MapDocument, Shared } from '#content/documents/mapDocument.ts';

/** A running world built from a map document. */
export interface StudioRuntime {
  /** Makes this the active world. On failure the previous one stays active. */
  activate(): void;
  dispose(): void;
  /** Prepares an in-place update to another document; resolves to undefined if a rebuild is needed. */
  preparePatch?(document: Shared<MapDocument>): Promise<RuntimePatch | undefined>;
}

export interface RuntimePatch {
  /** Applies the patch atomically. */
  commit(): void;
  /** Disposes whatever was prepared but not committed. */
  dispose(): void;
}

/** With neither option, the world is for editing. */
export interface RuntimeOptions {
  /** A different map is being opened, so the previous position is not kept. */
  readonly resetView?: boolean;
  /** The mode to playtest in. */
  readonly playtest?: string;
}

/** Builds a world without activating it. */
export type PrepareRuntime<Runtime extends StudioRuntime> = (
  document: MapDocument,
  options: RuntimeOptions,
) => Promise<Runtime>;
