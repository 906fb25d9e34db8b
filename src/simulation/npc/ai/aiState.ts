import type { V, Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { NpcProfile } from '../../roles/profile.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';
import type { RouteOptions } from '../actions/actionController.ts';
import type { Navigator } from '../navigator/navigator.ts';
import type { NpcWorld } from './npcWorld.ts';
import type { Sighting, Squad } from './squad.ts';

export type FightMode = 'approach' | 'attack' | 'reposition' | 'drive';

/** Where a target was lost, and the seconds spent searching for it. */
export interface LastSeen extends Vector3Like {
  t: number;
}

/** One leg of a tactical advance, valid until a world time. */
export interface AdvancePlan {
  readonly goal: V;
  readonly point: V;
  readonly until: number;
}

/** The state of an AI controller, and the operations that its modules call through it, since subclasses override some. */
export interface AiState {
  readonly c: Character;
  readonly world: NpcWorld;
  readonly profile?: NpcProfile | undefined;
  readonly navi: Navigator;
  /** The length of the current step, in seconds. */
  readonly dt: number;

  squad: Squad;
  /** Its place in the squad, relative to the squad's goal. */
  readonly offset: { readonly x: number; readonly z: number };
  target: Character | undefined;
  memory: Sighting | undefined;
  lastSeen: LastSeen | undefined;
  /** Seconds spent looking around at `lastSeen`. */
  searchT: number;

  readonly mode: FightMode;
  /** Seconds since the fight mode was set, and how long it should last. */
  timer: number;
  readonly modeFor: number;
  burstLeft: number;
  /** Seconds until the next attack of the burst. */
  nextShot: number;
  /** The world time until which the target counts as out of reach of melee weapons. */
  outOfReachUntil: number;
  /** The world time until which it takes a route to a target, even if the straight way is clear. */
  detourUntil: number;
  /** The side to strafe to, or to park a boat on: 1 or −1. */
  side: number;
  /** The phase of a boat's slow weave. */
  wander: number;

  stroll: V | undefined;
  /** Whether it strolls around its home, and not between the map's points of interest. */
  staysNearby: boolean;
  /** The middle of such strolls, and of all where the map has no points of interest. */
  home: V | undefined;
  /** Seconds of rest left before the next stroll. */
  pause: number;
  /** Whether this step's movement came from a route, and its world-space direction. */
  followingPath: boolean;
  readonly pathDirection: V;
  /** The side on which strafing last met a wall or lost the target, and the world time until which it is avoided. */
  readonly blockedStrafe: { side: number; until: number };
  /** The direction in which it last stepped out of somebody's way, and the world time until which it keeps to it. */
  readonly stepAside: { readonly direction: V; until: number };
  advancePlan: AdvancePlan | undefined;
  /** Seconds until the next scan for a vehicle to ride in, and the one chosen. */
  rideT: number;
  rideWith: Vehicle | undefined;
  /** The vehicle in which it last rode along with a player. */
  ride: { readonly vehicle: Vehicle; readonly player: CharacterState } | undefined;
  /** Where a seated driver or pilot takes the vehicle. */
  vehicleGoal: Vector3Like | undefined;

  setMode(mode: FightMode, duration?: number): void;
  /** Whether there is a line of sight from eye to eye. */
  sees(target: Character): boolean;
  targetAllowed(target: Character | undefined): boolean;
  moveToward(x: number, z: number, options?: RouteOptions): boolean;
  attack(dt: number, target: Character, point: V, distance: number): boolean;
  useItemOn(target: Character, point: V): boolean;
  manageWeapons(distance?: number): void;
  fetchWeapon(radius?: number): boolean;
  rideAlong(dt: number): boolean;
  idleAround(dt: number): void;
}
