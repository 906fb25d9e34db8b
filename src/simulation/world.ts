// The narrow interfaces through which systems see their world. Only `World`, in the layer above, knows the whole. Each
// system extends the interfaces it uses and adds its own events, mode hooks, and physics and presentation needs. For
// example:
//
// `interface DoorWorld extends HasMap, HasEvents<DoorEvents>, HasMode<DoorHooks> { physics?: DoorBodies }`
//
// Tests then supply only those members. This file imports no system, so every system may import it; a system that needs
// another declares that in its own interface.
import type { ParticleKind } from '#content/stock/particleKind.ts';
import type { Events } from '#core/events.ts';
import type { Guard } from '#core/guard.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { BuiltMap } from './map/builtMap.ts';

export interface HasMap {
  readonly map: BuiltMap;
}

export interface HasNavigation {
  /**
   * Call after adding, moving or removing static geometry, to update navigation within the bounds. Doors don't need to:
   * navigation handles them itself.
   */
  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void;
}

export interface HasTime {
  /** Simulation time in seconds; stops while the world is paused. */
  readonly time: number;
}

export interface HasRandom {
  /** The simulation's only source of chance: a seeded number in [0, 1). */
  readonly random: () => number;
}

/** The minimal view of a character that other systems use. */
export interface Actor {
  /** The position of the feet. */
  readonly pos: V;
  readonly alive: boolean;
  /** Whether it has been removed from the world. */
  readonly removed: boolean;
  readonly inVehicle?: unknown;
  /** Metres. */
  readonly radius: number;
  /** Metres, in the current stance. */
  readonly bodyHeight: number;
  /** The body's capabilities. Without `items` it can't handle items. */
  readonly capabilities: { readonly items?: boolean };
  /** Writes the eye position to `out` and returns it. */
  eyeWorld(out: V): V;
  /** Writes the unit view direction to `out` and returns it. */
  lookDir(out: V): V;
}

export interface HasCharacters<CharacterState extends Actor = Actor> {
  /** All characters, alive or dead. Additions append; removals replace the array instead of mutating it. */
  readonly characters: readonly CharacterState[];
  /** Constant-time membership test. */
  hasCharacter(character: Actor | undefined): boolean;
}

/** The minimal view of a ground vehicle that other systems use. */
export interface VehicleHull {
  readonly pos: V;
  readonly alive: boolean;
  readonly def: { readonly radius: number };
  /** Its outline on the ground, grown by a margin in metres. */
  footprint(margin: number): OrientedRect | undefined;
}

export interface HasVehicles<Vehicle extends VehicleHull = VehicleHull> {
  readonly vehicles: readonly Vehicle[];
}

/** The nearest hit of a raycast against static geometry. */
export interface StaticHit {
  /** Metres from the origin. */
  readonly t: number;
  readonly effect: ParticleKind;
  /** The id of the door whose leaf was hit. */
  readonly door?: string;
  /** The handle of the world object that was hit. */
  readonly object?: object;
}

export interface HasRays {
  /** Raycast along a unit direction against the map, door leaves and fixed world objects. */
  rayStatic(origin: V, direction: V, range: number): StaticHit | undefined;
}

/** `Names` declares the events that the system emits and listens to. The world's bus carries those of all systems. */
export interface HasEvents<Names extends object> {
  readonly events: Events<Names>;
}

export interface HasGuard {
  /** Catches errors from mode hooks, package callbacks and event listeners. */
  readonly guard: Guard;
}

/** The running mode's hooks that a system calls through the guard. Each is optional. */
export interface HasMode<Hooks extends object> extends HasGuard {
  readonly mode?: Partial<Hooks>;
}

/** The running mode's script runtime, which removes the entities that a script created when it ends. */
export interface ModeScripts {
  readonly _runtime: {
    /** Stops tracking an entity that has already been removed. */
    forget(thing: object): void;
  };
}

/** A script runtime that can also own entities created on behalf of scripts or their characters. */
export interface ModeOwnership extends ModeScripts {
  readonly _runtime: ModeScripts['_runtime'] & {
    /**
     * Gives `thing` the owner of the first source that a script owns; `remove` is called when that script ends. A
     * script at its ownership limit leaves it unowned.
     */
    inherit(source: object | readonly (object | undefined)[], thing: object, remove: () => void): void;
  };
}

/** A world that replicates a server's makes no changes of its own. */
export interface HasRemote {
  /** The session that replicates the server. */
  readonly remote: object | undefined;
}

/** The registry of entities replicated to remote players. */
export interface HasReplication {
  readonly replication: {
    /** Starts replicating an entity under a declared state type. Returns its network id. */
    track(type: string, entity: object): number;
    untrack(entity: object): void;
    id(entity: object): number | undefined;
  };
}

/** The scene graph. `Drawing` declares the visuals that the system needs, which a headless world lacks. */
export interface HasScene<Drawing extends object = object> {
  readonly scene: Object3D;
  readonly presentation: Partial<Drawing> & {
    /** Creates an empty node. */
    node(): Object3D;
  };
}
