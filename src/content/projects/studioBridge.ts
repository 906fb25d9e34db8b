// The IPC API between the Studio's pages and the desktop shell. Types only: the shell implements it.

export type ProjectKind = 'logic' | 'npc' | 'object' | 'vehicle' | 'weapon';

export interface OpenedFile {
  readonly text: string;
  /** The file name with its extension. */
  readonly name: string;
}

export interface SavedFile {
  readonly name: string;
}

export interface ExportedAddon {
  /** Absolute path of the new folder. */
  readonly path: string;
  /** The number of files written. */
  readonly files: number;
}

/** Map documents. Each request resolves to undefined if its dialog is cancelled, and rejects with a message to show. */
export interface MapRequests {
  /** The file becomes the save destination only after `acceptOpen`. */
  open(): Promise<OpenedFile | undefined>;
  /** Call once the page has loaded the text from `open`. */
  acceptOpen(): Promise<void>;
  /** Forgets the save destination. Call for a new map, and once the text from `importBsp` is loaded. */
  newDocument(): Promise<void>;
  save(text: string, saveAs?: boolean): Promise<SavedFile | undefined>;
  /** Converts a BSP file to an unsaved map document. */
  importBsp(): Promise<OpenedFile | undefined>;
  /** Adds a content folder that later imports search for textures. */
  sourceContent(): Promise<{ readonly folders: number } | undefined>;
}

/**
 * Workshop projects, passed as JSON text: `bridge[`${kind}Save`](text, fileName)`. A project that has no file yet has no
 * `fileName`. Cancellation and errors are as for maps.
 */
type ProjectRequests = Record<`${ProjectKind}Open`, () => Promise<OpenedFile | undefined>> &
  Record<`${ProjectKind}Save`, (text: string, fileName?: string) => Promise<SavedFile | undefined>> &
  Record<`${ProjectKind}Export`, (text: string) => Promise<ExportedAddon | undefined>>;

export interface StudioBridge extends MapRequests, Readonly<ProjectRequests> {
  /** Reports whether the page has unsaved changes. While it has, closing asks first and F5 does nothing. */
  dirty(changed: boolean): void;
}

declare global {
  /** Undefined when the page runs without the desktop shell; read it as `globalThis.zembrickStudio`. */
  var zembrickStudio: StudioBridge | undefined;
}
