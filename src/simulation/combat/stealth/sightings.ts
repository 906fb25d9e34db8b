// Each observer's memory of its targets, and the transitions between unseen and spotted.
import { callMode } from '../../callMode.ts';
import type { CharacterState, StealthMemoryEntry } from '../../characters/characterState.ts';
import { emitGuarded } from '../../emitGuarded.ts';
import type { StealthWorld } from './stealthWorld.ts';

/** The memory size above which dead targets are dropped. */
const MAX_ENTRIES = 48;

/** The observer's entry for a target, created if there is none. */
export function entryFor(observer: CharacterState, target: CharacterState, now: number): StealthMemoryEntry {
  observer.stealthMemory ??= new Map();
  const memory = observer.stealthMemory;
  const known = memory.get(target);
  if (known) return known;
  if (memory.size > MAX_ENTRIES) {
    for (const other of memory.keys()) if (!other.alive || other.removed) memory.delete(other);
  }
  const entry = { m: 0, spotted: false, lastSeen: -Infinity, lastT: now };
  memory.set(target, entry);
  return entry;
}

/** Fills the meter, and announces a target that was not spotted before. */
export function spot(
  world: StealthWorld,
  observer: CharacterState,
  target: CharacterState,
  entry: StealthMemoryEntry,
): void {
  entry.m = 1;
  entry.lastSeen = world.time;
  if (entry.spotted) return;
  entry.spotted = true;
  observer.lastSpotAt = world.time;
  emitGuarded(world, 'spotted', { observer, target });
  callMode(world, 'onSpotted', observer, target);
}

export function lose(
  world: StealthWorld,
  observer: CharacterState,
  target: CharacterState,
  entry: StealthMemoryEntry,
): void {
  entry.spotted = false;
  entry.m = 0;
  emitGuarded(world, 'lostSight', { observer, target });
  callMode(world, 'onLostSight', observer, target);
}
