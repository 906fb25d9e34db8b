// How the systems of a world see the world that they live in. Only the `World` itself, a floor above, knows all
// of it. A system names the sides it uses and adds what is its own: its events, its hooks of the running mode,
// what it asks of the physics and of whatever draws.
//
//     export interface DoorWorld extends HasMap, HasPeople, HasEvents<DoorEvents>, HasMode<DoorHooks> {
//       readonly physics?: DoorBodies;
//     }
//
// Tests then hand in just these sides. This file knows no system, so every system may use it; a system that
// needs another one names it in a side of its own.
import type { Events } from '#core/events.ts';
import type { Guard } from '#core/guard.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { BuiltMap } from './map/builtMap.ts';

export interface HasMap {
  readonly map: BuiltMap;
}

export interface HasWays {
  /**
   * Whoever puts, moves or takes away something fixed says where, so that routes lead around it or through the
   * place where it stood. Doors don't: routes know them.
   */
  groundChanged(minX: number, minZ: number, maxX: number, maxZ: number): void;
}

export interface HasTime {
  /** Simulated seconds; they stand still while the world is paused. */
  readonly time: number;
}

/** What the rest of the world sees of a character. */
export interface Actor {
  /** The feet. */
  readonly pos: V;
  readonly alive: boolean;
  /** Has left the world. */
  readonly removed?: boolean;
  readonly inVehicle?: unknown;
  /** Metres. */
  readonly radius?: number;
  /** Metres, as it stands, crouches or lies now. */
  readonly bodyHeight?: number;
  /** What its body can do; a body without hands handles no items. */
  readonly capabilities?: { readonly items?: boolean };
  /** Writes where its eyes are into `out`, and answers it. */
  eyeWorld(out: V): V;
  /** Writes the unit direction of its look into `out`, and answers it. */
  lookDir(out: V): V;
}

export interface HasPeople<Person extends Actor = Actor> {
  /** Everybody, alive or dead. The list is replaced, or grows at its end, but nobody is taken out of it. */
  readonly characters: readonly Person[];
  /** Whether the character is in the list, at once. */
  hasCharacter(character: Actor | undefined): boolean;
}

/** What the rest of the world sees of a vehicle on the ground. */
export interface VehicleHull {
  readonly pos: V;
  readonly alive: boolean;
  readonly def: { readonly radius: number };
}

export interface HasVehicles<Vehicle extends VehicleHull = VehicleHull> {
  readonly vehicles: readonly Vehicle[];
}

/** The first fixed thing that a ray meets. */
export interface StaticHit {
  /** Metres from the origin. */
  readonly t: number;
  readonly effect: string;
  /** The id of the door whose leaf was hit. */
  readonly door?: string;
  /** The handle of the world object that was hit. */
  readonly object?: object;
}

export interface HasRays {
  /** Along a unit direction, against all that stands fixed: map, door leaves and fixed world objects. */
  rayStatic(origin: V, direction: V, range: number): StaticHit | undefined;
}

/** `Names` holds the events that the system emits and hears. A world's own bus carries those of all systems. */
export interface HasEvents<Names extends object> {
  readonly events: Events<Names>;
}

export interface HasGuard {
  /** Hooks of modes, callbacks of packages and what listeners of events do run behind it. */
  readonly guard: Guard;
}

/** The hooks of the running mode that a system calls, behind the world's guard. A mode may lack each of them. */
export interface HasMode<Hooks extends object> extends HasGuard {
  readonly mode?: Partial<Hooks>;
}

/** The scripts of the running mode, which take with them what they made when they end. */
export interface ModeScripts {
  readonly _runtime: {
    /** Something that they may have made is gone already. */
    forget(thing: object): void;
  };
}

/** Scripts that also own what others make for them or for their people. */
export interface ModeOwnership extends ModeScripts {
  readonly _runtime: ModeScripts['_runtime'] & {
    /**
     * Whoever of the sources comes first among what the scripts own: the thing belongs to them from now on, and
     * ends with them by `remove`. Scripts that own too much already leave it to itself.
     */
    inherit(source: object | readonly object[], thing: object, remove: () => void): void;
  };
}

/** A world that mirrors a server's changes nothing by itself. */
export interface MayBeRemote {
  /** The session that mirrors the server. */
  readonly remote?: object;
}

/** What players on other machines are told about. */
export interface HasReplication {
  readonly replication: {
    /** Starts replicating an entity under a declared state type; answers its network id. */
    track(type: string, entity: object): number;
    untrack(entity: object): void;
    id(entity: object): number | undefined;
  };
}

/** Where a system hangs what it shows. `Drawing` holds the visuals it asks for, which a headless world lacks. */
export interface HasScene<Drawing extends object = object> {
  readonly scene: Object3D;
  readonly presentation: Partial<Drawing> & {
    /** An empty node. */
    node(): Object3D;
  };
}
