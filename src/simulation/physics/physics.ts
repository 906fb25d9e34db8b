import { PHYSICS } from '#content/stock/physics.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import { runAll } from '#core/disposal.ts';
import type { V } from '#core/vector.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import type { MapDefinition } from '../map/mapDefinition.ts';
import { clearBodies, removeBody } from './bodyMap.ts';
import { floatBodies } from './buoyancy.ts';
import { syncMovers } from './characterCapsules.ts';
import { clearJoints, pruneJoints } from './constructionJoints.ts';
import { syncDoor } from './doorBodies.ts';
import { addGrenade, addPile, clearWayForPile } from './droppedBodies.ts';
import {
  type Collider,
  type ColliderDesc,
  type Engine,
  type EngineWorld,
  type EventQueue,
  type ImpulseJoint,
  loadEngine,
  type RigidBody,
} from './engine.ts';
import { reportContacts } from './objectContacts.ts';
import type { ConstructionJoint, PhysicsState, PropRecord } from './physicsState.ts';
import { advance, STEP, stepEngine } from './physicsStep.ts';
import type {
  CharacterState,
  DoorLeaf,
  PhysicsWorld,
  Pile,
  PropMesh,
  VehicleBodies,
} from './physicsWorld.ts';
import { halfHeight, propShape } from './propShape.ts';
import { addProp, clearProps, drawProp, propMesh, removeProp } from './props.ts';
import { blast, type PropHit, pushBody, rayProp } from './pushes.ts';
import { scatterProps } from './scatterProps.ts';
import { addStaticKit, type BlockSource } from './staticBlocks.ts';
import { buildStatic, buildTerrain } from './staticWorld.ts';

/** The rigid-body simulation of one world. It is absent if the engine fails to start, so callers must check for it. */
export class Physics implements PhysicsState {
  /** The Rapier module; `rw` is its world. Other systems add their own bodies, using the shared collision groups. */
  readonly R: Engine;
  readonly world: PhysicsWorld;
  readonly rw: EngineWorld;
  readonly contactEvents: EventQueue;
  acc = 0;
  readonly constructionJoints = new Set<ConstructionJoint>();
  readonly swinging = new Set<ImpulseJoint>();
  readonly props: PropRecord[] = [];
  readonly piles = new Map<Pile, RigidBody>();
  readonly grenades = new Map<object, RigidBody>();
  readonly movers = new Map<CharacterState, RigidBody>();
  readonly doorBodies = new Map<DoorLeaf, RigidBody>();
  readonly dynamicVehicles: VehicleBodies;
  readonly meshes = new Map<string, PropMesh>();
  readonly chunks = new Map<string, Collider>();
  /** True from the end of construction until disposal. */
  ready = false;
  #terrain: Collider | undefined;

  /** Returns undefined if the engine or the map's colliders fail. */
  static async create(world: PhysicsWorld): Promise<Physics | undefined> {
    try {
      return new Physics(await loadEngine(), world);
    } catch (failure) {
      console.warn('Physics is off:', failure);
      return undefined;
    }
  }

  constructor(engine: Engine, world: PhysicsWorld) {
    this.R = engine;
    this.world = world;
    this.rw = new engine.World({ x: 0, y: -PHYSICS.bodyGravity, z: 0 });
    this.rw.timestep = STEP;
    this.contactEvents = new engine.EventQueue(true);
    this.dynamicVehicles = world.createVehicleBodies(this);
    try {
      this.buildStatic(world.map);
      for (const door of world.doors.list) if (!door.remote) this.syncDoor(door);
      // Raycasts only see colliders that have been through a step.
      stepEngine(this.rw, this.contactEvents);
    } catch (failure) {
      this.#free();
      throw failure;
    }
    this.ready = true;
  }

  buildStatic(map: BuiltMap): void {
    buildStatic(this, map);
    this.#terrain = buildTerrain(this, map);
  }

  /** Replaces the terrain's collider, after the map's heights have changed. */
  rebuildTerrain(): void {
    if (this.#terrain) this.rw.removeCollider(this.#terrain, true);
    this.#terrain = buildTerrain(this, this.world.map);
  }

  /** Creates colliders for a kit placed at runtime. The caller removes them. */
  addStaticKit(kit: BlockSource): Collider[] {
    return addStaticKit(this, kit);
  }

  /** Advances the simulation by `dt` seconds. */
  update(dt: number): void {
    advance(this, dt);
  }

  /** Passes control of a vehicle or boat to its rigid body. The result tells it to skip its own motion. */
  driveVehicle(entity: object, _dt: number): true {
    this.dynamicVehicles.drive(entity);
    return true;
  }

  shape(def: PropDefinition): ColliderDesc {
    return propShape(this.R, def);
  }

  halfHeight(def: PropDefinition): number {
    return halfHeight(def);
  }

  /** Scatters a map's props. */
  spawnProps(def: MapDefinition): void {
    scatterProps(this, def);
  }

  /** Adds a prop standing on the point. */
  addProp(type: string, pos: V, yaw = 0): PropRecord {
    return addProp(this, type, pos, yaw);
  }

  meshFor(type: string): PropMesh {
    return propMesh(this, type);
  }

  syncProp(prop: PropRecord): void {
    drawProp(this, prop);
  }

  removeProp(prop: PropRecord): void {
    removeProp(this, prop);
  }

  pruneConstructionJoints(): void {
    pruneJoints(this);
  }

  addPile(pile: Pile, vel: V): void {
    addPile(this, pile, vel);
  }

  /** The part of the way between two points, from 0 to 1, that a pile can move before something stops it. */
  clearWayForPile(from: V, to: V): number {
    return clearWayForPile(this, from, to);
  }

  removePile(pile: Pile): void {
    removeBody(this.rw, this.piles, pile);
    pile.body = undefined;
  }

  /** Creates a bouncing body for a thrown projectile. */
  addGrenade(rec: object, pos: V, vel: V, def: { readonly bounce?: number }): RigidBody {
    return addGrenade(this, rec, pos, vel, def);
  }

  removeGrenade(rec: object): void {
    removeBody(this.rw, this.grenades, rec);
  }

  syncMovers(): void {
    syncMovers(this);
  }

  syncDoor(door: DoorLeaf): void {
    syncDoor(this, door);
  }

  removeDoor(door: DoorLeaf): void {
    removeBody(this.rw, this.doorBodies, door);
  }

  impulse(body: RigidBody, dir: V, amount: number, at?: V): void {
    pushBody(body, dir, amount, at);
  }

  /** Raycast against props, world objects and corpses, or only some of them. `dir` must be normalized. */
  rayProp(origin: V, dir: V, maxT: number, groups?: number): PropHit | undefined {
    return rayProp(this, origin, dir, maxT, groups);
  }

  /** Applies an impulse to the first prop within reach. */
  push(origin: V, dir: V, reach: number, amount: number): void {
    const hit = this.rayProp(origin, dir, reach);
    if (hit) this.impulse(hit.prop.body, dir, amount, hit.point);
  }

  blast(pos: V, radius: number, strength: number): void {
    blast(this, pos, radius, strength);
  }

  objectContacts(): void {
    reportContacts(this, STEP);
  }

  water(): void {
    floatBodies(this, STEP);
  }

  /** Removes all bodies of the round. The static map stays. */
  clear(): void {
    runAll(
      [
        () => clearBodies(this.rw, this.doorBodies),
        () => this.dynamicVehicles.clear(),
        () => clearJoints(this),
        () => clearProps(this),
        () => {
          for (const pile of this.piles.keys()) pile.body = undefined;
          clearBodies(this.rw, this.piles);
        },
        () => clearBodies(this.rw, this.grenades),
        () => clearBodies(this.rw, this.movers),
      ],
      'Physics',
    );
  }

  /** Frees the engine's memory. All bodies are invalid afterwards. */
  dispose(): void {
    if (!this.ready) return;
    this.ready = false;
    runAll([() => this.clear(), () => this.#free()], 'Physics');
  }

  #free(): void {
    this.chunks.clear();
    this.contactEvents.free();
    this.rw.free();
  }
}
