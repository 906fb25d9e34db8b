// How the physics sees the world that it is in. Whatever is optional here is not part of every world.
import type { PropDefinition } from '#content/stock/props.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { Actor, HasMap, HasMode, HasPeople, HasReplication, HasScene } from '../world.ts';
import type { RigidBody } from './engine.ts';

/** Somebody whose body props bump into while they are on foot. */
export interface Person extends Actor {
  /** On the deck or in a seat of a boat. */
  readonly aboard?: boolean;
  /** "swim" while they swim. */
  readonly state?: string;
}

export interface PhysicsHooks {
  /** Runs before every step of the engine; `dt` is its length in seconds. */
  physicsStep(dt: number): void;
}

/** All props of a kind, drawn at once: an instanced mesh, or the bare count where nothing is drawn. */
export interface PropMesh {
  /** So many are drawn, from the first slot on. */
  count: number;
  readonly instanceMatrix?: { readonly array: ArrayLike<number>; needsUpdate: boolean };
}

export interface PropVisuals {
  /** Room for `limit` props of a kind, none of them drawn yet. */
  propMesh(type: string, def: PropDefinition, limit: number): PropMesh;
}

/** The leaf of a door, wherever it stands now. */
export interface DoorLeaf {
  /** Its middle. */
  readonly pos: V;
  /** Radians. */
  readonly yaw: number;
  /** Metres. */
  readonly def: { readonly size: readonly [number, number, number] };
  /** Mirrors a server's door. */
  readonly remote?: boolean;
}

/** Dropped items that lie together. */
export interface Pile {
  /** Where they lie. */
  readonly local: V;
  /** What is drawn, and the items in it. */
  readonly group: Object3D;
  readonly model: Object3D;
  /** Set while a body carries them. */
  body?: RigidBody;
}

/** A force that the engine measured on a world object. */
export interface Contact {
  /** Newtons. */
  readonly force: number;
  /** Newton seconds. */
  readonly impulse: V;
}

export interface PhysicsWorld
  extends HasMap,
    HasPeople<Person>,
    HasMode<PhysicsHooks>,
    HasReplication,
    HasScene<PropVisuals> {
  /** The surface of the water over a ground point; −Infinity where there is none. */
  waveHeight(x: number, z: number): number;
  readonly nav: {
    /** The nearest open ground within `maxR` metres, at about the height y. */
    nearestOpen(
      x: number,
      z: number,
      maxR: number,
      y: number,
    ): { readonly x: number; readonly y: number; readonly z: number } | undefined;
  };
  readonly doors?: { readonly list: readonly DoorLeaf[] };
  readonly objects?: { impact(handle: object, contact: Contact): void };
  readonly pickups?: { take(pile: Pile): void };
  readonly corpses?: { blast(pos: V, radius: number, strength: number): void };
}
