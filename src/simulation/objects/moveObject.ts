import { applyObjectTint, objectTint } from '#scene/objectTint.ts';
import type { Placement } from './createObject.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { checkDoorRotation, checkPlacement, checkScale } from './placementChecks.ts';
import { bodyOf, headingOf, orientation, setPose, sync } from './pose.ts';
import { indexSolid } from './solidEntry.ts';
import { poseVisual } from './visual.ts';

/** Moves, turns and paints an object. What is left out stays as it is. */
export function transformObject(
  objects: ObjectKeeper,
  record: ObjectRecord,
  changes: Omit<Placement, 'owner'>,
): void {
  const { world } = objects;
  const { door, node } = record;
  sync(record);
  const { position = record.position, rotation = record.rotation } = changes;
  const { renderScale = record.renderScale, renderTint = record.renderTint } = changes;
  checkPlacement(position);
  checkPlacement(rotation);
  if (door) checkDoorRotation(rotation);
  checkScale(renderScale, record.definition);
  objectTint(renderTint);

  setPose(record, position, rotation);
  record.renderScale = [...renderScale];
  record.renderTint = renderTint;
  node?.scale.set(...renderScale);
  if (node) applyObjectTint(node, renderTint);
  poseVisual(record);
  const body = bodyOf(record);
  if (door) {
    world.doors.transform(door.id, position, headingOf(rotation));
  } else if (body) {
    const [x, y, z] = position;
    body.setTranslation({ x, y, z }, true);
    body.setRotation(orientation(rotation), true);
  }
  indexSolid(world, record);
  objects.event(record, 'moved');
}

/** Fixes an object where it is, or sets it free. */
export function freezeObject(objects: ObjectKeeper, record: ObjectRecord, value: unknown = true): void {
  const { world } = objects;
  const { definition, door, released } = record;
  const body = bodyOf(record);
  if (door) throw new Error('Use Release to detach a door before freezing');
  if (typeof value !== 'boolean' || !body || !world.physics) {
    throw new Error('Freeze requires a physical object and boolean');
  }
  if (!value && definition.physics.mode !== 'dynamic' && !released) {
    throw new Error('Only dynamic or released definitions can be unfrozen');
  }
  const { Fixed, Dynamic } = world.physics.R.RigidBodyType;
  body.setBodyType(value ? Fixed : Dynamic, true);
  indexSolid(world, record);
  objects.event(record, 'frozen');
}
