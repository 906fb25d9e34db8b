// What characters need from the boats and vehicles that carry them. Those import characters, so their classes are out
// of reach here.
import type { Bounds } from '#core/bounds.ts';
import type { V } from '#core/vector.ts';
import type { Object3D, Quaternion } from '#scene/three.ts';
import type { Actor } from '#simulation/world.ts';
import type { Chassis } from '../controls/vehicleSelection.ts';

/** Positions are in the boat's local space: metres, with the bow towards +Z. */
export interface RideableBoatSeat {
  readonly boat: RideableBoat;
  /** Whether this seat steers the boat. */
  readonly helm: boolean;
  readonly pos: V;
  /** Eye height above the seat, in metres. */
  readonly eye: number;
  /** Where the occupant stands after getting up. */
  readonly standSpot: V;
  occupant?: Actor | undefined;
}

export interface RideableBoat extends Chassis {
  /** Radians. */
  readonly heading: number;
  /** Neither sinking nor removed. */
  readonly afloat: boolean;
  /** Deck and hull bounds in local space. The propulsion is "row" for a boat that is rowed. */
  readonly type: {
    readonly deck: Bounds;
    readonly deckY: number;
    readonly hull: Bounds;
    readonly physics?: { readonly propulsionMode?: string };
  };
  /** The parent node of the boat's and its passengers' models. */
  readonly group: Object3D;
  readonly seats: readonly RideableBoatSeat[];
  /** Includes dead passengers. */
  readonly passengers: Set<Actor & { readonly local: V; readonly seat?: RideableBoatSeat | undefined }>;
  toLocal(point: V, out: V): V;
  toWorld(local: V, out: V): V;
  velocity(out: V): V;
  /** The velocity of its deck at a point in the world. */
  velocityAt(point: V, out: V): V;
  /** The boat's +X axis. */
  right(out: V): V;
  /** The deck position that can be climbed to from the point, if any. */
  climbSpot(point: V): V | undefined;
  /** Both −1 to 1; negative steering turns right. */
  drive(throttle: number, steering: number): void;
}

/** A place to stand aboard. `spot` is in the boat's local space. */
export interface DeckSpot {
  readonly boat: RideableBoat;
  readonly spot: V;
}

export interface RideableVehicle extends Chassis {
  /** The root of its model. */
  readonly group: Object3D;
  readonly pos: V;
  /** m/s. */
  readonly vel: V;
  readonly alive: boolean;
  readonly typeId: string;
  /** Radians. */
  readonly heading: number;
  readonly def: {
    readonly name: string;
    /** Metres. */
    readonly radius: number;
    readonly seats?: readonly { readonly role?: string }[];
  };
  /** Writes the seat's eye position to `out` and returns it. */
  seatEye(seat: number, out: V): V;
  /** Writes the position and rotation of the seat's camera for the given view angles. */
  camera(seat: number, yaw: number, pitch: number, position: V, rotation: Quaternion): unknown;
  canExit(): boolean;
  /** Where an occupant who leaves now stands. */
  exitSpot(): V;
  /** Lets a character out, unless the vehicle is too fast or too high. */
  exit(character: Actor): boolean;
  /** Moves a character to the next free seat. */
  switchSeat(character: Actor): boolean;
  /** Frees the seat of a character that has left. */
  removeOccupant(character: Actor): void;
}
