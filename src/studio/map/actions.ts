// The Map Workshop's action table: what its menus, buttons and keys run.
import {
  CircleStop,
  Copy,
  Focus,
  Footprints,
  Ghost,
  Grid3x3,
  Group,
  type IconNode,
  LogIn,
  PanelsTopLeft,
  Plane,
  Play,
  Redo2,
  SlidersHorizontal,
  Trash2,
  Undo2,
  Ungroup,
} from 'lucide';
import { keyName } from '#client/bindings/keyNames.ts';
import { CREATOR_MODES, type CreatorMode } from '#content/documents/creatorTool.ts';
import { MOVEMENT_MODES, type MovementMode } from '#game/sandbox/workflow/authoringMotion.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { change } from './editing/change.ts';
import { addSourceContent, importBsp, newDocument, open, save } from './editing/projectFiles.ts';
import { isDraftEdited, undoTyping } from './editing/properties.ts';
import { groupById, members } from './editing/selection.ts';
import * as edits from './editing/selectionEdits.ts';
import { terrainActions } from './editing/terrainActions.ts';
import type { MapWorkshop } from './mapWorkshop.ts';
import { play, stop } from './playtest/playtest.ts';
import { closeDialog, closeToolMenu, enterWorld, openDialog, openToolMenu } from './tools/cursor.ts';
import { chooseMovement, chooseTool, nextOf, TURN_STEP_DEGREES } from './tools/modes.ts';

const whileTesting = (workshop: MapWorkshop) => workshop.testing && 'Stop playtest before editing';

export const mapActions = (workshop: MapWorkshop): ActionTable => ({
  ...documentActions(workshop),
  ...selectionActions(workshop),
  ...viewActions(workshop),
  ...terrainActions(workshop),
});

function documentActions(workshop: MapWorkshop): ActionTable {
  const { editor } = workshop;
  const why = () => whileTesting(workshop);
  const showReport = (): void => {
    if (workshop.document.data.importReport) openDialog(workshop, 'import-report');
  };
  const step = async (direction: 'undo' | 'redo'): Promise<void> => {
    await change(workshop, () => editor.history(direction));
    workshop.forgetStatus();
  };
  return {
    new: { label: 'New map', keys: ['Ctrl N'], why, run: () => newDocument(workshop) },
    open: { label: 'Open map…', keys: ['Ctrl O'], why, run: () => open(workshop) },
    'source-content': { label: 'Add Source content folder…', run: () => addSourceContent(workshop) },
    'import-bsp': {
      label: 'Import Source BSP…',
      why,
      run: async () => (await importBsp(workshop)) && showReport(),
    },
    'import-report': {
      label: 'Map import report…',
      why: () => !workshop.document.data.importReport && 'This map was not imported',
      run: showReport,
    },
    'close-import-report': { label: 'Close report', run: () => closeDialog(workshop) },
    lighting: { label: 'Map lighting…', why, run: () => openDialog(workshop, 'lighting') },
    save: { label: 'Save', keys: ['Ctrl S'], run: () => save(workshop) },
    'save-as': { label: 'Save as…', keys: ['Ctrl Shift S'], run: () => save(workshop, true) },
    undo: {
      label: 'Undo',
      icon: Undo2,
      keys: ['Ctrl Z'],
      why: () => why() || (!editor.canUndo && !isDraftEdited(workshop) && 'Nothing to undo'),
      run: () => (undoTyping(workshop) ? workshop.forgetStatus() : step('undo')),
    },
    redo: {
      label: 'Redo',
      icon: Redo2,
      keys: ['Ctrl Y', 'Ctrl Shift Z'],
      why: () => why() || (!editor.canRedo && 'Nothing to redo'),
      run: () => step('redo'),
    },
    play: {
      label: 'Start playtest',
      icon: Play,
      why: () =>
        (workshop.testing && 'A playtest is running') ||
        (!workshop.playtestMode && 'No installed game mode can run on this map'),
      run: () => play(workshop),
    },
    stop: {
      label: 'Stop and restore map',
      icon: CircleStop,
      why: () => !workshop.testing && 'No playtest is running',
      run: () => stop(workshop),
    },
  };
}

function selectionActions(workshop: MapWorkshop): ActionTable {
  const why = () => whileTesting(workshop) || (workshop.selected === undefined && 'Select an object first');
  const turn = (label: string, code: string, degrees: number): Action => ({
    label,
    get keys() {
      return [keyName(code)];
    },
    why,
    run: () => edits.rotate(workshop, degrees),
  });
  return {
    duplicate: { label: 'Duplicate selection', icon: Copy, why, run: () => edits.duplicate(workshop) },
    group: {
      label: 'Group selection',
      icon: Group,
      keys: ['Ctrl G'],
      why: () => whileTesting(workshop) || edits.groupProblem(workshop),
      run: () => edits.group(workshop),
    },
    ungroup: {
      label: 'Ungroup one level',
      icon: Ungroup,
      keys: ['Ctrl Shift G'],
      why: () => whileTesting(workshop) || (!groupById(workshop, workshop.scope) && edits.NOT_A_GROUP),
      run: () => edits.ungroup(workshop),
    },
    rotate: { label: 'Rotate', why, run: () => edits.rotate(workshop, workshop.rotateDegrees) },
    'rotate-left': turn('Rotate selection -15°', 'BracketLeft', -TURN_STEP_DEGREES),
    'rotate-right': turn('Rotate selection +15°', 'BracketRight', TURN_STEP_DEGREES),
    'scale-selection': { label: 'Scale selected objects', why, run: () => edits.scale(workshop) },
    remove: {
      label: 'Delete selection',
      icon: Trash2,
      keys: ['Delete'],
      why,
      run: () => edits.remove(workshop),
    },
    focus: { label: 'Focus selection', icon: Focus, why, run: () => edits.focus(workshop) },
    'convert-door': {
      label: 'Make this a working door',
      why: () => whileTesting(workshop) || (members(workshop).length !== 1 && edits.NOT_ONE_PANEL),
      run: () => edits.convertToDoor(workshop),
    },
    'preview-door': { label: 'Preview opening / closing', run: () => edits.previewDoor(workshop) },
  };
}

function viewActions(workshop: MapWorkshop): ActionTable {
  const why = () => whileTesting(workshop);
  const tool = (mode: CreatorMode): Action => {
    const { label, icon, digit } = workshop.tools[mode];
    return {
      label,
      icon,
      keys: [digit === undefined ? 'X cycles tools' : `${digit}`],
      why,
      active: () => workshop.tool.mode === mode,
      run: () => chooseTool(workshop, mode),
    };
  };
  const movement = (mode: MovementMode, label: string, icon: IconNode): Action => ({
    label,
    icon,
    why,
    active: () => workshop.movement === mode,
    run: () => chooseMovement(workshop, mode),
  });
  const toggle = (label: string, icon: IconNode, field: 'gridVisible' | 'sidePanels'): Action => ({
    label,
    icon,
    active: () => workshop[field],
    run: () => Object.assign(workshop, { [field]: !workshop[field] }),
  });
  return {
    ...Object.fromEntries(CREATOR_MODES.map((mode) => [mode, tool(mode)])),
    walk: movement('walk', 'Walk', Footprints),
    fly: movement('fly', 'Fly with collision', Plane),
    noclip: movement('noclip', 'Noclip', Ghost),
    'cycle-movement': {
      label: 'Cycle movement',
      keys: ['N'],
      why,
      run: () => chooseMovement(workshop, nextOf(MOVEMENT_MODES, workshop.movement)),
    },
    grid: toggle('Toggle grid', Grid3x3, 'gridVisible'),
    panels: toggle('Toggle side panels', PanelsTopLeft, 'sidePanels'),
    enter: { label: 'Enter world', icon: LogIn, keys: ['Right click'], run: () => enterWorld(workshop) },
    'tool-menu': {
      label: 'Tool settings…',
      icon: SlidersHorizontal,
      keys: ['Tab'],
      why,
      run: () => openToolMenu(workshop),
    },
    'close-tool-menu': { label: 'Return to world · Esc', run: () => closeToolMenu(workshop) },
    help: { label: 'Controls and current capabilities', run: () => openDialog(workshop, 'help') },
    'close-help': { label: 'Close', run: () => closeDialog(workshop) },
  };
}
