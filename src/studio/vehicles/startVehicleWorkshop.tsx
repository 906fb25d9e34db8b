// The Vehicle Workshop's composition root.
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import { vehicleActions } from './actions.ts';
import { placePoint } from './editing/panelActions.ts';
import { createVehicleFiles, type VehicleFiles } from './editing/projectFiles.ts';
import { addPreset, importBuffer, loadFirstVehicle } from './editing/vehicleList.ts';
import { TestDrive } from './testRoom/vehicleTestRoom.ts';
import { VehicleState } from './vehicleWorkshop.ts';
import { VehiclePage } from './view/vehiclePage.tsx';

declare global {
  /** For automated checks. */
  var __vehicleWorkshop: ReturnType<typeof debugHandle>;
}

export async function startVehicleWorkshop(): Promise<void> {
  const state = new VehicleState();
  const { page } = state;
  const files = createVehicleFiles(state);
  const drive = new TestDrive(state);
  page.actions = vehicleActions(state, files, drive);
  page.subscribe(() => document.body.classList.toggle('testing-vehicle', state.test.running));
  mountPage(page, () => <VehiclePage state={state} files={files} drive={drive} />, {
    bodyClasses: ['vehicle-authoring', 'side-panels'],
  });
  listenForInput(state);
  await page.safely(() => loadFirstVehicle(state));
  startFrames(state, drive);
  globalThis.__vehicleWorkshop = debugHandle(state, files, drive);
}

function listenForInput(state: VehicleState): void {
  const { page, store, test, viewport, preview } = state;
  listenForShortcuts(page, ['save', 'undo', 'redo']);
  store.listenForTyping();
  test.listen(page);
  window.addEventListener('keydown', ({ code }) => {
    if (code !== 'Escape' || !state.pick || isDialogOpen()) return;
    state.pick = undefined;
    page.note('Point placement cancelled.');
  });
  preview.orbit.listen(viewport.canvas, {
    enabled: () => !test.running,
    turns: () => !state.pick,
    onClick(event) {
      const [hit] = state.pick ? viewport.rayThrough(event).intersectObject(preview.holder) : [];
      if (hit) void page.safely(() => placePoint(state, hit.point.toArray()));
    },
  });
}

function startFrames({ page, test, viewport, preview }: VehicleState, drive: TestDrive): void {
  let shown = '';
  viewport.start((dt) => {
    if (!test.running) {
      preview.orbit.place(viewport.stage.camera);
      return preview.scene.render(preview.orbit.centre);
    }
    test.frame(dt);
    const live = `${drive.info()} ${test.respawnState()}`;
    if (live !== shown) page.redraw();
    shown = live;
  });
}

const debugHandle = (state: VehicleState, files: VehicleFiles, drive: TestDrive) => ({
  get project() {
    return state.store.project;
  },
  get current() {
    return state.current;
  },
  get report() {
    return state.report;
  },
  get runtime() {
    return state.test.runtime;
  },
  get testVehicle() {
    return drive.vehicle;
  },
  stage: state.viewport.stage,
  footprint: () => footprint(state.viewport.stage),
  actions: state.page.actions,
  refresh: () => state.page.report(() => state.refresh()),
  importBuffer: (buffer: ArrayBuffer, name: string) => importBuffer(state, buffer, name),
  openProject: files.openProject,
  addPreset: (presetId: string) => addPreset(state, presetId),
});
