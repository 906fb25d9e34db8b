import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { PropDefinition } from '#content/stock/props.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { V } from '#core/vector.ts';
import type { Matrix4 } from '#scene/three.ts';
import type { Collider, Engine, EngineWorld, EventQueue, ImpulseJoint, RigidBody } from './engine.ts';
import type {
  CharacterState,
  DoorLeaf,
  PhysicsWorld,
  Pile,
  PropMesh,
  VehicleBodies,
} from './physicsWorld.ts';
import type { Rope } from './rope.ts';

/** Something that takes hits: a prop, world object or corpse. */
export interface HitTarget {
  /** The particles of an impact; defaults to "wood". */
  readonly def?: { readonly effect?: ParticleKind };
  /** Applies a bullet or melee hit. */
  hit(point: V, dir: V, damage: number, context?: unknown): void;
}

/** The user data of a hittable body. */
export interface BodyRecord extends HitTarget {
  readonly body: RigidBody;
}

/** The result of a raycast against hit targets. */
export interface TargetHit<Target extends HitTarget = HitTarget> {
  /** Metres from the origin. */
  readonly t: number;
  readonly prop: Target;
  readonly point: V;
}

/** A dynamic prop. */
export interface PropRecord extends BodyRecord {
  readonly type: string;
  readonly def: PropDefinition;
  /** Its instance index in the mesh of its type. */
  index: number;
  /** Where it is drawn. */
  readonly matrix: Matrix4;
  readonly physics: PhysicsState;
  removed: boolean;
  /** The id of the participant who spawned it. */
  sandboxOwner?: number;
  /** Takes a frozen prop out of the map's indexes. */
  unindex?: CleanUp | undefined;
}

/** A joint between two bodies, created by the construction tools. */
export type ConstructionJoint = ImpulseJoint & {
  constructionBodies?: readonly RigidBody[];
  /** Set on ropes. */
  rope?: Rope;
};

/** The engine world and its contents. */
export interface PhysicsState {
  readonly R: Engine;
  readonly world: PhysicsWorld;
  readonly rw: EngineWorld;
  /** The seconds that it has yet to simulate: less than a fixed step. */
  readonly acc: number;
  /** The events of the last engine step; cleared by the next. */
  readonly contactEvents: EventQueue;
  /** In creation order. */
  readonly props: PropRecord[];
  readonly piles: Map<Pile, RigidBody>;
  /** Keyed by projectile record. */
  readonly grenades: Map<object, RigidBody>;
  readonly movers: Map<CharacterState, RigidBody>;
  readonly doorBodies: Map<DoorLeaf, RigidBody>;
  readonly constructionJoints: Set<ConstructionJoint>;
  /** The ropes and hinges of objects and construction tools. Removed ones stay until the next step. */
  readonly swinging: Set<ImpulseJoint>;
  readonly dynamicVehicles: VehicleBodies;
  /** One mesh per prop type, created on first use. */
  readonly meshes: Map<string, PropMesh>;
  /** The colliders of the map's solids and platforms, by chunk. */
  readonly chunks: Map<string, Collider>;
}
