// Boats and vehicles, as who is aboard sees them.
import type { V } from '#core/vector.ts';
import type { Object3D, Quaternion } from '#scene/three.ts';
import type { Bounds } from '../map/builtMap.ts';
import type { Actor } from '../world.ts';

/** Places are in the boat's space: metres, the bow towards +Z. */
export interface BoatSeat {
  readonly boat: BoatCraft;
  /** Steers the boat. */
  readonly helm: boolean;
  readonly pos: V;
  /** Metres above the seat. */
  readonly eye: number;
  /** Where one stands after getting up. */
  readonly standSpot: V;
  occupant?: Actor | undefined;
}

export interface BoatCraft {
  /** Radians. */
  readonly heading: number;
  /** Deck and hull in the boat's space. */
  readonly type: { readonly deck: Bounds; readonly deckY: number; readonly hull: Bounds };
  /** Its models and those of its passengers hang under it. */
  readonly group: Object3D;
  readonly seats: readonly BoatSeat[];
  /** Alive or dead. */
  readonly passengers: Set<Actor>;
  toLocal(point: V, out: V): V;
  toWorld(local: V, out: V): V;
  velocity(out: V): V;
  /** The unit direction to starboard. */
  right(out: V): V;
  /** The place on deck that somebody at the point can climb to. */
  climbSpot(point: V): V | undefined;
  /** −1 to 1 each; steers to the right below 0. */
  drive(throttle: number, steering: number): void;
}

export interface VehicleCraft {
  readonly pos: V;
  /** m/s. */
  readonly vel: V;
  readonly alive: boolean;
  readonly typeId: string;
  /** Radians. */
  readonly heading: number;
  /** Metres. */
  readonly def: { readonly radius?: number; readonly width?: number };
  /** Writes where the eyes are in the seat, and answers it. */
  seatEye(seat: number, out: V): V;
  /** Writes how the seat's own camera stands and looks, for somebody who looks there. */
  camera?(seat: number, yaw: number, pitch: number, position: V, rotation: Quaternion): unknown;
  /** Lets somebody out, unless it is too fast or too high. */
  exit?(character: Actor): boolean;
  /** Moves somebody to the next free seat. */
  switchSeat?(character: Actor): boolean;
  /** Frees the seat of somebody who is gone. */
  removeOccupant(character: Actor): void;
}
