import { runAll } from '#core/disposal.ts';
import { releaseModel } from './hullModel.ts';
import type { HullModel, VehicleWorld } from './vehicleState.ts';

interface RemovableHull extends HullModel {
  readonly world: VehicleWorld;
  removed: boolean;
}

/**
 * Takes a vehicle or boat out of its mode, the physics and the scene. `removePassengers` is called once, before the
 * model that carries them is released.
 */
export function removeHull(hull: RemovableHull, removePassengers?: () => void): void {
  const { world } = hull;
  runAll([
    () => world.mode?._runtime?.forget(hull),
    () => world.physics?.dynamicVehicles.remove(hull),
    () => {
      if (hull.removed) return;
      hull.removed = true;
      removePassengers?.();
      releaseModel(hull);
    },
  ]);
}
