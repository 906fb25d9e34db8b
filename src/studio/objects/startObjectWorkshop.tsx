// Builds the Object Workshop's page, which lives as long as the window shows it.
import { isEditableTarget } from '#client/input/editableTarget.ts';
import { cloneData } from '#core/plainData.ts';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { footprint } from '#studio/shared/testRoom/footprint.ts';
import { TestSession } from '#studio/shared/testRoom/testSession.ts';
import { PreviewScene } from '#studio/shared/viewport/previewScene.ts';
import { Viewport } from '#studio/shared/viewport/viewport.tsx';
import { editActions, withWorkflowReasons } from './actions.ts';
import { fileActions } from './editing/fileActions.ts';
import { createObjectFiles } from './editing/projectFiles.ts';
import { ObjectWorkshop } from './objectWorkshop.ts';
import { ObjectTestRoom } from './testRoom/objectTestRoom.ts';
import { testActions, workbenchActions } from './testRoom/testActions.ts';
import type { PageProps } from './view/controls.ts';
import { installedModelOptions } from './view/installedModelOptions.ts';
import { ObjectPage } from './view/objectPage.tsx';

declare global {
  /** For automated checks. */
  var __objectWorkshop: ReturnType<typeof debugHandle>;
}

export async function startObjectWorkshop(): Promise<void> {
  const workshop = new ObjectWorkshop();
  const { page, preview } = workshop;
  const viewport = new Viewport();
  // Grid cells of half a metre.
  const scene = new PreviewScene(viewport.stage, { grid: [10, 20] });
  scene.root.add(preview.root);
  const testRoom = new ObjectTestRoom(workshop, new TestSession(viewport, scene));
  const files = createObjectFiles(workshop, () => testRoom.leave());
  page.actions = withWorkflowReasons(workshop, {
    ...workbenchActions(workshop, testRoom),
    ...testActions(workshop, testRoom),
    ...editActions(workshop),
    ...fileActions(workshop, files),
  });

  const props = { workshop, files, testRoom, viewport, installedModels: installedModelOptions() };
  mountPage(page, () => <ObjectPage {...props} />, { bodyClasses: ['side-panels', 'object-workshop'] });
  listenForInput(props);
  workshop.select(0);
  viewport.start((dt) => {
    if (workshop.testing) return testRoom.frame(dt);
    preview.orbit.place(viewport.stage.camera);
    scene.ground.position.y = preview.floorHeight;
    scene.render(preview.orbit.centre);
  });
  globalThis.__objectWorkshop = debugHandle(props);
}

function listenForInput({ workshop, testRoom, viewport: { canvas } }: PageProps): void {
  const { page, preview } = workshop;
  listenForShortcuts(page);
  preview.orbit.listen(canvas, { enabled: () => !workshop.testing });
  canvas.addEventListener('pointerdown', () => {
    if (workshop.testing) testRoom.session.captureMouse();
  });
  testRoom.session.listenForEscape(() => {
    if (!isEditableTarget(document.activeElement)) void page.run('stop');
  });
  window.addEventListener('keydown', ({ code, repeat, ctrlKey, metaKey, altKey, shiftKey, target }) => {
    if (code !== 'KeyN' || repeat || ctrlKey || metaKey || altKey || shiftKey) return;
    if (workshop.testing && !isEditableTarget(target) && !isDialogOpen()) testRoom.cycleMovement();
  });
}

const debugHandle = ({ workshop, testRoom, viewport }: PageProps) =>
  Object.freeze({
    actions: workshop.page.actions,
    get project() {
      return cloneData(workshop.project);
    },
    get world() {
      return testRoom.session.runtime?.world;
    },
    get dirty() {
      return workshop.store.dirty;
    },
    get modelReady() {
      return workshop.preview.model !== undefined;
    },
    preview: workshop.preview.root,
    stage: viewport.stage,
    footprint: () => footprint(viewport.stage),
  });
