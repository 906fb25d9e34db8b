// Builds the Weapon Workshop's page, which lives as long as the window shows it.
import { installAddonItems } from '#game/createWorld.ts';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { PreviewScene } from '#studio/shared/viewport/previewScene.ts';
import { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { weaponActions } from './actions.ts';
import { debugHandle } from './debugHandle.ts';
import { createWeaponFiles } from './editing/projectFiles.ts';
import { HIP_FOV } from './preview/previewCamera.ts';
import { listenToPreview } from './preview/previewInput.ts';
import { WeaponPreview } from './preview/weaponPreview.ts';
import { keyWouldPressTestControl } from './testRoom/testControls.ts';
import { WeaponTestRoom } from './testRoom/weaponTestRoom.ts';
import { WeaponPage } from './view/weaponPage.tsx';
import { WeaponWorkshop } from './weaponWorkshop.ts';

export async function startWeaponWorkshop(): Promise<void> {
  await installAddonItems();
  const workshop = new WeaponWorkshop();
  const { page } = workshop;
  const viewport = new Viewport();
  // Grid cells of 10 cm.
  const scene = new PreviewScene(viewport.stage, { grid: [3, 30], fov: HIP_FOV, near: 0.01 });
  const preview = new WeaponPreview(workshop);
  scene.root.add(preview.root);
  const session = new TestSession(viewport, scene);
  const testRoom = new WeaponTestRoom(workshop, session);
  const files = createWeaponFiles(workshop, session);
  page.actions = weaponActions(workshop, files, testRoom);

  mountPage(page, () => <WeaponPage {...{ workshop, testRoom, files, viewport }} />, {
    bodyClasses: ['weapon-authoring'],
  });
  page.subscribe(() => document.body.classList.toggle('testing-weapon', session.running));
  listenForShortcuts(page, [], ['undo']);
  workshop.store.listenForTyping();
  listenToPreview(workshop, preview.handle, viewport, () => !session.running);
  session.listen(page);
  keepSpaceForJumping(session);

  await workshop.fit();
  viewport.start((dt) => {
    if (session.running) return testRoom.frame(dt);
    preview.update(viewport.stage.camera);
    scene.ground.position.y = preview.floorHeight;
    scene.render(workshop.orbit.centre);
  });
  globalThis.__weaponWorkshop = debugHandle(workshop, preview, testRoom, viewport);
}

function keepSpaceForJumping(session: TestSession): void {
  const swallowSpace = (event: KeyboardEvent): void => {
    if (keyWouldPressTestControl(event, session.running)) event.preventDefault();
  };
  window.addEventListener('keydown', swallowSpace);
  window.addEventListener('keyup', swallowSpace);
}
