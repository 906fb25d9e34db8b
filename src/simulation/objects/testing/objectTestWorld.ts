// A flat test world for objects, with real doors and physics.
import type { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import { DoorSystem } from '../../doors/doorSystem.ts';
import type { DoorEvents, DoorHooks, DoorWorld } from '../../doors/doorWorld.ts';
import type { Kit } from '../../map/kit.ts';
import { Physics } from '../../physics/physics.ts';
import type { PhysicsHooks, PhysicsWorld } from '../../physics/physicsWorld.ts';
import { noVehicles } from '../../physics/testing/noVehicles.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { TestPerson, TestWorld } from '../../testing/testWorld.ts';
import type { ModeScripts } from '../../world.ts';
import { ObjectSystem } from '../objectSystem.ts';
import type { ObjectEvents } from '../state/objectChange.ts';
import type { ObjectExplosion, ObjectHooks, ObjectWorld } from '../state/objectWorld.ts';

const STEP = 1 / 60;

export class ObjectTestWorld
  extends TestWorld<ObjectEvents & DoorEvents>
  implements ObjectWorld, DoorWorld, PhysicsWorld
{
  corpses: PhysicsWorld['corpses'] = { blast() {} };
  readonly boats = [];
  override readonly presentation: (ObjectWorld & DoorWorld)['presentation'] = { node: () => new Object3D() };
  mode: Partial<ObjectHooks & DoorHooks & PhysicsHooks & ModeScripts> = {};
  readonly objectModels = { has: (id: string) => id === 'pkg.model' };
  readonly nav = { nearestOpen: () => undefined };
  readonly doors = new DoorSystem(this);
  readonly objects = new ObjectSystem(this);
  readonly pickups = { take() {} };
  readonly createVehicleBodies = noVehicles;
  physics?: Physics;
  /** Every change, as object id, event name and value. */
  readonly changes: string[] = [];

  static async create(build: (kit: Kit) => void = () => {}): Promise<ObjectTestWorld> {
    const world = new ObjectTestWorld(build);
    world.physics = await Physics.create(world);
    return world;
  }

  constructor(build: (kit: Kit) => void = () => {}) {
    super(kitMap(build));
    this.events.on('objectChanged', ({ object, event, value }) =>
      this.changes.push(
        [object.id, event, ...(value === undefined ? [] : [JSON.stringify(value)])].join(' '),
      ),
    );
  }

  /** Adds a character. */
  character(x: number, z: number, y = 0): TestPerson {
    const character = new TestPerson(x, z, y);
    this.characters = [...this.characters, character];
    return character;
  }

  /** Returns and clears the recorded changes. */
  takeChanges(): string[] {
    return this.changes.splice(0);
  }

  waveHeight(): number {
    return -Infinity;
  }

  explode(position: V, { damage, radius, push = damage, owner, skipObject }: ObjectExplosion): void {
    this.objects.blast(position, { damage, radius, push, instigator: owner, skipObject });
  }

  run(seconds: number): void {
    for (let t = 0; t < seconds - 1e-9; t += STEP) {
      this.time += STEP;
      this.doors.update(STEP);
      this.objects.update();
      this.physics?.update(STEP);
      this.objects.followBodies();
    }
  }
}
