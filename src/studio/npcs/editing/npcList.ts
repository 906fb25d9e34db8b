import { newNpc } from '#content/projects/npcs/npcProject.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { refresh } from './refresh.ts';

export function selectNpc(workshop: NpcWorkshop, index: number): Promise<void> {
  workshop.selected = index;
  return refresh(workshop);
}

/** Appends an NPC with the chosen installed character, and selects it. */
export function addNpc(workshop: NpcWorkshop): Promise<void> {
  const { npcs } = workshop.project;
  let number = npcs.length + 1;
  while (npcs.some(({ id }) => id === `character-${number}`)) number++;
  const { modelId } = workshop.choices;
  const entry = newNpc({ id: `character-${number}`, label: `Character ${number}`, modelId });
  workshop.store.change(() => npcs.push(entry));
  return selectNpc(workshop, npcs.length - 1);
}

export async function removeNpc(workshop: NpcWorkshop): Promise<void> {
  const { project, store, selected, page } = workshop;
  if (project.npcs.length === 1) return page.note('Keep at least one character in the package.', true);
  store.change(({ npcs }) => npcs.splice(selected, 1));
  await refresh(workshop);
}
