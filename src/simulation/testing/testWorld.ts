// A minimal implementation of the interfaces in `world.ts`, for tests of single systems.
import { passageHit } from '#content/definitions/objects/doorGeometry.ts';
import { Events } from '#core/events.ts';
import { Guard } from '#core/guard.ts';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type { Actor, StaticHit, VehicleHull } from '../world.ts';

/** An upright actor with a horizontal view direction. */
export class TestPerson implements Actor {
  readonly pos: V;
  /** Radians; 0 looks along −Z. */
  yaw = 0;
  alive = true;
  removed = false;
  radius = 0.45;
  bodyHeight = 1.95;
  capabilities = { items: true };

  constructor(x: number, z: number, y = 0) {
    this.pos = new V(x, y, z);
  }

  eyeWorld(out: V): V {
    return out.copy(this.pos).setY(this.pos.y + 1.7);
  }

  lookDir(out: V): V {
    return out.set(-Math.sin(this.yaw), 0, -Math.cos(this.yaw));
  }

  lookAt({ x, z }: { x: number; z: number }): this {
    this.yaw = Math.atan2(this.pos.x - x, this.pos.z - z);
    return this;
  }
}

/** Collects the errors caught by its guard in `problems`. `Names` are the events of the systems under test. */
export class TestWorld<Names extends object = Record<string, unknown>> {
  readonly map: BuiltMap;
  readonly events = new Events<Names>();
  readonly problems: string[] = [];
  readonly guard = new Guard((message) => this.problems.push(message));
  readonly random = mulberry32(1);
  readonly scene = new Object3D();
  readonly presentation = { node: () => new Object3D() };
  readonly replicated = new Map<object, number>();
  readonly replication = {
    track: (_type: string, entity: object): number => {
      this.replicated.set(entity, this.replicated.size + 1);
      return this.replicated.size;
    },
    untrack: (entity: object) => void this.replicated.delete(entity),
    id: (entity: object) => this.replicated.get(entity),
  };
  readonly changedGround: number[][] = [];
  time = 0;
  characters: TestPerson[] = [];
  vehicles: VehicleHull[] = [];
  remote: object | undefined;

  constructor(map: BuiltMap) {
    this.map = map;
  }

  hasCharacter(character: Actor | undefined): boolean {
    return this.characters.includes(character as TestPerson);
  }

  groundChanged(...bounds: [minX: number, minZ: number, maxX: number, maxZ: number]): void {
    this.changedGround.push(bounds);
  }

  /** Tests only the boxes of the solid index. */
  rayStatic(origin: V, direction: V, range: number): StaticHit | undefined {
    const end = direction.clone().multiplyScalar(range).add(origin);
    let nearest: StaticHit | undefined;
    for (const solid of new Set([...this.map.solidIndex.cells.values()].flat())) {
      const part = passageHit(solid.rect, solid.minY, solid.maxY, origin, end, 0, 0);
      if (part === undefined || part * range >= (nearest?.t ?? Infinity)) continue;
      const { effect, dynamicDoor, dynamicObject } = solid;
      nearest = { t: part * range, effect, door: dynamicDoor?.id, object: dynamicObject?.handle };
    }
    return nearest;
  }
}
