import { type HudOverlayView, mountHudOverlay } from '#client/hud/documents/hudOverlayView.ts';
import {
  type LogicProject,
  type LogicScript,
  newLogicProject,
} from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { logicDeclarations } from '#game/logic/compiler/declarations.ts';
import { draftHudLayouts } from '#game/logic/language/hudLayout.ts';
import { StudioPage } from '#studio/shared/page/studioPage.ts';
import { UnsavedState } from '#studio/shared/project/unsavedState.ts';
import type { BlockEditorHandle, EditHistory, WorkspaceState } from './blockEditor/blockWorkspace.ts';
import type { Declarations } from './blockEditor/editorBlocks.ts';
import { logicPalette } from './blockEditor/palette.ts';
import { HudStage } from './hudCanvas/hudStage.ts';
import { type TestBench, TestInputs } from './testBench/testBench.ts';

type LogicDialog =
  | { readonly kind: 'settings' }
  | { readonly kind: 'name'; readonly title: string; readonly name: string; apply(name: string): void };

const NO_HISTORY: EditHistory = { undo: [], redo: [] };

const namesOf = (declarations: Declarations) => [...declarations.values()].map(({ id, name }) => [id, name]);

/**
 * The Logic Workshop's state. The block editor holds the only live copy of the selected script: call `sync` before
 * reading the project.
 */
export class LogicWorkshop {
  readonly page = new StudioPage('File → Load Team Scoring example');
  readonly unsaved = new UnsavedState(this.page);
  project: LogicProject = newLogicProject();
  /** Ids: the script in the block editor, the open HUD tab's Create HUD block, the block or element picked last. */
  selected = 'main';
  selectedHud: string | undefined;
  selectedElement: string | undefined;
  declarations: Declarations = new Map();
  layouts: ReturnType<typeof draftHudLayouts> = [];
  palette = { open: false, category: '', query: '' };
  dialog: LogicDialog | undefined;
  testBench: TestBench | undefined;
  readonly inputs = new TestInputs();

  readonly editorElement = document.createElement('div');
  readonly overlayElement = document.createElement('div');
  readonly overlay: HudOverlayView = mountHudOverlay(this.overlayElement, (token, index) =>
    this.runTestStep((testBench) => testBench.pick(token, index)),
  );
  readonly stage = new HudStage({
    edit: (id, fields) =>
      this.page.report(() => {
        this.editor.updateHudFields(id, fields);
        this.sync();
      }),
    reveal: (id) => this.page.report(() => this.openScript(this.selected, id)),
    press: (id) => this.runTestStep((testBench) => testBench.press(this.selectedHud ?? '', id)),
    select: (id) => {
      this.selectedElement = id;
    },
  });
  #editor: BlockEditorHandle | undefined;
  /** What the editor held at the last load or `sync`. */
  #synced: WorkspaceState = {};
  /** The histories of the scripts that were left, by their blocks: whatever else changes these makes them pointless. */
  readonly #histories = new WeakMap<WorkspaceState, EditHistory>();
  /** What the open tab's steps follow: a HUD tab begins a history of its own, which its script then continues. */
  #earlier = NO_HISTORY;

  get editor(): BlockEditorHandle {
    assert(this.#editor, 'The block editor could not be loaded.');
    return this.#editor;
  }

  get script(): LogicScript {
    const script = this.project.scripts.find(({ id }) => id === this.selected);
    assert(script, 'The selected script is missing.');
    return script;
  }

  /** Whether the block editor's history has anything to undo, or to redo. A drag must end first. */
  hasSteps(direction: 'undo' | 'redo'): boolean {
    const workspace = this.#editor?.workspace;
    if (workspace?.isDragging()) return false;
    return Boolean((direction === 'undo' ? workspace?.getUndoStack() : workspace?.getRedoStack())?.length);
  }

  attach(editor: BlockEditorHandle): void {
    this.#editor = editor;
    this.loadTab(this.selected);
  }

  updateScript(fields: Partial<LogicScript>): void {
    const scripts = this.project.scripts.map((script) =>
      script.id === this.selected ? { ...script, ...fields } : script,
    );
    this.project = { ...this.project, scripts };
  }

  /** Takes the editor's blocks into the project, if they were edited. */
  sync(): void {
    const workspace = this.editor.serialize();
    if (sameData(workspace, this.#synced)) return;
    this.#synced = workspace;
    this.updateScript({ workspace });
    const before = namesOf(this.declarations);
    this.declarations = logicDeclarations(this.project);
    this.editor.refreshNames();
    if (this.palette.open && !sameData(before, namesOf(this.declarations))) this.setPalette({});
    this.unsaved.mark();
    this.testBench = undefined;
    this.#refreshLayouts();
  }

  /** Shows a script, or one of its HUDs. Edits that were not synced are lost. */
  loadTab(scriptId: string, hudId?: string): void {
    this.selected = scriptId;
    this.selectedHud = hudId;
    this.declarations = logicDeclarations(this.project);
    this.setPalette({ open: false });
    try {
      const { workspace } = this.script;
      const history = this.#histories.get(workspace) ?? NO_HISTORY;
      this.#earlier = hudId === undefined ? NO_HISTORY : history;
      this.editor.load(workspace, hudId === undefined ? history : NO_HISTORY);
    } finally {
      // Also after a failure, so that a partly loaded script doesn't replace the stored one.
      this.#synced = this.editor.serialize();
      this.#refreshLayouts();
    }
  }

  openScript(id: string, block?: string): void {
    const isSame = id === this.selected;
    const revealed = block ?? (isSame && this.selectedHud ? this.selectedElement : undefined);
    this.#leaveTab();
    if (!isSame || this.selectedHud) this.loadTab(id);
    if (revealed) requestAnimationFrame(() => this.editor.reveal(revealed));
  }

  openHud({ id, script }: { readonly id: string; readonly script: string }): void {
    if (id === this.selectedHud) return;
    this.#leaveTab();
    this.loadTab(script, id);
  }

  #leaveTab(): void {
    this.sync();
    const { undo, redo } = this.editor.history();
    const hasSteps = undo.length + redo.length > 0;
    this.#histories.set(this.script.workspace, {
      undo: [...this.#earlier.undo, ...undo],
      redo: hasSteps ? redo : this.#earlier.redo,
    });
  }

  setPalette(change: Partial<LogicWorkshop['palette']>): void {
    const { open, category, query } = Object.assign(this.palette, change);
    const items = open ? logicPalette(this.declarations, category, query) : undefined;
    if (!items) this.editor.hidePalette();
    else this.editor.showPalette(items.length > 0 ? items : [{ kind: 'label', text: 'No matching blocks' }]);
  }

  /** Runs an operation of the test, if one runs, and shows the results. */
  runTestStep(step: (testBench: TestBench) => string): Promise<void> {
    return this.page.report(() => {
      try {
        if (this.testBench) this.page.note(step(this.testBench));
      } finally {
        this.showLiveState();
      }
    });
  }

  stopTest(): void {
    this.testBench = undefined;
    this.showLiveState();
  }

  /** Shows the test viewer's notice, choice menu and HUD; without a test, clears them. */
  showLiveState(): void {
    const { runtime, viewer } = this.testBench?.preview ?? {};
    this.overlay.update(viewer && runtime?.presentation.read(viewer));
    this.stage.update(
      viewer && this.selectedHud ? runtime?.hudStatus(this.selectedHud, viewer, true) : undefined,
    );
  }

  #refreshLayouts(): void {
    try {
      this.layouts = draftHudLayouts(this.project);
    } catch (failure) {
      this.layouts = [];
      this.page.note(reasonOf(failure), true);
    }
    const open = this.layouts.find(({ id }) => id === this.selectedHud);
    this.selectedHud = open?.id;
    if (open) this.stage.draw(open.layout, this.selectedElement);
    else this.stage.clear();
    this.showLiveState();
  }
}
