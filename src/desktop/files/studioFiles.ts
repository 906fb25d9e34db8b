// The map file service of one Studio window. The page owns the document; this keeps only paths and fingerprints.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import type { MapRequests, OpenedFile, SavedFile } from '#content/projects/studioBridge.ts';
import { assert } from '#core/checks.ts';
import { writeAtomically } from '../atomicWrite.ts';
import type { DesktopWindow, Dialogs } from '../platform/platform.ts';
import { busyGuard } from './busyGuard.ts';
import { MAP_LIMIT, validate } from './mapText.ts';
import { readWithin } from './sizeLimit.ts';

interface FileRecord {
  readonly path: string;
  /** The fingerprint of the text last read from or written to the file. */
  readonly hash: string;
}

/** Converts a BSP file to a map document, with textures from the content folders `roots`. */
type MapImporter = (path: string, roots: readonly string[]) => Promise<OpenedFile>;

const MAP_FILTER = { name: 'Zembrick map', extensions: ['zbm'] };

const fingerprint = (text: string): string => createHash('sha256').update(text).digest('hex');

export class StudioFiles implements MapRequests {
  readonly #dialogs: Dialogs;
  readonly #window: DesktopWindow;
  readonly #importMap: MapImporter;
  readonly #run = busyGuard('A file dialog or save is already active');
  readonly #sourceRoots = new Set<string>();
  /** Where a plain save writes. */
  #current: FileRecord | undefined;
  /** Opened, but not yet accepted by the page. */
  #pending: FileRecord | undefined;
  /** Changes when the page replaces its document, so that a slower operation can't attach a file to the new one. */
  #generation = 0;

  constructor(dialogs: Dialogs, window: DesktopWindow, importMap: MapImporter) {
    this.#dialogs = dialogs;
    this.#window = window;
    this.#importMap = importMap;
  }

  open(): Promise<OpenedFile | undefined> {
    return this.#run(async () => {
      const generation = this.#generation;
      const path = await this.#dialogs.openFile(this.#window, {
        title: 'Open Zembrick map',
        filter: MAP_FILTER,
      });
      if (path === undefined) return undefined;
      const text = await validate((await readWithin(path, MAP_LIMIT)).toString());
      if (generation === this.#generation) this.#pending = { path, hash: fingerprint(text) };
      return { text, name: basename(path) };
    });
  }

  async acceptOpen(): Promise<void> {
    assert(this.#pending, 'No pending map');
    this.#replaceDocument(this.#pending);
  }

  async newDocument(): Promise<void> {
    this.#replaceDocument(undefined);
  }

  save(given: unknown, saveAs = false): Promise<SavedFile | undefined> {
    return this.#run(async () => {
      const [generation, current] = [this.#generation, this.#current];
      const text = await validate(given);
      const isChosen = saveAs || !current;
      const path = isChosen
        ? await this.#dialogs.saveFile(this.#window, {
            title: 'Save Zembrick map',
            filter: MAP_FILTER,
            suggested: current?.path ?? 'Untitled.zbm',
          })
        : current.path;
      if (path === undefined) return undefined;
      if (path === current?.path) await checkUnchanged(current, isChosen);
      await writeAtomically(path, text);
      if (generation === this.#generation) this.#current = { path, hash: fingerprint(text) };
      return { name: basename(path) };
    });
  }

  importBsp(): Promise<OpenedFile | undefined> {
    return this.#run(async () => {
      const path = await this.#dialogs.openFile(this.#window, {
        title: 'Import Source BSP with textures and engine doors',
        filter: { name: 'Source BSP map', extensions: ['bsp'] },
      });
      return path === undefined ? undefined : this.#importMap(path, [...this.#sourceRoots]);
    });
  }

  sourceContent(): Promise<{ folders: number } | undefined> {
    return this.#run(async () => {
      const folder = await this.#dialogs.openFolder(this.#window, {
        title: 'Add local Source game content folder (contains materials or *_dir.vpk)',
      });
      return folder === undefined ? undefined : { folders: this.#sourceRoots.add(folder).size };
    });
  }

  #replaceDocument(file: FileRecord | undefined): void {
    this.#generation++;
    this.#current = file;
    this.#pending = undefined;
  }
}

/** Throws if another program has changed the file, or removed it and the user didn't choose its name again. */
async function checkUnchanged({ path, hash }: FileRecord, isChosen: boolean): Promise<void> {
  const text = await readFile(path, 'utf8').catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'ENOENT') throw error;
  });
  if (text === undefined) assert(isChosen, 'Map was moved or removed. Use Save As.');
  else assert(fingerprint(text) === hash, 'Map changed on disk. Use Save As to preserve both versions.');
}
