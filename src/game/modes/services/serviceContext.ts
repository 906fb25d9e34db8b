import type { Disposal } from '#core/disposal.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Boat, Vehicle } from '../../world/craft.ts';
import type { Participant } from '../../world/participant.ts';
import type { World } from '../../world/world.ts';
import type { WorldMode } from '../../world/worldEvents.ts';
import type { ActorHandles } from './actorHandles.ts';

/**
 * What every service of a mode is made from. Each of its operations begins with one of the checks, which throw before
 * anything has changed.
 */
export interface ServiceContext {
  readonly world: World;
  readonly mode: WorldMode;
  /** What the services give back when the round ends. They still work while they do. */
  readonly closing: Disposal;
  /** Arguments come resolved; what is within them does not. */
  readonly handles: ActorHandles;
  /** The round of this mode is running. */
  active(): void;
  /** The same, and the value takes part in it. */
  participant(value: unknown): Participant;
  /** The same, and the value is a character in it. */
  actor(value: unknown): Character;
  /** The same, and the value is a vehicle or a boat in it. */
  vehicle(value: unknown): Vehicle | Boat;
  /** A copy of a finite position. */
  point(value: unknown): V;
  /** Any amount that can't be below 0: a time, a radius, a score. */
  duration(value: unknown): number;
}
