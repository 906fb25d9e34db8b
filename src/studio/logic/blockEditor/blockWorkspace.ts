import * as Blockly from 'blockly/core';
import * as english from 'blockly/msg/en';
import { isTextTarget } from '#client/input/editableTarget.ts';
import { takeDecimalComma } from '#client/ui/decimalComma.ts';
import type { LogicScript } from '#content/projects/logic/logicProject.ts';
import { chordOf, isDialogOpen, isKeyRepeating } from '#studio/shared/page/shortcuts.ts';
import {
  type Declarations,
  defineEditorBlocks,
  type ReferenceBlock,
  restoreIds,
  StackChecker,
  withoutEvents,
} from './editorBlocks.ts';
import { explainMisfits } from './misfits.ts';
import type { PaletteItem } from './palette.ts';

export type WorkspaceState = LogicScript['workspace'];

/** What can be undone and redone. It fits the blocks that were there when it was taken. */
export interface EditHistory {
  readonly undo: readonly Blockly.Events.Abstract[];
  readonly redo: readonly Blockly.Events.Abstract[];
}

export interface BlockEditorHandle {
  readonly workspace: Blockly.WorkspaceSvg;
  serialize(): WorkspaceState;
  history(): EditHistory;
  /** Centres the view on a block and selects it. */
  reveal(id: string): void;
  /** Writes fields as one undo step, to which a held key adds. */
  updateHudFields(id: string, fields: Readonly<Record<string, unknown>>): void;
  /** Takes back a step, or restores the last one that was taken back. */
  undo(isRedo: boolean): void;
  /** Replaces the blocks and their history, which is left out if it no longer fits. It is no edit. */
  load(state: WorkspaceState, history: EditHistory): void;
  refreshNames(): void;
  showPalette(items: readonly PaletteItem[]): void;
  hidePalette(): void;
}

const PALETTE_SCALE = 0.68;

/** A palette that never gets narrower, so that a search doesn't move the scripts beside it. */
class Palette extends Blockly.VerticalFlyout {
  #widest = 0;

  override getFlyoutScale(): number {
    return PALETTE_SCALE;
  }

  /** The scripts keep clear of it. */
  override getWidth(): number {
    return this.isVisible() ? super.getWidth() : 0;
  }

  protected override reflowInternal_(): void {
    const { workspace_: palette, targetWorkspace: scripts } = this;
    palette.scale = PALETTE_SCALE;
    const widths = this.getContents().map((item) => item.getElement().getBoundingRectangle().getWidth());
    const width = PALETTE_SCALE * (Math.max(...widths) + 1.5 * this.MARGIN + this.tabWidth_);
    this.#widest = Math.max(this.#widest, width + Blockly.Scrollbar.scrollbarThickness);
    if (this.width_ === this.#widest) return;
    this.width_ = this.#widest;
    this.position();
    scripts.resizeContents();
    scripts.recordDragTargets();
  }
}

class NumberField extends Blockly.FieldNumber {
  protected override widgetCreate_(): HTMLInputElement {
    const input = super.widgetCreate_();
    input.addEventListener('beforeinput', takeDecimalComma);
    return input;
  }
}

/** Wraps in CSS. The editor's own tooltips search for the best line breaks, which takes long for long texts. */
function fillTooltip(tooltip: Element, target: Element): void {
  tooltip.textContent = Blockly.Tooltip.getTooltipOfObject(target);
}

/** The editor, and what it opens above the page: menus and the text fields being typed in. */
const EDITOR_PARTS = '.injectionDiv, .blocklyWidgetDiv, .blocklyDropDownDiv';
const FONT = { family: 'Nunito, system-ui, sans-serif', weight: '700', size: 12 };

// The colours are CSS variables, so the editor follows the system's light or dark scheme.
const theme = () =>
  Blockly.Theme.defineTheme('zembrick-logic', {
    name: 'zembrick-logic',
    base: Blockly.Themes.Classic,
    componentStyles: {
      workspaceBackgroundColour: 'var(--logic-canvas)',
      flyoutBackgroundColour: 'var(--surface)',
      flyoutForegroundColour: 'var(--text)',
      flyoutOpacity: 1,
      scrollbarColour: '#818c9b',
    },
    fontStyle: FONT,
  });

/** Lets declarations keep their ids through the clipboard and the trash can. */
function keepDeclarations({ trashcan }: Blockly.WorkspaceSvg, getDeclarations: () => Declarations): void {
  const { BlockPaster, registry } = Blockly.clipboard;
  const paster = new BlockPaster();
  const paste: typeof paster.paste = (copy, ...place) =>
    paster.paste(restoreIds(copy, getDeclarations()), ...place);
  registry.unregister(BlockPaster.TYPE);
  registry.register(BlockPaster.TYPE, { paste });
  const trash = trashcan?.flyout;
  const show = trash?.show.bind(trash);
  if (trash) trash.show = (blocks) => show?.(restoreIds(blocks, getDeclarations()));
}

/** Whatever deletes or cuts an event takes its stack along, so a copy needs the stack, too. */
function copyEventsWithStacks(): void {
  const { prototype } = Blockly.BlockSvg;
  const { toCopyData } = prototype;
  prototype.toCopyData = function (this: Blockly.BlockSvg) {
    return toCopyData.call(this, !this.previousConnection && !this.outputConnection);
  };
}

/** Rendering moves blocks apart that lie close to each other. Outside an edit, that would be an undo step of its own. */
function bumpOnlyAfterEdits(): void {
  const { prototype } = Blockly.BlockSvg;
  const { bumpNeighbours } = prototype;
  prototype.bumpNeighbours = function () {
    if (Blockly.Events.isEnabled() && Blockly.Events.getRecordUndo()) bumpNeighbours.call(this);
  };
}

/** Renders at once, since a render after undo would count as part of an edit. A new step would clear the redo history. */
function keepRedoHistory(workspace: Blockly.WorkspaceSvg): void {
  const undo = workspace.undo.bind(workspace);
  // The context menu calls it, too.
  workspace.undo = (isRedo) => {
    const { scrollX, scrollY } = workspace;
    undo(isRedo);
    // A refused drop may be what was taken back.
    for (const block of workspace.getAllBlocks()) block.setWarningText(null);
    Blockly.Events.setRecordUndo(false);
    try {
      Blockly.renderManagement.triggerQueuedRenders(workspace);
    } finally {
      Blockly.Events.setRecordUndo(true);
    }
    // The editor has followed the selected block to where it came from.
    workspace.scroll(scrollX, scrollY);
  };
}

/** What a drop pushes out of its slot would stay hidden behind the stack, which the editor brings to the front. */
function showDisplacedBlocks(workspace: Blockly.WorkspaceSvg): void {
  workspace.addChangeListener((event) => {
    if (!(event instanceof Blockly.Events.BlockMove) || !event.oldParentId || event.newParentId) return;
    setTimeout(() => {
      const block = workspace.getBlockById(event.blockId ?? '');
      // The selected one is in front, and would be scrolled to.
      if (!block?.getSvgRoot().contains(document.activeElement)) block?.bringToFront();
    });
  });
}

/**
 * When the selected block goes, the editor selects its parent. Without one it would select the nearest block or the first,
 * scroll there, and let the next press of Delete remove that one, too.
 */
function keepView(workspace: Blockly.WorkspaceSvg): void {
  Object.assign(Blockly.BlockSvg.prototype, { getNearestNeighbour: () => null });
  workspace.getRestoredFocusableNode = () => null;
}

/** `element` must be in the document. */
export async function createBlockWorkspace(
  element: HTMLElement,
  getDeclarations: () => Declarations,
): Promise<BlockEditorHandle> {
  // Blocks are sized by measuring their text.
  await document.fonts.load(`${FONT.weight} ${FONT.size}pt Nunito`);
  Blockly.setLocale(english as unknown as Record<string, string>);
  Blockly.fieldRegistry.unregister('field_number');
  Blockly.fieldRegistry.register('field_number', NumberField);
  defineEditorBlocks(getDeclarations);
  Blockly.Tooltip.setCustomTooltip(fillTooltip);
  const workspace = Blockly.inject(element, {
    renderer: 'zelos',
    theme: theme(),
    toolbox: { kind: 'flyoutToolbox', contents: [] },
    media: '/js/vendor/blockly/',
    sounds: false,
    trashcan: true,
    // The compiler would run a disabled block.
    disable: false,
    move: { scrollbars: true, drag: true, wheel: true },
    zoom: { controls: true, wheel: false, startScale: 0.9, maxScale: 1.6, minScale: 0.45 },
    grid: { spacing: 24, length: 2, colour: '#b7bec5', snap: false },
    plugins: { connectionChecker: StackChecker, flyoutsVerticalToolbox: Palette },
  });
  explainMisfits(workspace);
  keepDeclarations(workspace, getDeclarations);
  copyEventsWithStacks();
  bumpOnlyAfterEdits();
  keepRedoHistory(workspace);
  showDisplacedBlocks(workspace);
  keepView(workspace);
  const measure = (): void => Blockly.svgResize(workspace);
  new ResizeObserver(measure).observe(element);
  // A click elsewhere on the page would leave its menus and text fields open, and the text fields behind when it scrolls.
  const onPointerDown = ({ target }: PointerEvent): void => {
    if (!(target as Element).closest(EDITOR_PARTS)) Blockly.hideChaff(true);
  };
  document.addEventListener('pointerdown', onPointerDown, { capture: true });
  // The editor hears its keys only while it has the focus, but a click on a tab is also followed by Ctrl+V.
  const onKeyDown = (event: KeyboardEvent): void => {
    const { target } = event;
    if (chordOf(event) !== 'Ctrl V' || isTextTarget(target) || isDialogOpen()) return;
    if ((target as Element).closest(EDITOR_PARTS) || !element.checkVisibility({ visibilityProperty: true }))
      return;
    Blockly.ShortcutRegistry.registry.onKeyDown(workspace, event);
  };
  document.addEventListener('keydown', onKeyDown, { capture: true });
  // The page binds these, since they also work on the HUD canvas.
  for (const name of ['undo', 'redo']) Blockly.ShortcutRegistry.registry.unregister(name);
  const flyout = workspace.getFlyout();
  if (flyout) flyout.autoClose = false;
  let hudEdit = '';
  /** Whether a step would create a declaration that is in another script by now, and so exist twice. */
  const recreatesMoved = ({ undo, redo }: EditHistory): boolean =>
    [...undo, ...redo].some(
      (event) =>
        (event instanceof Blockly.Events.BlockCreate || event instanceof Blockly.Events.BlockDelete) &&
        event.ids?.some((id) => getDeclarations().has(id) && !workspace.getBlockById(id)),
    );

  return {
    workspace,
    serialize: () => Blockly.serialization.workspaces.save(workspace),
    history: () => ({ undo: [...workspace.getUndoStack()], redo: [...workspace.getRedoStack()] }),
    reveal(id) {
      const block = workspace.getBlockById(id);
      if (!block) return;
      measure();
      workspace.centerOnBlock(id, true);
      block.bringToFront();
      Blockly.getFocusManager().focusNode(block);
    },
    updateHudFields(id, fields) {
      const block = workspace.getBlockById(id);
      Blockly.Events.setGroup(isKeyRepeating() ? hudEdit : true);
      hudEdit = Blockly.Events.getGroup();
      try {
        for (const [key, value] of Object.entries(fields)) block?.setFieldValue(value, key.toUpperCase());
      } finally {
        Blockly.Events.setGroup(false);
      }
    },
    undo(isRedo) {
      workspace.hideChaff();
      workspace.undo(isRedo);
    },
    load(state, history) {
      withoutEvents(() => {
        Blockly.serialization.workspaces.load(state, workspace);
        workspace.clearUndo();
        if (!recreatesMoved(history)) {
          workspace.getUndoStack().push(...history.undo);
          workspace.getRedoStack().push(...history.redo);
        }
        measure();
        workspace.scroll(0, 0);
      });
    },
    refreshNames() {
      withoutEvents(() => {
        for (const block of workspace.getAllBlocks())
          (block as Partial<Pick<ReferenceBlock, 'refreshName'>>).refreshName?.();
        Blockly.renderManagement.triggerQueuedRenders(workspace);
      });
    },
    showPalette(items) {
      flyout?.show([...items]);
      // A block that is still above the palette would count as content, and scroll the scripts aside.
      if (!workspace.isDragging()) workspace.resize();
    },
    hidePalette() {
      flyout?.show([]);
      flyout?.hide();
      workspace.resize();
    },
  };
}
