// Builds the NPC Workshop's page, which lives as long as the window shows it.
import { installAddonItems } from '#game/createWorld.ts';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { PreviewScene } from '#studio/shared/viewport/previewScene.ts';
import { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { npcActions } from './actions.ts';
import { debugHandle } from './debugHandle.ts';
import { createNpcFiles } from './editing/projectFiles.ts';
import { refresh } from './editing/refresh.ts';
import { NpcWorkshop } from './npcWorkshop.ts';
import { NpcTestRoom } from './testRoom/npcTestRoom.ts';
import { NpcPage } from './view/npcPage.tsx';

export async function startNpcWorkshop(): Promise<void> {
  await installAddonItems();
  const workshop = new NpcWorkshop();
  const { page, preview } = workshop;
  const viewport = new Viewport();
  const scene = new PreviewScene(viewport.stage, { grid: [12, 24] });
  scene.root.add(preview.root);
  const session = new TestSession(viewport, scene);
  const testRoom = new NpcTestRoom(workshop, session);
  const files = createNpcFiles(workshop, session);
  page.actions = npcActions(workshop, files, testRoom);

  mountPage(page, () => <NpcPage {...{ workshop, testRoom, files, viewport }} />, {
    bodyClasses: ['npc-authoring'],
  });
  listenForShortcuts(page, [], ['undo']);
  workshop.store.listenForTyping();
  preview.orbit.listen(viewport.canvas, { enabled: () => !session.running });
  session.listen(page);

  await refresh(workshop, { initial: true });
  viewport.start((dt) => {
    if (session.running) return testRoom.frame(dt);
    preview.update(dt);
    preview.orbit.place(viewport.stage.camera);
    scene.render(preview.orbit.centre);
  });
  globalThis.__npcWorkshop = debugHandle(workshop, files, testRoom, viewport);
}
