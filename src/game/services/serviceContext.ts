import type { Disposal } from '#core/disposal.ts';
import type { V } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { WorldMode } from '#game/world/worldEvents.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { ActorHandles } from './characters/actorHandles.ts';

/**
 * The context from which every mode service is created. Each operation starts with one of these validators, which throw
 * before anything is changed.
 */
export interface ServiceContext {
  readonly world: World;
  readonly mode: WorldMode;
  /** Clean-ups to run when the round ends. The services still work while they run. */
  readonly closing: Disposal;
  /** Top-level arguments arrive resolved; nested handles must be resolved with this. */
  readonly handles: ActorHandles;
  /** Throws unless this mode's round is running. */
  active(): void;
  /** Checks `active`, and that the value is a participant of the round. */
  participant(value: unknown): Participant;
  /** Checks `active`, and that the value is a character of the round. */
  actor(value: unknown): Character;
  /** Checks `active`, and that the value is a vehicle or boat of the round. */
  vehicle(value: unknown): Vehicle | Boat;
  /** Validates a finite position and returns a copy. */
  point(value: unknown): V;
  /** Validates a finite nonnegative number: a time, a radius, a score. */
  duration(value: unknown): number;
}
