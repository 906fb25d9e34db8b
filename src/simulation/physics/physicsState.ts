import type { PropDefinition } from '#content/stock/props.ts';
import type { V } from '#core/vector.ts';
import type { Collider, Engine, EngineWorld, EventQueue, ImpulseJoint, RigidBody } from './engine.ts';
import type { DoorLeaf, Person, PhysicsWorld, Pile, PropMesh } from './physicsWorld.ts';

/** What shots and pushes find on a body: its user data. Props, world objects and the dead have one. */
export interface BodyRecord {
  readonly body: RigidBody;
  /** What a hit shows and sounds like; "wood" when missing. */
  readonly def?: { readonly effect?: string };
  /** Takes a bullet, or a blow with a weapon. */
  hit(point: V, dir: V, damage: number, context?: unknown): void;
}

/** One loose prop. */
export interface PropRecord extends BodyRecord {
  readonly type: string;
  readonly def: PropDefinition & { readonly effect?: string };
  /** Its slot in the mesh of its kind. */
  index: number;
  readonly physics: PhysicsState;
  removed: boolean;
}

/** Made between two bodies by the construction tools. */
export type ConstructionJoint = ImpulseJoint & { constructionBodies?: readonly RigidBody[] };

/** The bodies of vehicles and boats. */
export interface VehicleBodies {
  readonly entries: ReadonlyMap<object, { readonly body: RigidBody }>;
  /** Takes the wishes of whoever drives, for the steps to come. */
  drive(entity: object): unknown;
  /** Before and after a step of the engine. */
  step(dt: number): void;
  afterStep(dt: number): void;
  /** Puts vehicles and boats where their bodies are. */
  sync(): void;
  clear(): void;
}

/** The engine's world, and whatever lives in it. */
export interface PhysicsState {
  readonly R: Engine;
  readonly world: PhysicsWorld;
  readonly rw: EngineWorld;
  /** What the last step of the engine reported; the next one empties it. */
  readonly contactEvents: EventQueue;
  /** In the order in which they were made. */
  readonly props: PropRecord[];
  readonly piles: Map<Pile, RigidBody>;
  /** By the record of the thrown thing. */
  readonly grenades: Map<object, RigidBody>;
  readonly movers: Map<Person, RigidBody>;
  readonly doorBodies: Map<DoorLeaf, RigidBody>;
  readonly constructionJoints: Set<ConstructionJoint>;
  /** Missing until there are vehicles. */
  readonly dynamicVehicles?: VehicleBodies;
  /** One for each kind of prop that was ever made. */
  readonly meshes: Map<string, PropMesh>;
  /** The map's solids and decks, by the square that their middles lie in. */
  readonly chunks: Map<string, Collider>;
}
