// What physics needs from its world.
import type { PropDefinition } from '#content/stock/props.ts';
import type { V, Vector3Like, Vector3Tuple } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { Actor, HasCharacters, HasMap, HasMode, HasRandom, HasReplication, HasScene } from '../world.ts';
import type { Engine, EngineWorld, RigidBody } from './engine.ts';

/** A character that collides with props while on foot. */
export interface CharacterState extends Actor {
  /** On the deck or in a seat of a boat. */
  readonly aboard?: boolean;
  /** "swim" while swimming. */
  readonly state?: string;
}

export interface PhysicsHooks {
  /** Runs before every engine step; `dt` is the step length in seconds. */
  physicsStep(dt: number): void;
}

/** The instanced mesh of a prop type, or just its count in a headless world. */
export interface PropMesh {
  /** The number of instances rendered. */
  count: number;
  readonly instanceMatrix?: { readonly array: ArrayLike<number> };
}

interface PropVisuals {
  /** Creates an empty mesh with capacity for `limit` props. */
  propMesh(type: string, def: PropDefinition, limit: number): PropMesh;
}

/** A door leaf in its current pose. */
export interface DoorLeaf {
  /** Its centre. */
  readonly pos: V;
  /** Radians. */
  readonly yaw: number;
  /** Metres. */
  readonly def: { readonly size: Vector3Tuple };
  /** Whether this is a replica of a server's door. */
  readonly remote?: boolean;
}

/** A pile of dropped items. */
export interface Pile {
  /** Its position. */
  readonly local: V;
  /** The pile's node, and the item model within it. */
  readonly group: Object3D;
  readonly model: Object3D;
  /** Set while it is simulated. */
  body?: RigidBody;
}

/** A contact force on a world object. */
export interface Contact {
  /** Newtons. */
  readonly force: number;
  /** Newton seconds. */
  readonly impulse: V;
}

/** The bodies of vehicles and boats. */
export interface VehicleBodies {
  readonly entries: ReadonlyMap<object, { readonly body: RigidBody }>;
  /** Applies the driver's input to the following steps. */
  drive(entity: object): unknown;
  /** Called before and after each engine step. */
  step(dt: number): void;
  afterStep(dt: number): void;
  /** Gives a vehicle that was stopped by an object of this mass its motion back if `strike` makes the object give way. */
  breakThrough(body: RigidBody, mass: number, strike: () => boolean): void;
  /** Copies body transforms to the vehicles and boats, extrapolated by `ahead` seconds. */
  sync(ahead: number): void;
  remove(entity: object): void;
  clear(): void;
}

interface FloatingHull {
  readonly pos: V;
  readonly afloat: boolean;
  /** The radius in metres of a sphere around `pos` that contains the hull. */
  readonly hullRadius: number;
  toLocal(point: V, out: V): V;
  inHull(local: V): boolean;
  /** The nearest point of the walkable deck, in boat space. */
  clampToDeck(local: V, out: V): V;
}

/** A world object whose body may be awake. */
interface LooseObject {
  readonly body?: RigidBody;
  readonly definition: {
    readonly asset?: string;
    readonly size: Vector3Tuple;
    readonly physics: { readonly mass: number };
  };
}

export interface PhysicsWorld
  extends HasMap,
    HasCharacters<CharacterState>,
    HasMode<PhysicsHooks>,
    HasRandom,
    HasReplication,
    HasScene<PropVisuals> {
  /** The water surface height; −Infinity where there is no water. */
  waveHeight(x: number, z: number): number;
  readonly boats: readonly FloatingHull[];
  readonly nav: {
    /** The nearest open ground within `maxR` metres, near the height `y`. */
    nearestOpen(x: number, z: number, maxR: number, y: number): Vector3Like | undefined;
  };
  createVehicleBodies(physics: { readonly R: Engine; readonly rw: EngineWorld }): VehicleBodies;
  readonly doors: { readonly list: readonly DoorLeaf[] };
  readonly objects: {
    readonly moving: Iterable<LooseObject>;
    impact(handle: object, contact: Contact): void;
  };
  readonly pickups: { take(pile: Pile): void };
  readonly corpses: { blast(pos: V, radius: number, strength: number): void };
}
