import type { Actor } from '../world.ts';
import type { HitTarget } from './hitTarget.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { bodyOf, sync } from './pose.ts';
import { propagate } from './signals.ts';
import { poseVisual } from './visual.ts';

/** Shows where moving objects are now, and powers the trigger areas that somebody stands in. */
export function stepObjects(objects: ObjectKeeper): void {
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

/** The engine knows which bodies are awake. One that has fallen asleep is followed once more. */
function followBodies({ world, moving }: ObjectKeeper): void {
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
  people: readonly Actor[],
): boolean {
  for (const { alive, pos } of people) {
    if (alive && (pos.x - x) ** 2 + (pos.y - y) ** 2 + (pos.z - z) ** 2 <= radius ** 2) return true;
  }
  return false;
}
