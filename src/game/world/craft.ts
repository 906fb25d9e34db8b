// The world's interfaces to vehicles and boats.
import type { V } from '#core/vector.ts';
import type { BoatCraft, VehicleCraft } from '#simulation/characters/craft.ts';
import type { ChassisKind } from '#simulation/controls/vehicleController.ts';
import type { ShotBoat, ShotVehicle } from '#simulation/rays/hitscan.ts';
import type { Actor, VehicleHull } from '#simulation/world.ts';
import type { FloatingObstacle, Obstacle } from './queries/pushOut.ts';

interface Craft {
  /** The id of its definition. */
  readonly typeId: string;
  readonly kind: ChassisKind;
  readonly team?: string | undefined;
  readonly pos: V;
  /** Neither destroyed nor sinking. */
  readonly alive: boolean;
  health: number;
  maxHealth: number;
  update(dt: number): void;
  /** Whether it has been removed from the world. */
  readonly removed: boolean;
  dispose(): void;
}

interface Crewed {
  readonly seats: readonly {
    readonly def: { readonly name?: string };
    readonly occupant?: Actor | undefined;
  }[];
  /** Ground speed in m/s. */
  speed(): number;
  /** Seats a character; defaults to the first free seat. Returns false if entry is denied or the seat is taken. */
  enter(character: Actor, seat?: Vehicle['seats'][number]): boolean;
  damage(points: number, kind?: string, attacker?: Actor): void;
}

export type Vehicle = Craft & Crewed & VehicleCraft & VehicleHull & ShotVehicle & Obstacle;

export interface Boat extends Craft, BoatCraft, ShotBoat, FloatingObstacle {
  readonly removed: boolean;
  readonly type: BoatCraft['type'] & {
    /** Boat-to-boat collision radius, in metres. */
    readonly radius: number;
    readonly exit?: { readonly maxSpeed?: number };
  };
  x: number;
  z: number;
  /** m/s. */
  speed: number;
  damage(points: number): void;
  /** Where a character falling at the point lands on deck, in the boat's local space. */
  landingSpot(point: V): V | undefined;
  /** Pushes the hull out of a static circle, and slows the boat. */
  pushFromCircle(x: number, z: number, radius: number): void;
}
