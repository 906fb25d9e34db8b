// The actions that change the list of NPCs or the selected one.
import { Plus, RotateCcw, Trash2, Upload } from 'lucide';
import { STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { MAX_NPCS, type NpcOrientation, newNpc } from '#content/projects/npcs/npcProject.ts';
import { NPC_COUNT_RULE } from '#content/projects/npcs/readNpcProject.ts';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import { historyActions } from '#studio/shared/project/projectActions.ts';
import { editModel, refresh } from './editing/refresh.ts';
import type { NpcWorkshop } from './npcWorkshop.ts';

export function selectNpc(workshop: NpcWorkshop, index: number): Promise<void> {
  workshop.selected = index;
  return refresh(workshop);
}

function addNpc(workshop: NpcWorkshop): Promise<void> {
  const { npcs } = workshop.project;
  let n = npcs.length + 1;
  while (npcs.some(({ id }) => id === `character-${n}`)) n++;
  const entry = newNpc({ id: `character-${n}`, label: `Character ${n}`, modelId: workshop.nextModelId });
  workshop.store.change(() => npcs.push(entry));
  return selectNpc(workshop, npcs.length - 1);
}

async function removeNpc(workshop: NpcWorkshop): Promise<void> {
  const { project, store, page, selected } = workshop;
  if (project.npcs.length === 1) return page.note('Keep at least one character in the package.');
  store.change(({ npcs }) => npcs.splice(selected, 1));
  await refresh(workshop);
}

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
      run: () => chooseFile('npc-model-file'),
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
        workshop.current.equipment.includes(workshop.nextItem) && 'The character carries this item already',
      run: () => workshop.change(({ equipment }) => equipment.push(workshop.nextItem)),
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
    fit: { label: 'Reset camera', run: () => workshop.orbit.reset() },
  };
}
