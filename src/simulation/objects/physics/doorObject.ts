/*
 * Makes an object's door through the door system and lets the record share the door's rigid body,
 * so that no second body is built for it.
 */
import type { PlainRecord } from '#core/plainData.ts';
import { isRecord } from '#core/plainData.ts';
import type { ObjectRecord } from '../state/objectRecord.ts';
import type { ObjectWorld } from '../state/objectWorld.ts';
import { headingOf } from '../state/pose.ts';
import { applySurfaceSettings } from './body.ts';

/** Creates the object's door and adopts the door's rigid body. */
export function attachDoor({ doors, physics }: ObjectWorld, record: ObjectRecord): void {
  const { id, definition, position, rotation } = record;
  const { label, size, color, model, asset, assetYaw = 0, components } = definition;
  const door = doors.create({
    id: `object-door-${id}`,
    type: 'door',
    label,
    color,
    position: [...position],
    size: [...size],
    yaw: headingOf(rotation),
    properties: isRecord(components.door) ? (components.door as PlainRecord) : {},
    ...(model !== undefined && { model }),
    ...(asset !== undefined && { asset, assetYaw }),
  });
  // Set before the body is looked up, so the record has its door even without physics or a body.
  record.door = door;
  const body = physics?.doorBodies.get(door);
  if (!physics || !body) return;
  record.body = body;
  door.solid.dynamicObject = record;
  // The door was created without the object's physics settings, so they are put on its colliders
  // afterwards.
  for (let n = 0; n < body.numColliders(); n++)
    applySurfaceSettings(physics.R, body.collider(n), definition.physics);
}
