import type { ExportedAddon, ProjectKind } from '#content/projects/studioBridge.ts';
import { assert } from '#core/checks.ts';
import { chooseFile } from '../forms/panels.tsx';
import type { UnsavedState } from './unsavedState.ts';

const MIB = 1024 * 1024;
const DOWNLOAD_LIFETIME_MS = 1000;

/** False in a plain browser, where saving downloads and nothing can be exported. */
export const hasShell = (): boolean => globalThis.zembrickStudio !== undefined;

/** Offers JSON text as a download. */
export function download(text: string, name: string): void {
  const href = URL.createObjectURL(new Blob([text], { type: 'application/json' }));
  Object.assign(document.createElement('a'), { href, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_LIFETIME_MS);
}

interface ProjectFileOptions {
  readonly kind: ProjectKind;
  /** The page's `FileInput` for projects; its `onFile` calls `openFile`. */
  readonly inputId: string;
  readonly limitMiB: number;
  readonly tooLarge: string;
  /** Reads a file's text and makes it the project. It throws before changing anything if the text is refused. */
  onOpen(text: string, name: string): unknown;
}

interface SavedFile {
  readonly name: string;
  readonly downloaded: boolean;
}

interface SaveOptions {
  /** Called after the page's drafts were applied. `name` is the download's. */
  project(): { readonly text: string; readonly name: string };
  /** The status line's message, unless it is the usual one. */
  message?(saved: SavedFile): string;
}

const savedMessage = ({ name, downloaded }: SavedFile): string =>
  downloaded ? 'Project downloaded.' : `Saved ${name}`;

/** The message of a save that left out what was refused. */
export const withRefusal = (message: string, refused: string | undefined): string =>
  refused ? `${message.replace(/\.?$/, '.')} ${refused}` : message;

/** Opens, saves and exports a workshop's project: through the shell, or else with the browser's own means. */
export class ProjectFiles {
  readonly #unsaved: UnsavedState;
  readonly #options: ProjectFileOptions;
  /** The name of the project's file, if it has one. */
  #fileName: string | undefined;

  constructor(unsaved: UnsavedState, options: ProjectFileOptions) {
    this.#unsaved = unsaved;
    this.#options = options;
  }

  /** Asks `question` if there are unsaved changes. Resolves to whether a new project may take their place. */
  async mayStartNew(question: string): Promise<boolean> {
    const isAllowed = await this.#unsaved.mayDiscard(question);
    if (isAllowed) this.#fileName = undefined;
    return isAllowed;
  }

  /** Asks `question` if there are unsaved changes, then for a file. */
  async open(question: string): Promise<void> {
    const { kind, inputId, onOpen } = this.#options;
    if (!(await this.#unsaved.mayDiscard(question))) return;
    if (!globalThis.zembrickStudio) return chooseFile(inputId);
    const file = await globalThis.zembrickStudio[`${kind}Open`]();
    if (!file) return;
    await onOpen(file.text, file.name);
    this.#fileName = file.name;
  }

  async openFile(file: File): Promise<void> {
    const { limitMiB, tooLarge, onOpen } = this.#options;
    assert(file.size <= limitMiB * MIB, tooLarge);
    await onOpen(await file.text(), file.name);
  }

  /**
   * Saves the project with what was typed but not applied. What the project refuses stays unsaved, and the status line says
   * so. Resolves to false if the dialog is cancelled.
   */
  async save({ project, message = savedMessage }: SaveOptions): Promise<boolean> {
    const { page } = this.#unsaved;
    const refused = page.drafts.edited ? await page.drafts.apply() : undefined;
    const { text, name } = project();
    const { revision } = this.#unsaved;
    const bridge = globalThis.zembrickStudio;
    if (!bridge) download(text, name);
    const saved = bridge ? await bridge[`${this.#options.kind}Save`](text, this.#fileName) : { name };
    if (!saved) return false;
    this.#fileName = saved.name;
    this.#unsaved.markSaved(revision);
    page.note(
      withRefusal(message({ name: saved.name, downloaded: !bridge }), refused),
      refused !== undefined,
    );
    return true;
  }

  /** Resolves to undefined if the dialog is cancelled, or without the shell. */
  async export(text: string): Promise<ExportedAddon | undefined> {
    return globalThis.zembrickStudio?.[`${this.#options.kind}Export`](text);
  }
}
