// Builds the Vehicle Workshop's page, which lives as long as the window shows it.
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { PreviewScene } from '#studio/shared/viewport/previewScene.ts';
import { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { vehicleActions } from './actions.ts';
import { debugHandle } from './debugHandle.ts';
import { placePoint } from './editing/panelActions.ts';
import { createVehicleFiles } from './editing/projectFiles.ts';
import { loadFirstVehicle } from './editing/vehicleList.ts';
import { VehicleTestRoom } from './testRoom/vehicleTestRoom.ts';
import { VehicleWorkshop } from './vehicleWorkshop.ts';
import { VehiclePage } from './view/vehiclePage.tsx';

export async function startVehicleWorkshop(): Promise<void> {
  const workshop = new VehicleWorkshop();
  const { page, preview } = workshop;
  const viewport = new Viewport();
  const scene = new PreviewScene(viewport.stage, { grid: [40, 40] });
  scene.root.add(preview.root);
  const session = new TestSession(viewport, scene);
  const testRoom = new VehicleTestRoom(workshop, session);
  const files = createVehicleFiles(workshop, session);
  page.actions = vehicleActions(workshop, files, testRoom);

  mountPage(page, () => <VehiclePage {...{ workshop, testRoom, files, viewport }} />, {
    bodyClasses: ['vehicle-authoring', 'side-panels'],
  });
  page.subscribe(() => document.body.classList.toggle('testing-vehicle', session.running));
  listenForShortcuts(page, ['undo', 'redo']);
  workshop.store.listenForTyping();
  listenToPreview(workshop, viewport, () => !session.running);
  session.listen(page);

  await page.safely(() => loadFirstVehicle(workshop));
  viewport.start((dt) => {
    if (session.running) return testRoom.frame(dt);
    preview.orbit.place(viewport.stage.camera);
    scene.ground.visible = !preview.water.visible;
    scene.render(preview.orbit.centre);
  });
  globalThis.__vehicleWorkshop = debugHandle(workshop, files, testRoom, viewport);
}

/** Drags turn the view; while a point is picked, a click on the model places it, and Escape cancels. */
function listenToPreview(workshop: VehicleWorkshop, viewport: Viewport, isEditing: () => boolean): void {
  const { page, preview } = workshop;
  preview.orbit.listen(viewport.canvas, {
    enabled: isEditing,
    turns: () => !workshop.pick,
    onClick(event) {
      const [hit] = workshop.pick ? viewport.rayThrough(event).intersectObject(preview.holder) : [];
      if (hit) void page.safely(() => placePoint(workshop, hit.point.toArray()));
    },
  });
  window.addEventListener('keydown', ({ code }) => {
    if (code !== 'Escape' || !workshop.pick || isDialogOpen()) return;
    workshop.pick = undefined;
    page.note('Point placement cancelled.');
  });
}
