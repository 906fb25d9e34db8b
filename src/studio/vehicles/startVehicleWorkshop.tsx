// The Vehicle Workshop's composition root.
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import { vehicleActions } from './actions.ts';
import { placePoint } from './editing/panelActions.ts';
import { createVehicleFiles, type VehicleFiles } from './editing/projectFiles.ts';
import { addPreset, importBuffer, loadFirstVehicle } from './editing/vehicleList.ts';
import { VehicleTestRoom } from './testRoom/vehicleTestRoom.ts';
import { VehicleWorkshop } from './vehicleWorkshop.ts';
import { VehiclePage } from './view/vehiclePage.tsx';

declare global {
  /** For automated checks. */
  var __vehicleWorkshop: ReturnType<typeof debugHandle>;
}

export async function startVehicleWorkshop(): Promise<void> {
  const workshop = new VehicleWorkshop();
  const { page } = workshop;
  const files = createVehicleFiles(workshop);
  const testRoom = new VehicleTestRoom(workshop);
  page.actions = vehicleActions(workshop, files, testRoom);
  page.subscribe(() => document.body.classList.toggle('testing-vehicle', workshop.session.running));
  mountPage(page, () => <VehiclePage workshop={workshop} files={files} testRoom={testRoom} />, {
    bodyClasses: ['vehicle-authoring', 'side-panels'],
  });
  listenForInput(workshop);
  await page.safely(() => loadFirstVehicle(workshop));
  startFrames(workshop, testRoom);
  globalThis.__vehicleWorkshop = debugHandle(workshop, files, testRoom);
}

function listenForInput(workshop: VehicleWorkshop): void {
  const { page, store, session, viewport, preview } = workshop;
  listenForShortcuts(page, ['save', 'undo', 'redo']);
  store.listenForTyping();
  session.listen(page);
  window.addEventListener('keydown', ({ code }) => {
    if (code !== 'Escape' || !workshop.pick || isDialogOpen()) return;
    workshop.pick = undefined;
    page.note('Point placement cancelled.');
  });
  preview.orbit.listen(viewport.canvas, {
    enabled: () => !session.running,
    turns: () => !workshop.pick,
    onClick(event) {
      const [hit] = workshop.pick ? viewport.rayThrough(event).intersectObject(preview.holder) : [];
      if (hit) void page.safely(() => placePoint(workshop, hit.point.toArray()));
    },
  });
}

function startFrames({ page, session, viewport, preview }: VehicleWorkshop, testRoom: VehicleTestRoom): void {
  let shown = '';
  viewport.start((dt) => {
    if (!session.running) {
      preview.orbit.place(viewport.stage.camera);
      return preview.scene.render(preview.orbit.centre);
    }
    session.frame(dt);
    const live = `${testRoom.info()} ${session.respawnState()}`;
    if (live !== shown) page.redraw();
    shown = live;
  });
}

const debugHandle = (workshop: VehicleWorkshop, files: VehicleFiles, testRoom: VehicleTestRoom) => ({
  get project() {
    return workshop.store.project;
  },
  get current() {
    return workshop.current;
  },
  get report() {
    return workshop.report;
  },
  get runtime() {
    return workshop.session.runtime;
  },
  get testVehicle() {
    return testRoom.vehicle;
  },
  stage: workshop.viewport.stage,
  footprint: () => footprint(workshop.viewport.stage),
  actions: workshop.page.actions,
  refresh: () => workshop.page.report(() => workshop.refresh()),
  importBuffer: (buffer: ArrayBuffer, name: string) => importBuffer(workshop, buffer, name),
  openProject: files.openProject,
  addPreset: (presetId: string) => addPreset(workshop, presetId),
});
