import { applyObjectTint, objectTint } from '#scene/objectTint.ts';
import { indexObject } from '../physics/solidEntry.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectStore } from '../state/objectStore.ts';
import { bodyOf, headingOf, orientation, setPose, sync } from '../state/pose.ts';
import type { ObjectPlacement } from './createObject.ts';
import { validateDoorRotation, validatePlacement, validateScale } from './placementValidators.ts';
import { poseVisual } from './visual.ts';

/** Sets an object's position, rotation, scale and tint. Omitted fields are unchanged. */
export function transformObject(
  objects: ObjectStore,
  record: ObjectRecord,
  changes: Omit<ObjectPlacement, 'owner'>,
): void {
  const { world } = objects;
  const { door, node } = record;
  sync(record);
  const { position = record.position, rotation = record.rotation } = changes;
  const { renderScale = record.renderScale, renderTint = record.renderTint } = changes;
  validatePlacement('position', position);
  validatePlacement('rotation', rotation);
  if (door) validateDoorRotation(rotation);
  validateScale(renderScale, record.definition);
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
  indexObject(world, record);
  objects.event(record, 'moved');
}

/** Makes an object's body fixed, or dynamic again. */
export function freezeObject(objects: ObjectStore, record: ObjectRecord, value: unknown = true): void {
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
  indexObject(world, record);
  objects.event(record, 'frozen');
}
