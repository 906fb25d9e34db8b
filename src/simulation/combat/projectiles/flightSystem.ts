import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { FlightWorld } from './flightWorld.ts';

export interface FlightRecord {
  /** Its node, which holds its position and orientation. */
  readonly mesh: Object3D;
  /** m/s. */
  readonly vel: V;
  /** Seconds in flight. */
  life: number;
  removed: boolean;
}

/** A list of things in flight, with their scene nodes, replication and script ownership. */
export abstract class FlightSystem<Flying extends FlightRecord, World extends FlightWorld> {
  /** Oldest first. Copy-on-write, because impacts run hooks that may add or remove records. */
  list: readonly Flying[] = [];
  protected readonly world: World;

  constructor(world: World) {
    this.world = world;
  }

  /** Advances one record. Returns whether it is finished. */
  protected abstract step(record: Flying, dt: number): boolean;

  /** Steps the records, newest first. One that fails is removed, so that it can't hit twice. */
  update(dt: number): void {
    const { list } = this;
    for (let index = list.length - 1; index >= 0; index--) {
      const record = list[index] as Flying;
      if (record.removed) continue;
      try {
        record.life += dt;
        if (!this.step(record, dt)) continue;
      } catch (failure) {
        this.world.guard.report('A projectile', failure);
      }
      this.remove(record);
    }
  }

  remove(record: Flying): void {
    if (!this.list.includes(record)) return;
    record.removed = true;
    this.list = this.list.filter((other) => other !== record);
    this.world.mode?._runtime?.forget(record);
    record.mesh.removeFromParent();
  }

  clear(): void {
    for (const record of this.list) this.remove(record);
  }

  /** Starts a flight at `origin`. It joins the script resource group of the first of `sources` that has one. */
  protected add(
    stateType: string,
    record: Flying,
    origin: V,
    sources: readonly (object | undefined)[],
  ): Flying {
    const { scene, replication, mode } = this.world;
    replication.track(stateType, record);
    record.mesh.position.copy(origin);
    scene.add(record.mesh);
    this.list = [...this.list, record];
    mode?._runtime?.inherit(sources, record, () => this.remove(record));
    return record;
  }
}
