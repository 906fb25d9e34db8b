// What a click in the viewport does in each tool mode but terrain.
import { assert } from '#core/checks.ts';
import { sameData } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import {
  previewCommand,
  selectionPreview,
  transformProblem,
} from '#game/sandbox/workflow/transformPreview.ts';
import { edit } from '../editing/change.ts';
import { members, objectById, select, selectedObject } from '../editing/selection.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { picked, surfaceHit } from '../picking/aim.ts';
import { openToolMenu } from './cursor.ts';
import { TEMPLATE_PREFIX } from './snapping.ts';
import { spawnObject } from './spawnObject.ts';

export type Modifiers = Pick<MouseEvent, 'shiftKey' | 'altKey'>;

export async function useTool(workshop: MapWorkshop, { shiftKey, altKey }: Modifiers): Promise<void> {
  if (workshop.working || workshop.testing) return;
  const { mode } = workshop.tool;
  if (mode === 'spawn') await spawn(workshop, altKey);
  else if (mode === 'configure') {
    const id = picked(workshop);
    select(workshop, id, shiftKey);
    if (id !== undefined) openToolMenu(workshop);
  } else if (mode === 'manipulate') {
    if (workshop.selected === undefined || shiftKey) select(workshop, picked(workshop), shiftKey);
    else await commitMove(workshop);
  }
}

async function spawn(workshop: MapWorkshop, freely: boolean): Promise<void> {
  const hit = surfaceHit(workshop);
  if (!hit) {
    workshop.note('Aim at a map surface within 300 meters.');
    return;
  }
  const isTemplate = workshop.asset.startsWith(TEMPLATE_PREFIX);
  const placed = spawnObject(workshop, hit, freely, crypto.randomUUID());
  const problem = transformProblem([placed.object], workshop.document.data.bounds);
  assert(!problem, problem);
  await workshop.tool.submit({ ...placed });
  select(workshop, placed.object.id);
  workshop.note(
    isTemplate ? 'Workshop door placed. Its properties are editable for this map.' : 'Object placed.',
  );
}

async function commitMove(workshop: MapWorkshop): Promise<void> {
  const { transformPreview } = workshop;
  // A click on the selection itself, such as the first of a double click, is no undo step.
  if (transformPreview.every((copy) => sameData(copy, objectById(workshop, copy.id)))) return;
  await edit(workshop, previewCommand(transformPreview));
  workshop.resetPreview();
}

/** Moves the selected object to a position, and the rest of the selection with it. */
export async function moveSelectionTo(workshop: MapWorkshop, position: Vector3Tuple): Promise<void> {
  const object = selectedObject(workshop);
  if (!object) return;
  const { tool, document } = workshop;
  assert(tool.mode === 'manipulate' && tool.allows(tool.mode), 'Creator tool action is not permitted');
  const ids = members(workshop);
  if (ids.length === 1) await tool.submit({ id: object.id, transform: { position } });
  else
    await edit(workshop, previewCommand(selectionPreview(document.data.objects, ids, object.id, position)));
}

/** Spawn forgets its height offset but keeps its rotation; Gravity lets go of the selection. */
export function cancelPlacement(workshop: MapWorkshop): void {
  if (workshop.tool.mode === 'manipulate') select(workshop, undefined);
  workshop.resetPreview();
  workshop.redraw();
}
