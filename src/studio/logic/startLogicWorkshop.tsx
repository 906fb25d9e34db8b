// Builds the Logic Workshop's page, which lives as long as the window shows it.
import { dialog, Events } from 'blockly/core';
import { declaredIds } from '#content/packages/installedAddons.ts';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { logicActions } from './actions.ts';
import { createBlockWorkspace } from './blockEditor/blockWorkspace.ts';
import { createLogicFiles } from './editing/projectFiles.ts';
import { LogicWorkshop } from './logicWorkshop.ts';
import { LogicPage } from './view/logicPage.tsx';
import './view/logic.css';

export async function startLogicWorkshop(): Promise<void> {
  // Addons add their blocks in a world, which this page otherwise does without.
  if (declaredIds('logicBlocks').length > 0) {
    await (await import('#game/createWorld.ts')).installAddonItems();
  }
  const workshop = new LogicWorkshop();
  const { page } = workshop;
  const files = createLogicFiles(workshop);
  page.actions = logicActions(workshop, files);
  mountPage(page, () => <LogicPage workshop={workshop} files={files} />, { attribute: 'data-action' });
  await page.safely(async () => {
    workshop.attach(await createBlockWorkspace(workshop.editorElement, () => workshop.declarations));
    followEdits(workshop);
  });
  // The editor asks only before it deletes several blocks.
  dialog.setConfirm((question, answer) => void page.confirm(question, 'Delete').then(answer));
  listenForShortcuts(page, ['open'], ['undo']);
  workshop.unsaved.listenForTyping();
  const onKeyDown = ({ key }: KeyboardEvent): void => {
    if (key !== 'Escape' || !workshop.palette.open || isDialogOpen()) return;
    void page.report(() => workshop.setPalette({ open: false }));
  };
  window.addEventListener('keydown', onKeyDown, { capture: true });
}

function followEdits(workshop: LogicWorkshop): void {
  let isPending = false;
  workshop.editor.workspace.addChangeListener((event) => {
    if (event instanceof Events.Selected && event.newElementId) workshop.selectedElement = event.newElementId;
    if (event.isUiEvent || isPending) return;
    // The editor fires its events in batches; one sync serves a batch.
    isPending = true;
    queueMicrotask(() => {
      isPending = false;
      void workshop.page.report(() => workshop.sync());
    });
  });
}
