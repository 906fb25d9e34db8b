/*
 * Builds a door from an object's definition and ties the two together: the record gets the door
 * and its body, and the door's solid points back to the record.
 */
import type { PlainRecord } from '#core/plainData.ts';
import { isRecord } from '#core/plainData.ts';
import { giveSurface } from './body.ts';
import type { ObjectRecord } from './objectRecord.ts';
import type { ObjectWorld } from './objectWorld.ts';
import { headingOf } from './pose.ts';

/** Hangs the object as a working door, whose body becomes its own. */
export function hangDoor({ doors, physics }: ObjectWorld, record: ObjectRecord): void {
  const { id, definition, position, rotation } = record;
  const { label, size, color, model, asset, assetYaw = 0, components } = definition;
  const door = doors.create({
    ...{ id: `object-door-${id}`, type: 'door', label, color },
    position: [...position],
    size: [...size],
    yaw: headingOf(rotation),
    properties: isRecord(components.door) ? (components.door as PlainRecord) : {},
    ...(model !== undefined && { model }),
    ...(asset !== undefined && { asset, assetYaw }),
  });
  // Set before the return below, so the record knows its door even in a world without physics.
  record.door = door;
  const body = physics?.doorBodies.get(door);
  if (!physics || !body) return;
  record.body = body;
  door.solid.dynamicObject = record;
  // Gives each collider of the leaf the friction and bounce of the definition, and has its
  // contacts reported as for other objects.
  for (let n = 0; n < body.numColliders(); n++) giveSurface(physics.R, body.collider(n), definition.physics);
}
