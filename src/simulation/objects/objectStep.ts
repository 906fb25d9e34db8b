import { assetCollision } from '#content/documents/creatorProps.ts';
import { KILL_HEIGHT } from '../physics/droppedBodies.ts';
import { extrapolate } from '../physics/extrapolate.ts';
import { dampRolling } from '../physics/rolling.ts';
import type { Actor } from '../world.ts';
import type { HitTarget } from './lifecycle/hitTarget.ts';
import { removeObject } from './lifecycle/removeObject.ts';
import { poseVisual } from './lifecycle/visual.ts';
import { returnToGround } from './physics/returnToGround.ts';
import { propagate } from './signals/signals.ts';
import type { ObjectRecord } from './state/objectRecord.ts';
import type { ObjectStore } from './state/objectStore.ts';
import { bodyOf, sync } from './state/pose.ts';

/** Updates the visuals of doors, and the trigger areas. */
export function stepObjects(objects: ObjectStore): void {
  const { records, world } = objects;
  for (const record of records.values()) {
    if (record.door) {
      sync(record);
      poseVisual(record);
    }
    const { trigger } = record.definition.components;
    if (!trigger) continue;
    const isOn = isOccupied(record, trigger.radius, world.characters);
    if (isOn !== record.on) propagate(objects, record, isOn);
  }
}

/**
 * Syncs the objects and visuals of the bodies that the engine reports as awake, and each once more after it falls asleep.
 * Removes what fell off the map.
 */
export function followBodies(objects: ObjectStore): void {
  const { world, records, moving } = objects;
  const { physics } = world;
  if (!physics || records.size === 0) return;
  physics.rw.forEachActiveRigidBody(({ userData }) => {
    const record = (userData as Partial<HitTarget> | undefined)?.object;
    if (record) moving.add(record);
  });
  for (const record of moving) {
    sync(record);
    poseVisual(record);
    const body = bodyOf(record);
    const { node } = record;
    if (body && node) extrapolate(body, physics.acc, node.position, node.quaternion);
    if (!body || body.isSleeping() || body.isFixed()) moving.delete(record);
    else if (record.position[1] < KILL_HEIGHT) removeObject(objects, record);
    else {
      if (assetCollision(record.definition) === 'wheel') dampRolling(body);
      returnToGround(world, physics, record, body);
    }
  }
}

function isOccupied(
  { position: [x, y, z] }: ObjectRecord,
  radius: number,
  characters: readonly Actor[],
): boolean {
  for (const { alive, pos } of characters) {
    if (alive && (pos.x - x) ** 2 + (pos.y - y) ** 2 + (pos.z - z) ** 2 <= radius ** 2) return true;
  }
  return false;
}
