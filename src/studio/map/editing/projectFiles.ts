// The document's life: New, Open, the BSP import and Save. The shell shows the dialogs and touches the disk.
import { input } from '#client/input/deviceInput.ts';
import { parseDocument, serializeDocument } from '#content/documents/documentText.ts';
import { withInstalledVersions } from '#content/documents/installedVersions.ts';
import type { MapDocument } from '#content/documents/mapDocument.ts';
import type { OpenedFile } from '#content/projects/studioBridge.ts';
import { assert } from '#core/checks.ts';
import { BUSY_REASON } from '#studio/shared/page/studioPage.ts';
import { withRefusal } from '#studio/shared/project/projectFiles.ts';
import { missingModel } from '#studio/shared/runtime/authoringPatches.ts';
import { setPose } from '#studio/shared/runtime/studioWorld.ts';
import { type MapWorkshop, UNTITLED } from '../mapWorkshop.ts';
import { blankMap } from './blankMap.ts';
import { change } from './change.ts';
import { setSelection } from './selection.ts';

export const DISCARD_QUESTION = 'Discard unsaved map changes? Save first if you want to keep them.';
const START_STUDIO = 'Start the desktop Studio with "npm start -- --studio".';

/** Builds the first world. */
export async function start(workshop: MapWorkshop): Promise<void> {
  await change(workshop, () => workshop.editor.initialize());
  showOverview(workshop);
  workshop.note(
    globalThis.zembrickStudio
      ? 'Ready. Create a map or open an .zbm file.'
      : `Browser preview: native open and save are unavailable. ${START_STUDIO}`,
  );
}

/** Looks down on the spawn point. Among imported meshes that view may be inside a wall, so there it stays at the spawn. */
function showOverview({ world, document: { data } }: MapWorkshop): void {
  if (!world?.player || data.objects.some(({ type }) => type === 'mesh')) return;
  const { x, y, z } = world.player.pos;
  const ground = world.map.heightAt(x + 8, z + 14);
  setPose(world.player, { position: [x + 8, Math.max(y, ground) + 5, z + 14], yaw: 0.35, pitch: -0.35 });
}

/** Whether the open map may be replaced. Asks if it has unsaved changes, or values that were not applied. */
async function discard(workshop: MapWorkshop): Promise<boolean> {
  assert(!workshop.testing, 'Stop playtest and wait before opening a map');
  assert(!workshop.working, BUSY_REASON);
  if (!workshop.editor.dirty && !workshop.drafts.edited) return true;
  // A shortcut may come while the pointer is locked, and the question needs the cursor.
  input.exitLock();
  return workshop.confirm(DISCARD_QUESTION);
}

async function load(workshop: MapWorkshop, document: MapDocument, name: string): Promise<void> {
  await workshop.editor.open(document);
  workshop.name = name;
  setSelection(workshop, undefined);
  showOverview(workshop);
}

const loadFile = (workshop: MapWorkshop, { text, name }: OpenedFile): Promise<void> =>
  load(workshop, withInstalledVersions(parseDocument(text), true) as MapDocument, name);

export async function newDocument(workshop: MapWorkshop): Promise<void> {
  if (!(await discard(workshop))) return;
  await change(workshop, async () => {
    await load(workshop, blankMap(), UNTITLED);
    await globalThis.zembrickStudio?.newDocument();
  });
  workshop.note('New map.');
}

export async function open(workshop: MapWorkshop): Promise<void> {
  const bridge = globalThis.zembrickStudio;
  if (!bridge) return workshop.note(`Native map opening needs the desktop Studio. ${START_STUDIO}`);
  if (!(await discard(workshop))) return;
  await change(workshop, async () => {
    const file = await bridge.open();
    if (!file) return;
    await loadFile(workshop, file);
    await bridge.acceptOpen();
    const { document, world } = workshop;
    const missing = new Set(
      document.data.objects.flatMap((object) => (world && missingModel(object, world)) ?? []),
    );
    const standIns = ` Plain shapes stand in for models that the installed packs lack: ${[...missing].join(', ')}.`;
    workshop.note(`Map opened.${missing.size > 0 ? standIns : ''}`);
  });
}

/** Resolves to whether a map was imported. */
export async function importBsp(workshop: MapWorkshop): Promise<boolean> {
  const bridge = globalThis.zembrickStudio;
  if (!bridge) workshop.note(`BSP import needs the desktop Studio. ${START_STUDIO}`);
  if (!bridge || !(await discard(workshop))) return false;
  return change(workshop, async () => {
    const file = await bridge.importBsp();
    if (!file) return false;
    await loadFile(workshop, file);
    workshop.editor.markSaved('');
    await bridge.newDocument();
    workshop.movement = 'noclip';
    const player = workshop.world?.player;
    const [x, y, z] = workshop.document.data.spawn;
    if (player) setPose(player, { position: [x, y + 2, z], yaw: player.yaw, pitch: 0 });
    workshop.note(
      'BSP imported with textures and engine doors. Save as .zbm; review replacements in the import report.',
    );
    return true;
  });
}

export async function addSourceContent(workshop: MapWorkshop): Promise<void> {
  const bridge = globalThis.zembrickStudio;
  if (!bridge) return workshop.note('Local Source content folders require the desktop Studio.');
  const added = await bridge.sourceContent();
  if (!added) return;
  workshop.note(
    `Added Source content folder (${added.folders} total this session). Reimport the BSP to resolve its original materials.`,
  );
}

export async function save(workshop: MapWorkshop, saveAs = false): Promise<void> {
  const bridge = globalThis.zembrickStudio;
  if (!bridge) return workshop.note(`Native map saving requires Orrindel. ${START_STUDIO}`);
  const refused = workshop.drafts.edited ? await workshop.drafts.apply() : undefined;
  await change(workshop, async () => {
    const text = serializeDocument(workshop.document as MapDocument);
    const saved = await bridge.save(text, saveAs).catch((failure) => {
      // The file may be gone or hold another version, which makes this map the only copy.
      workshop.editor.markSaved('');
      throw failure;
    });
    if (!saved) return;
    workshop.editor.markSaved(text);
    workshop.name = saved.name;
    workshop.note(withRefusal('Map saved.', refused), refused !== undefined);
  });
}
