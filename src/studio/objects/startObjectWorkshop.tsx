// Builds the Object Workshop's page, which lives as long as the window shows it.
import { isEditableTarget } from '#client/input/editableTarget.ts';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { PreviewScene } from '#studio/shared/viewport/previewScene.ts';
import { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { objectActions } from './actions.ts';
import { debugHandle } from './debugHandle.ts';
import { createObjectFiles } from './editing/projectFiles.ts';
import { ObjectWorkshop } from './objectWorkshop.ts';
import { ObjectTestRoom } from './testRoom/objectTestRoom.ts';
import { ObjectPage } from './view/objectPage.tsx';

export async function startObjectWorkshop(): Promise<void> {
  const workshop = new ObjectWorkshop();
  const { page, preview } = workshop;
  const viewport = new Viewport();
  // Grid cells of half a metre.
  const scene = new PreviewScene(viewport.stage, { grid: [10, 20] });
  scene.root.add(preview.root);
  const session = new TestSession(viewport, scene);
  const testRoom = new ObjectTestRoom(workshop, session);
  const files = createObjectFiles(workshop, testRoom);
  page.actions = objectActions(workshop, files, testRoom);

  mountPage(page, () => <ObjectPage {...{ workshop, testRoom, files, viewport }} />, {
    bodyClasses: ['side-panels', 'object-workshop'],
  });
  listenForShortcuts(page);
  // The properties form records every key by itself.
  workshop.store.listenForTyping('dialog input');
  preview.orbit.listen(viewport.canvas, { enabled: () => !workshop.testing });
  listenToTestRoom(workshop, testRoom, viewport.canvas);

  workshop.select(0);
  viewport.start((dt) => {
    if (workshop.testing) return testRoom.frame(dt);
    preview.orbit.place(viewport.stage.camera);
    scene.ground.position.y = preview.floorHeight;
    scene.render(preview.orbit.centre);
  });
  globalThis.__objectWorkshop = debugHandle(workshop, testRoom, viewport);
}

function listenToTestRoom(workshop: ObjectWorkshop, testRoom: ObjectTestRoom, canvas: HTMLElement): void {
  canvas.addEventListener('pointerdown', () => {
    if (workshop.testing) testRoom.session.captureMouse();
  });
  testRoom.session.listenForEscape(() => {
    if (!isEditableTarget(document.activeElement)) void workshop.page.run('stop');
  });
  window.addEventListener('keydown', ({ code, repeat, ctrlKey, metaKey, altKey, shiftKey, target }) => {
    if (code !== 'KeyN' || repeat || ctrlKey || metaKey || altKey || shiftKey) return;
    if (workshop.testing && !isEditableTarget(target) && !isDialogOpen()) testRoom.cycleMovement();
  });
}
