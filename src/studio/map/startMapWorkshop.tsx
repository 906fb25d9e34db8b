// Builds the Map Workshop's page, which lives as long as the window shows it.
import { createViewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import { cssColor } from '#core/cssColor.ts';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { UnsavedState } from '#studio/shared/project/unsavedState.ts';
import { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { createWorkshop } from './createWorkshop.ts';
import { debugHandle } from './debugHandle.ts';
import { DISCARD_QUESTION, start } from './editing/projectFiles.ts';
import { listenToDevices } from './input/listeners.ts';
import type { MapWorkshop } from './mapWorkshop.ts';
import { GameScreens } from './playtest/gameScreens.tsx';
import { problemReporter } from './playtest/problems.ts';
import { MapPage } from './view/mapPage.tsx';
import { isRunning, stepFrame } from './viewport/frame.ts';
import { Readouts } from './viewport/readouts.ts';
import { SelectionOutline } from './viewport/selectionOutline.ts';

export async function startMapWorkshop(): Promise<void> {
  await loadModes();
  const viewport = new Viewport();
  const { stage } = viewport;
  const workshop = createWorkshop(stage);
  const hands = createViewmodel(stage.camera);
  const screens = new GameScreens(workshop);
  const reportProblem = problemReporter(workshop);
  const readouts = new Readouts();
  const outline = new SelectionOutline();
  stage.scene.add(outline.root);
  const unsaved = followDocument(workshop);
  mountPage(workshop, () => <MapPage {...{ workshop, unsaved, viewport, readouts, screens }} />, {
    attribute: 'data-action',
  });
  unsaved.listenForTyping(':is(#properties, #map-lighting) input:is([type=text], [type=number])');
  listenToDevices(workshop, viewport.canvas, screens);

  await workshop.report(() => start(workshop));
  if (!workshop.world) return;
  viewport.start((dt) => {
    if (!isRunning(workshop)) return;
    const now = performance.now();
    stepFrame(workshop, dt, now, hands);
    viewport.showScope(workshop.world?.player);
    outline.update(workshop);
    screens.update();
    reportProblem();
    stage.render();
    readouts.update(workshop, now);
  });
  globalThis.__studio = debugHandle(workshop);
}

/** Keeps what lies outside the page's components up to date: the title, the tool's colour, the shell's unsaved flag. */
function followDocument(workshop: MapWorkshop): UnsavedState {
  const unsaved = new UnsavedState(workshop);
  const workspaces = { label: 'Choose workspace…', run: () => unsaved.leave(DISCARD_QUESTION) };
  workshop.actions = { ...workshop.actions, workspaces };
  workshop.subscribe(() => {
    const { mode } = workshop.tool;
    const { dirty } = workshop.editor;
    if (dirty && !unsaved.changed) unsaved.mark();
    else if (!dirty && unsaved.changed) unsaved.markClean();
    document.title = `${unsaved.dirty ? '* ' : ''}${workshop.name} — Zembrick Orrindel`;
    document.body.dataset.tool = mode;
    document.body.style.setProperty('--tool', cssColor(TOOL_PALETTE[mode]));
  });
  return unsaved;
}
