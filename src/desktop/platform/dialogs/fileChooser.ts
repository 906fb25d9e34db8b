// File system side of the file dialogs: lists and creates folders, and validates the user's choice.
import { existsSync, statSync } from 'node:fs';
import { mkdir, readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, extname, isAbsolute, join, parse, resolve } from 'node:path';
import { fileErrorMessage } from '../fileErrors.ts';
import type { FileFilter } from '../platform.ts';
import type { DialogReply, DialogRequest, DialogSetup, Listing, Place } from './dialogSetup.ts';
import { homePlaces, isReachable } from './homePlaces.ts';

export interface ChooserOptions {
  readonly kind: 'open' | 'save' | 'folder';
  readonly title: string;
  readonly filter?: FileFilter;
  /** The name for a new file, or the full path of a file being saved again. */
  readonly suggested?: string;
  readonly last?: string | undefined;
}

/** The dialog doesn't wait longer for a network drive that is out of reach. */
const DRIVE_TIMEOUT_MS = 300;

export class FileChooser {
  readonly #options: ChooserOptions;
  readonly #places: readonly Place[];
  /** The current folder; after a choice, the chosen folder or the one containing the chosen file. */
  folder: string;

  /** `places` are offered besides the user's own folders. */
  constructor(options: ChooserOptions, places: readonly Place[] = []) {
    this.#options = options;
    this.#places = places;
    const { suggested = '', last } = options;
    this.folder = isAbsolute(suggested) ? dirname(suggested) : (last ?? '');
  }

  async setup(): Promise<DialogSetup> {
    const { kind, title, filter, suggested = '' } = this.#options;
    const extensions = filter?.extensions.map((extension) => `*.${extension}`).join(', ');
    const home = await homePlaces();
    this.folder ||= home.find(({ name }) => name === 'Documents')?.path ?? homedir();
    return {
      kind,
      title,
      suggested: isAbsolute(suggested) ? basename(suggested) : unusedName(this.folder, suggested),
      filter: filter ? `${filter.name} (${extensions})` : '',
      places: [...home, ...this.#places, ...(await rootPlaces())],
      start: this.folder,
    };
  }

  async handleRequest(
    request: DialogRequest,
  ): Promise<{ reply: DialogReply } | { result: string | undefined }> {
    if ('button' in request) return { result: undefined };
    if ('list' in request) return { reply: await this.#list(resolve(this.folder, request.list)) };
    if ('makeFolder' in request)
      return { reply: await this.#make(request.inside, completed(request.makeFolder)) };
    return this.#choose(resolve(request.inside, completed(request.choose)), request.replace === true);
  }

  async #list(path: string): Promise<Listing> {
    const parent = dirname(path) === path ? undefined : dirname(path);
    try {
      const entries = await readdir(path, { withFileTypes: true });
      const names = entries.filter(({ name }) => !name.startsWith('.')).sort(byName);
      const folders = names.filter((entry) =>
        entry.isSymbolicLink() ? isFolder(join(path, entry.name)) : entry.isDirectory(),
      );
      const files = names.filter((entry) => !folders.includes(entry) && this.#shows(entry.name));
      this.folder = path;
      return { path, parent, folders: folders.map(nameOf), files: files.map(nameOf) };
    } catch (error) {
      return { path, parent, folders: [], files: [], problem: errorMessage(error) };
    }
  }

  async #make(inside: string, name: string): Promise<Listing> {
    if (isAbsolute(name) && isFolder(name)) return this.#list(name);
    // Accept a single path segment only.
    if (name !== basename(name) || name === '..' || name === '.') {
      return { ...(await this.#list(inside)), problem: `“${name}” can't be the name of a folder.` };
    }
    const problem = nameProblem(name);
    if (problem) return { ...(await this.#list(inside)), problem };
    try {
      await mkdir(join(inside, name));
      return await this.#list(join(inside, name));
    } catch (error) {
      return { ...(await this.#list(inside)), problem: errorMessage(error) };
    }
  }

  async #choose(
    path: string,
    replace: boolean,
  ): Promise<{ reply: DialogReply } | { result: string | undefined }> {
    const { kind, filter } = this.#options;
    if (kind === 'folder') {
      if (!isFolder(path)) {
        const { problem } = await this.#list(path);
        return { reply: { ...(await this.#list(this.folder)), problem } };
      }
      this.folder = path;
      return { result: path };
    }
    if (isFolder(path)) return { reply: await this.#list(path) };
    const [extension] = filter?.extensions ?? [];
    const lacksExtension = extension !== undefined && extname(path).toLowerCase() !== `.${extension}`;
    const full = lacksExtension && (kind === 'save' || !existsSync(path)) ? `${path}.${extension}` : path;
    if (kind === 'open' && !existsSync(full)) {
      return {
        reply: { ...(await this.#list(dirname(path))), problem: `There is no file “${basename(path)}”.` },
      };
    }
    const problem = kind === 'save' && nameProblem(basename(full));
    if (problem) return { reply: { ...(await this.#list(dirname(full))), problem } };
    if (kind === 'save' && !replace && existsSync(full)) return { reply: { replaces: basename(full) } };
    this.folder = dirname(full);
    return { result: full };
  }

  #shows(name: string): boolean {
    const { kind, filter } = this.#options;
    if (kind === 'folder') return false;
    return (
      filter === undefined ||
      filter.extensions.some((extension) => extname(name).toLowerCase() === `.${extension}`)
    );
  }
}

/**
 * Why Windows can't have a file or folder of this name. Node would create some of them: text after a colon goes into a
 * hidden part of another file, and what is named like a device can't be opened or deleted in Explorer.
 */
function nameProblem(name: string): string | undefined {
  if (process.platform !== 'win32') return undefined;
  if (/[<>:"|?*]/.test(name)) return 'Windows allows none of these in a name: < > : " | ? *';
  const isReserved = /^(con|prn|aux|nul|com\d|lpt\d)(\.|$)|\.$/i.test(name);
  return isReserved ? `Windows doesn't allow the name “${name}”.` : undefined;
}

/** The name, with a number if another file has it. */
function unusedName(folder: string, fileName: string): string {
  const { name, ext } = parse(fileName);
  let unused = fileName;
  for (let number = 2; name && existsSync(join(folder, unused)); number++) unused = `${name} ${number}${ext}`;
  return unused;
}

/** False also for what can't be examined, such as a link to itself or a name that is too long. */
function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}

/** Completes a typed path: "~" is the home folder, and on Windows "D:" alone would be the drive's current folder. */
const completed = (typed: string): string =>
  process.platform === 'win32' && /^[a-z]:$/i.test(typed)
    ? `${typed}\\`
    : typed.replace(/^~(?=$|[\\/])/, () => homedir());

const nameOf = ({ name }: { readonly name: string }): string => name;
const byName = (a: { readonly name: string }, b: { readonly name: string }): number =>
  a.name.localeCompare(b.name, undefined, { numeric: true });

/** The root folder, or on Windows each drive. */
async function rootPlaces(): Promise<Place[]> {
  if (process.platform !== 'win32') return [{ name: 'Computer', path: '/' }];
  const drives = await Promise.all(
    Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', async (letter) => {
      const path = `${letter}:\\`;
      return (await isReachable(path, DRIVE_TIMEOUT_MS)) ? [{ name: `${letter}:`, path }] : [];
    }),
  );
  return drives.flat();
}

const ERROR_MESSAGES: Readonly<Record<string, string>> = {
  EACCES: 'You may not open this folder.',
  EPERM: 'You may not open this folder.',
  ENOENT: 'This folder does not exist.',
  EEXIST: 'A folder or file of that name exists already.',
};

const errorMessage = (error: unknown): string =>
  ERROR_MESSAGES[(error as NodeJS.ErrnoException).code ?? ''] ?? fileErrorMessage(error);
