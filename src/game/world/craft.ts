// Vehicles and boats, as the world keeps and steps them.
import type { V } from '#core/vector.ts';
import type { BoatCraft, VehicleCraft } from '#simulation/characters/craft.ts';
import type { ChassisKind } from '#simulation/controls/vehicleController.ts';
import type { ShotBoat, ShotVehicle } from '#simulation/rays/hitscan.ts';
import type { Actor, VehicleHull } from '#simulation/world.ts';
import type { FloatingObstacle, Obstacle } from './pushOut.ts';

interface Craft {
  /** Of the definition that it was made from. */
  readonly typeId: string;
  readonly kind: ChassisKind;
  readonly team?: string | undefined;
  readonly pos: V;
  /** Neither destroyed nor sinking. */
  readonly alive: boolean;
  health: number;
  maxHealth: number;
  update(dt: number): void;
  /** Has left the world. */
  readonly removed: boolean;
  dispose(): void;
}

interface Crewed {
  readonly seats: readonly {
    readonly def: { readonly name?: string };
    readonly occupant?: Actor | undefined;
  }[];
  /** m/s over the ground. */
  speed(): number;
  /** Takes somebody in, on the first free seat unless one is given. False when they may not, or it is taken. */
  enter(character: Actor, seat?: Vehicle['seats'][number]): boolean;
  damage(points: number, kind?: string, attacker?: Actor): void;
}

export type Vehicle = Craft & Crewed & VehicleCraft & VehicleHull & ShotVehicle & Obstacle;

export interface Boat extends Craft, BoatCraft, ShotBoat, FloatingObstacle {
  readonly removed: boolean;
  readonly type: BoatCraft['type'] & {
    /** Metres, among boats. */
    readonly radius: number;
    readonly exit?: { readonly maxSpeed?: number };
  };
  x: number;
  z: number;
  /** m/s. */
  speed: number;
  /** Neither sinks nor is gone. */
  readonly afloat: boolean;
  damage(points: number): void;
  /** The place on deck where somebody at the point comes down, in the boat's space. */
  landingSpot(point: V): V | undefined;
  /** Moves the hull out of a fixed circle, and slows it down. */
  pushFromCircle(x: number, z: number, radius: number): void;
}
