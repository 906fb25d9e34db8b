import type { VehicleBodies } from '../physicsWorld.ts';

/** The vehicle layer of a test world that has no vehicles. */
export const noVehicles = (): VehicleBodies => ({
  entries: new Map(),
  drive() {},
  step() {},
  afterStep() {},
  breakThrough: (_body, _mass, strike) => void strike(),
  sync() {},
  remove() {},
  clear() {},
});
