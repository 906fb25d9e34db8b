// Opens, saves and exports the projects of one workshop for one Studio window.
import { existsSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { ExportBundle } from '#content/projects/addonFiles.ts';
import type { ExportedAddon, OpenedFile, SavedFile } from '#content/projects/studioBridge.ts';
import { assert } from '#core/checks.ts';
import { writeAtomically } from '../atomicWrite.ts';
import type { DesktopWindow, Dialogs } from '../platform/platform.ts';
import { busyGuard } from './busyGuard.ts';
import type { ContentFolders } from './installedContent.ts';
import { checkText, MIB, readWithin } from './sizeLimit.ts';
import type { WorkshopDescription } from './workshops.ts';
import { checkBundle, writeAddonFolder } from './writeAddonFolder.ts';

/** Each operation resolves to undefined if its dialog is cancelled. */
export interface ProjectFiles {
  open(): Promise<OpenedFile | undefined>;
  /** Always asks for the destination. `fileName` is that of the project's own file, if it has one. */
  save(text: unknown, fileName?: unknown): Promise<SavedFile | undefined>;
  export(text: unknown): Promise<ExportedAddon | undefined>;
}

/** An id that is fit to be suggested as a file name. */
const PROJECT_ID = /^[a-z][a-z0-9-]{0,63}$/;

/** The file of an exported package that holds its rules. */
const RULES_FILE = 'logic.json';

/** The folder of installed packages where the game finds the exported one. */
function packageRoot({ files }: ExportBundle): 'gamemodes' | 'addons' {
  const manifest = files.find(({ path }) => path === 'manifest.json');
  const isMode = manifest && 'text' in manifest && JSON.parse(manifest.text).type === 'mode';
  return isMode ? 'gamemodes' : 'addons';
}

export function createProjectFiles(
  workshop: WorkshopDescription,
  dialogs: Dialogs,
  window: DesktopWindow,
  folders: ContentFolders,
): ProjectFiles {
  const { name, sizeName, limitMiB, extension } = workshop;
  const limit = { bytes: limitMiB * MIB, message: `${sizeName} project exceeds ${limitMiB} MiB` };
  const filter = { name: workshop.filterName, extensions: [extension] };
  const run = busyGuard(`Wait for the current ${name} file operation`);
  /** The file last opened or saved, and the name that its project's id suggests. */
  let last: { readonly path: string; readonly name: string } | undefined;

  function nameFor({ id }: { readonly id?: unknown }): string {
    const stem = typeof id === 'string' && PROJECT_ID.test(id) ? id : `${name.toLowerCase()}-project`;
    return `${stem}.${extension}`;
  }

  function parse(text: unknown): unknown {
    checkText(text, limit);
    return JSON.parse(text);
  }

  async function open() {
    const path = await dialogs.openFile(window, { title: workshop.openTitle, filter });
    if (path === undefined) return undefined;
    const text = (await readWithin(path, limit)).toString();
    const project = (await workshop.module(folders)).readDraft(parse(text));
    last = { path, name: nameFor(project) };
    return { text, name: basename(path) };
  }

  async function save(text: unknown, fileName: unknown) {
    const project = (await workshop.module(folders)).readDraft(parse(text));
    const indented = JSON.stringify(project, null, 2);
    // Indentation can push a project over the limit, and such a file could never be opened again.
    const saved = Buffer.byteLength(indented) <= limit.bytes ? indented : JSON.stringify(project);
    const ownName = nameFor(project);
    // A new project, or one with another id, must not take the place of the last one.
    const suggested = last?.name === ownName && basename(last.path) === fileName ? last.path : ownName;
    const path = await dialogs.saveFile(window, { title: workshop.saveTitle, filter, suggested });
    if (path === undefined) return undefined;
    await writeAtomically(path, saved);
    last = { path, name: ownName };
    return { name: basename(path) };
  }

  async function exportAddon(text: unknown) {
    const bundle = await (await workshop.module(folders)).exportFiles(parse(text));
    checkBundle(bundle);
    const start = folders.roots[packageRoot(bundle)];
    const parent = await dialogs.openFolder(window, { title: workshop.exportTitle, start });
    if (parent === undefined) return undefined;
    const path = join(parent, bundle.id);
    assert(
      await writeAddonFolder(path, bundle),
      `An addon folder named "${bundle.id}" already exists there and is never overwritten. Choose another parent folder, remove the old copy yourself, or change the ${workshop.idLabel}.`,
    );
    if (parent === start) await warnIfInstalledTwice(bundle);
    return { path, files: bundle.files.length };
  }

  /** Rules that were installed as an addon before they became a game mode, or the reverse, would run twice. */
  async function warnIfInstalledTwice(bundle: ExportBundle): Promise<void> {
    const isMode = packageRoot(bundle) === 'gamemodes';
    const duplicate = join(folders.roots[isMode ? 'addons' : 'gamemodes'] ?? '', bundle.id);
    const hasRules = bundle.files.some(({ path }) => path === RULES_FILE);
    if (!hasRules || !existsSync(join(duplicate, RULES_FILE))) return;
    await dialogs.ask(window, {
      message: `"${bundle.id}" is also installed as ${isMode ? 'an addon' : 'a game mode'}.`,
      detail: `An addon's rules run in every game mode, so both would take part in this one. Remove the old one: ${duplicate}`,
      buttons: ['OK'],
      defaultButton: 0,
    });
  }

  return {
    open: () => run(open),
    save: (text, fileName) => run(() => save(text, fileName)),
    export: (text) => run(() => exportAddon(text)),
  };
}
