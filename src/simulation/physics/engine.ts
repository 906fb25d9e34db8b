// Lazy loading of the Rapier physics engine, which is several megabytes.
import type * as engine from '@dimforge/rapier3d-compat';

export type Engine = typeof engine;
export type {
  Collider,
  ColliderDesc,
  DynamicRayCastVehicleController as RaycastVehicle,
  EventQueue,
  ImpulseJoint,
  Ray,
  RigidBody,
  RigidBodyDesc,
  Rotation,
  TempContactForceEvent,
  World as EngineWorld,
} from '@dimforge/rapier3d-compat';

let loading: Promise<Engine> | undefined;

/** Loads the engine once. Later calls share the same promise, even if it was rejected. */
export function loadEngine(): Promise<Engine> {
  loading ??= start();
  return loading;
}

async function start(): Promise<Engine> {
  const loaded = await import('@dimforge/rapier3d-compat');
  await loaded.init();
  return loaded;
}
