// The rigid-body engine, which weighs several megabytes: it is loaded when the first world asks for it.
import type * as engine from '@dimforge/rapier3d-compat';

export type Engine = typeof engine;
export type {
  Collider,
  ColliderDesc,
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

/** Loads the engine once. Whoever asks later shares that one try, its failure included. */
export function loadEngine(): Promise<Engine> {
  loading ??= start();
  return loading;
}

async function start(): Promise<Engine> {
  const loaded = await import('@dimforge/rapier3d-compat');
  await loaded.init();
  return loaded;
}
