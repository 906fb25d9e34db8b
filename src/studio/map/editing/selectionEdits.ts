// The edits that act on the whole selection. Each is one undo step.
import { doorFromObject } from '#content/documents/doorFromObject.ts';
import type { SingleCommand } from '#content/documents/editorCommand.ts';
import type { MapObject } from '#content/documents/mapDocument.ts';
import {
  duplicateSelection,
  groupObjects,
  groupOf,
  rotationCommand,
  scaleSelectionCommand,
} from '#content/documents/selection.ts';
import { assert } from '#core/checks.ts';
import { MathUtils } from '#scene/three.ts';
import { setPose } from '#studio/shared/runtime/studioWorld.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { edit } from './change.ts';
import { applyTyped, propertiesDraft } from './properties.ts';
import { groupById, members, objectById, select, selectedObject, setSelection, units } from './selection.ts';

/** Why the selected units can't be grouped. */
export function groupProblem(workshop: MapWorkshop): string | undefined {
  const ids = units(workshop);
  if (ids.length < 2) return 'Shift + click at least two objects or groups to group them.';
  const isNested = ids.some((id) => groupOf(workshop.document, id));
  return isNested ? 'Group top-level items: double-clicked children already belong to a group.' : undefined;
}

export async function group(workshop: MapWorkshop): Promise<void> {
  const problem = groupProblem(workshop);
  if (problem) return workshop.note(problem);
  const made = { id: `group-${crypto.randomUUID()}`, label: 'Group', members: units(workshop) };
  await edit(workshop, { action: 'group', group: made });
  setSelection(workshop, workshop.selected, made.id);
  workshop.note(`Grouped ${made.members.length} items.`);
}

export const NOT_A_GROUP = 'The selection is not a group.';

export async function ungroup(workshop: MapWorkshop): Promise<void> {
  const scope = groupById(workshop, workshop.scope);
  if (!scope) return workshop.note(NOT_A_GROUP);
  await edit(workshop, { action: 'ungroup', id: scope.id });
  setSelection(workshop, workshop.selected);
  workshop.note('Ungrouped one level; objects kept.');
}

export async function rotate(workshop: MapWorkshop, degrees: number): Promise<void> {
  await applyTyped(workshop);
  const ids = members(workshop);
  if (ids.length === 0) return workshop.note('Select something to rotate.');
  if (!Number.isFinite(degrees) || degrees === 0) return;
  await edit(workshop, rotationCommand(workshop.document, ids, MathUtils.degToRad(degrees)));
  workshop.note(`Rotated ${degrees}°.`);
}

export async function scale(workshop: MapWorkshop): Promise<void> {
  await applyTyped(workshop);
  const { document, scaleFactor } = workshop;
  const { commands } = scaleSelectionCommand(document, members(workshop), scaleFactor);
  await edit(workshop, {
    action: 'batch',
    commands: commands.map((command) => withScaledModel(workshop, command, scaleFactor)),
  });
  workshop.note(`Selection scaled ×${scaleFactor}; its resting height is preserved.`);
}

/** A door's own model doesn't follow the door's size, but has a scale. */
function withScaledModel(workshop: MapWorkshop, command: SingleCommand, factor: number): SingleCommand {
  if (command.action !== 'manipulate') return command;
  const door = objectById(workshop, command.id) as MapObject | undefined;
  if (door?.model === undefined) return command;
  const { modelScale = 1 } = door;
  const object = { ...door, ...command.transform, modelScale: modelScale * factor };
  return { action: 'replace', id: door.id, object };
}

export async function duplicate(workshop: MapWorkshop): Promise<void> {
  if (workshop.selected === undefined) return;
  await applyTyped(workshop);
  const { command, roots } = duplicateSelection(workshop.document, units(workshop));
  await edit(workshop, command);
  for (const [index, root] of roots.entries()) {
    select(workshop, groupObjects(workshop.document, root)[0], index > 0);
  }
  workshop.note('Selection duplicated.');
}

export async function remove(workshop: MapWorkshop): Promise<void> {
  const commands = members(workshop).map((id): SingleCommand => ({ action: 'remove', id }));
  const [first] = commands;
  if (first) await edit(workshop, commands.length === 1 ? first : { action: 'batch', commands });
}

/** Puts the editing character south of the selected object, looking down at it. */
export function focus(workshop: MapWorkshop): void {
  const object = selectedObject(workshop);
  const player = workshop.world?.player;
  if (!object || !player) return;
  const [x, y, z] = object.position;
  setPose(player, { position: [x, y + 2, z + Math.max(6, 2 * object.size[2])], yaw: 0, pitch: -0.3 });
  workshop.movement = 'noclip';
}

export const NOT_ONE_PANEL = 'Select a single door panel, not a group';

export async function convertToDoor(workshop: MapWorkshop): Promise<void> {
  await applyTyped(workshop);
  const object = selectedObject(workshop);
  assert(object && members(workshop).length === 1, NOT_ONE_PANEL);
  const door = doorFromObject(object, { hinge: propertiesDraft(workshop).door.hinge });
  await edit(workshop, { action: 'replace', id: object.id, object: door });
  select(workshop, door.id);
  workshop.note(
    'Panel converted to an engine door. Set its hinge/opening in Properties; F uses it while walking. Undo restores the static panel.',
  );
}

export async function toggleSolid(workshop: MapWorkshop): Promise<void> {
  await applyTyped(workshop);
  const object = selectedObject(workshop);
  if (!object) return;
  const properties = { ...object.properties, solid: object.properties?.solid === false };
  await edit(workshop, { action: 'configure', id: object.id, properties });
}

/** Swings the selected door in the running world, locked or not. */
export async function previewDoor(workshop: MapWorkshop): Promise<void> {
  await applyTyped(workshop);
  const { world, selected = '' } = workshop;
  world?.mode.game.doors.setOpen(selected, world.doors.require(selected).target !== 1);
}
