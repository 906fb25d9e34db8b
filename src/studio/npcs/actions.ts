// The NPC Workshop's action table.
import { Plus, RotateCcw, Trash2, Upload } from 'lucide';
import { STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { MAX_NPCS, type NpcOrientation } from '#content/projects/npcs/npcProject.ts';
import { NPC_COUNT_RULE } from '#content/projects/npcs/readNpcProject.ts';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import {
  type FileOperations,
  fileActions,
  historyActions,
  packageJsonAction,
} from '#studio/shared/project/projectActions.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import { addNpc, removeNpc } from './editing/npcList.ts';
import { editModel, refresh } from './editing/refresh.ts';
import { pickerActions } from './editing/sourcePicker.ts';
import type { NpcWorkshop } from './npcWorkshop.ts';
import type { NpcTestRoom } from './testRoom/npcTestRoom.ts';
import { testActions } from './testRoom/testActions.ts';

export const MODEL_INPUT = 'npc-model-file';

/** The actions that edit the project or change the preview. */
export function editActions(workshop: NpcWorkshop): ActionTable {
  const rotate = (label: string, axis: keyof NpcOrientation, degrees: number): Action => ({
    label,
    // `|| 0` turns -0 into 0.
    run: () => editModel(workshop, (entry) => (entry[axis] = ((entry[axis] ?? 0) + degrees) % 360 || 0)),
  });
  return {
    ...historyActions(workshop.store, () => refresh(workshop)),
    add: {
      label: 'Add character',
      icon: Plus,
      why: () => workshop.project.npcs.length >= MAX_NPCS && NPC_COUNT_RULE,
      run: () => addNpc(workshop),
    },
    remove: { label: 'Remove selected character', icon: Trash2, run: () => removeNpc(workshop) },
    import: {
      label: 'Import GLB or Garry’s Mod addon…',
      icon: Upload,
      run: () => chooseFile(MODEL_INPUT),
    },
    turn: rotate('Turn 90°', 'yaw', 90),
    'tilt-forward': rotate('Tilt +90 degrees', 'pitch', 90),
    'tilt-back': rotate('Tilt -90 degrees', 'pitch', -90),
    'roll-left': rotate('Roll -90 degrees', 'roll', -90),
    'roll-right': rotate('Roll +90 degrees', 'roll', 90),
    'reset-rotation': {
      label: 'Reset rotation',
      run: () => editModel(workshop, (entry) => Object.assign(entry, { yaw: 0, pitch: 0, roll: 0 })),
    },
    equip: {
      label: 'Add item',
      icon: Plus,
      why: () =>
        workshop.current.equipment.includes(workshop.choices.item) &&
        'The character carries this item already',
      run() {
        const { item } = workshop.choices;
        if (!workshop.current.equipment.includes(item))
          workshop.change(({ equipment }) => equipment.push(item));
      },
    },
    'engine-animations': {
      label: 'Use compatible engine animations',
      why: () => !workshop.inspection?.compatibleEngine && 'Engine animations require a compatible skeleton',
      run: () =>
        editModel(workshop, (entry) =>
          Object.assign(entry, { animationSource: 'engine', animations: { ...STOCK_CLIPS } }),
        ),
    },
    'own-animations': {
      label: 'Use the model’s own animations',
      run() {
        workshop.change((entry) => Object.assign(entry, { animationSource: 'included', animations: {} }));
        return refresh(workshop, { initial: true });
      },
    },
    replay: { label: 'Replay', icon: RotateCcw, run: () => workshop.preview.play(workshop.current) },
    fit: { label: 'Reset camera', run: () => workshop.preview.orbit.reset() },
  };
}

export function npcActions(workshop: NpcWorkshop, files: FileOperations, testRoom: NpcTestRoom): ActionTable {
  const { export: exportPack, ...always } = fileActions('NPC pack', files);
  return {
    ...always,
    'package-json': packageJsonAction(workshop.page, workshop.store),
    ...whileEditing(testRoom.session, { export: exportPack, ...editActions(workshop) }),
    ...pickerActions(workshop),
    ...testActions(workshop, testRoom),
  };
}
