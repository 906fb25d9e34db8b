import type { BoatSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { Object3D } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { RideableBoat, RideableBoatSeat } from '../../characters/rideables.ts';
import type { HullModel, VehicleWorld } from '../base/vehicleState.ts';

export interface BoatSeat extends RideableBoatSeat {
  readonly index: number;
  occupant?: CharacterState | undefined;
  /** The meshes that show the seat, if the model names any. */
  readonly meshes: readonly Object3D[];
}

/** The state of a `Boat`, for the modules that the class calls. */
export interface BoatState extends RideableBoat, HullModel {
  readonly world: VehicleWorld;
  readonly type: BoatSpec;
  x: number;
  z: number;
  heading: number;
  speed: number;
  readonly throttle: number;
  readonly steer: number;
  readonly sinking: boolean;
  readonly sinkT: number;
  readonly sinkDir: number;
  animationTime: number;
}
