import type { Actor } from '../world.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { bodyOf, sync } from './pose.ts';
import { propagate } from './signals.ts';
import { poseVisual } from './visual.ts';

/** Shows where moving objects are now, and powers the trigger areas that somebody stands in. */
export function stepObjects(objects: ObjectKeeper): void {
  const { characters } = objects.world;
  for (const record of objects.records.values()) {
    if (record.door || isFollowed(record)) {
      sync(record);
      poseVisual(record);
    }
    const { trigger } = record.definition.components;
    if (!trigger) continue;
    const isOn = isOccupied(record, trigger.radius, characters);
    if (isOn !== record.on) propagate(objects, record, isOn);
  }
}

/** Whatever moves, and once more when it has come to rest. */
function isFollowed(record: ObjectRecord): boolean {
  const body = bodyOf(record);
  const hasMoved = record.moving;
  record.moving = !!body && !body.isSleeping() && !body.isFixed();
  return record.moving || hasMoved;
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
