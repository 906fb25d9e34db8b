import type { EngineWorld, RaycastVehicle } from './engine.ts';

/** The engine's own controller, which a `RaycastVehicle` wraps. */
interface RawVehicle {
  update_vehicle(
    dt: number,
    broadPhase: unknown,
    narrowPhase: unknown,
    bodies: unknown,
    colliders: unknown,
    filterFlags: number,
    filterGroups: number,
  ): void;
}

/**
 * Like `vehicle.updateVehicle`, which always passes a filter callback as well: the engine would call it for every
 * collider that a wheel's ray may hit.
 */
export function updateWheels(
  { broadPhase, narrowPhase, bodies, colliders }: EngineWorld,
  vehicle: RaycastVehicle,
  dt: number,
  filterFlags: number,
  filterGroups: number,
): void {
  const { raw } = vehicle as unknown as { readonly raw: RawVehicle };
  raw.update_vehicle(
    dt,
    broadPhase.raw,
    narrowPhase.raw,
    bodies.raw,
    colliders.raw,
    filterFlags,
    filterGroups,
  );
}
