import type { Actor } from '../world.ts';
import type { HitTarget } from './lifecycle/hitTarget.ts';
import { poseVisual } from './lifecycle/visual.ts';
import { propagate } from './signals/signals.ts';
import type { ObjectRecord } from './state/objectRecord.ts';
import type { ObjectStore } from './state/objectStore.ts';
import { bodyOf, sync } from './state/pose.ts';

/** Syncs the visuals of moving objects and updates the trigger areas. */
export function stepObjects(objects: ObjectStore): void {
  followBodies(objects);
  const { records, world } = objects;
  for (const record of records.values()) {
    if (record.door) follow(record);
    const { trigger } = record.definition.components;
    if (!trigger) continue;
    const isOn = isOccupied(record, trigger.radius, world.characters);
    if (isOn !== record.on) propagate(objects, record, isOn);
  }
}

/** Syncs only the bodies that the engine reports as awake, and each once more after it falls asleep. */
function followBodies({ world, records, moving }: ObjectStore): void {
  if (records.size === 0) return;
  world.physics?.rw.forEachActiveRigidBody(({ userData }) => {
    const record = (userData as Partial<HitTarget> | undefined)?.object;
    if (record) moving.add(record);
  });
  for (const record of moving) {
    follow(record);
    const body = bodyOf(record);
    if (!body || body.isSleeping() || body.isFixed()) moving.delete(record);
  }
}

function follow(record: ObjectRecord): void {
  sync(record);
  poseVisual(record);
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
