// The Logic Workshop's composition root.
import { dialog, Events } from 'blockly/core';
import { mountPage } from '#studio/shared/page/frame.tsx';
import { isDialogOpen, listenForShortcuts } from '#studio/shared/page/shortcuts.ts';
import { createLogicFiles, logicActions } from './actions.ts';
import { createBlockWorkspace } from './blockEditor/blockWorkspace.ts';
import { LogicState } from './logicWorkshop.ts';
import { LogicPage } from './view/logicPage.tsx';
import './view/logic.css';

export async function startLogicWorkshop(): Promise<void> {
  const state = new LogicState();
  const { page } = state;
  const files = createLogicFiles(state);
  page.actions = logicActions(state, files);
  mountPage(page, () => <LogicPage state={state} files={files} />, { attribute: 'data-action' });
  await page.safely(async () => {
    state.attach(await createBlockWorkspace(state.editorElement, () => state.declarations));
    followEdits(state);
  });
  // The editor asks only before it deletes several blocks.
  dialog.setConfirm((question, answer) => void page.confirm(question, 'Delete').then(answer));
  listenForShortcuts(page, ['save', 'open']);
  state.unsaved.listenForTyping();
  const onKeyDown = ({ key }: KeyboardEvent): void => {
    if (key !== 'Escape' || !state.palette.open || isDialogOpen()) return;
    void page.report(() => state.setPalette({ open: false }));
  };
  window.addEventListener('keydown', onKeyDown, { capture: true });
}

function followEdits(state: LogicState): void {
  let isPending = false;
  state.editor.workspace.addChangeListener((event) => {
    if (event instanceof Events.Selected && event.newElementId) state.selectedElement = event.newElementId;
    if (event.isUiEvent || isPending) return;
    // The editor fires its events in batches; one sync serves a batch.
    isPending = true;
    queueMicrotask(() => {
      isPending = false;
      void state.page.report(() => state.sync());
    });
  });
}
