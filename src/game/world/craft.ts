// Vehicles and boats, as the world keeps and steps them.
import type { V } from '#core/vector.ts';
import type { BoatCraft, VehicleCraft } from '#simulation/characters/craft.ts';
import type { ShotBoat, ShotVehicle } from '#simulation/rays/hitscan.ts';
import type { VehicleHull } from '#simulation/world.ts';
import type { FloatingObstacle, Obstacle } from './pushOut.ts';

interface Craft {
  update(dt: number): void;
  /** Has left the world. */
  readonly removed: boolean;
  dispose(): void;
}

export type Vehicle = Craft & VehicleCraft & VehicleHull & ShotVehicle & Obstacle;

export interface Boat extends Craft, BoatCraft, ShotBoat, FloatingObstacle {
  readonly removed: boolean;
  readonly type: BoatCraft['type'] & {
    /** Metres, among boats. */
    readonly radius: number;
  };
  x: number;
  z: number;
  /** m/s. */
  speed: number;
  /** Neither sinks nor is gone. */
  readonly afloat: boolean;
  /** The place on deck where somebody at the point comes down, in the boat's space. */
  landingSpot(point: V): V | undefined;
  /** Moves the hull out of a fixed circle, and slows it down. */
  pushFromCircle(x: number, z: number, radius: number): void;
}
