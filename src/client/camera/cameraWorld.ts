import type { V } from '#core/vector.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { ControlledWorld } from '#simulation/controls/inputProfiles.ts';
import type { HasGuard, HasRays, HasTime } from '#simulation/world.ts';

/** What cameras ask of the world that a window shows. */
export interface CameraWorld extends ControlledWorld, HasGuard, HasRays, HasTime {
  readonly characters: readonly Person[];
  /** The body of who plays at this machine. */
  readonly player?: Person | undefined;
  /** Degrees, from top to bottom; 72 when missing. */
  readonly preferences?: { readonly fov?: number };
  /** Knows where eyes are as they are drawn. */
  readonly view?: { eye(person: Person, out: V): V };
  /** The highest surface that somebody at the height `fromY` could stand on. */
  groundHeight(x: number, z: number, fromY: number): number;
  /** The first thing that a shot along a unit direction hits; without one, the end of its way. */
  hitscan(
    origin: V,
    direction: V,
    range: number,
    shooter: Person,
  ): { readonly point: V; readonly distance: number };
}
