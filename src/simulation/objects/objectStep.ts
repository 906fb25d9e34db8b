import type { Actor } from '../world.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { sync } from './pose.ts';
import { propagate } from './signals.ts';
import { poseVisual } from './visual.ts';

/** Shows every object where it is now, and powers the trigger areas that somebody stands in. */
export function stepObjects(objects: ObjectKeeper): void {
  const { characters } = objects.world;
  for (const record of objects.records.values()) {
    sync(record);
    poseVisual(record);
    const { trigger } = record.definition.components;
    if (!trigger) continue;
    const isOccupied = characters.some((character) => isInside(character, record, trigger.radius));
    if (isOccupied !== record.on) propagate(objects, record, isOccupied);
  }
}

function isInside({ alive, pos }: Actor, { position: [x, y, z] }: ObjectRecord, radius: number): boolean {
  return alive && (pos.x - x) ** 2 + (pos.y - y) ** 2 + (pos.z - z) ** 2 <= radius ** 2;
}
