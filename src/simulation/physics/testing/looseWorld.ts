// A minimal physics world for tests, benchmarks and screenshots.
import { waveHeight } from '#core/waves.ts';
import { Object3D } from '#scene/three.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import { NavGrid } from '../../navigation/navGrid.ts';
import { TestWorld } from '../../testing/testWorld.ts';
import { loadEngine } from '../engine.ts';
import { Physics } from '../physics.ts';
import type { PhysicsHooks, PhysicsWorld } from '../physicsWorld.ts';
import { noVehicles } from './noVehicles.ts';

export class LooseWorld extends TestWorld implements PhysicsWorld {
  corpses: PhysicsWorld['corpses'] = { blast() {} };
  readonly boats = [];
  mode: Partial<PhysicsHooks> = {};
  override readonly presentation: PhysicsWorld['presentation'] = { node: () => new Object3D() };
  doors: PhysicsWorld['doors'] = { list: [] };
  objects: PhysicsWorld['objects'] = { moving: [], impact() {} };
  pickups: PhysicsWorld['pickups'] = { take() {} };
  createVehicleBodies = noVehicles;
  #nav: NavGrid | undefined;

  get nav(): NavGrid {
    this.#nav ??= new NavGrid(this.map);
    return this.#nav;
  }

  waveHeight(x: number, z: number): number {
    const inland = this.map.waterHeightAt?.(x, z) ?? -Infinity;
    return Math.max(inland, this.map.ocean === false ? -Infinity : waveHeight(x, z));
  }
}

export async function loosePhysics(map: BuiltMap): Promise<{ world: LooseWorld; physics: Physics }> {
  const world = new LooseWorld(map);
  return { world, physics: new Physics(await loadEngine(), world) };
}

/** Advances physics by some seconds in simulation steps. */
export function pass(physics: Physics, seconds: number): void {
  for (let step = 0; step < seconds * 60; step++) physics.update(1 / 60);
}
