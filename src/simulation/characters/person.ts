// A character, as the functions that work on it and the other systems see it. `Character` is the class behind it;
// whoever names `Person` instead can be used by it.
import type { BodyCapabilities, BodyDefinition, NaturalWeapon } from '#content/definitions/bodyDefinition.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import type { CharacterInput } from './characterInput.ts';
import type { CharacterModel, CharacterWorld } from './characterWorld.ts';
import type { BoatCraft, BoatSeat, VehicleCraft } from './craft.ts';

/**
 * - `ground`: on land or a pier, or wading
 * - `deck`, `seat`: aboard a boat
 * - `air`: jumps or falls
 * - `swim`, `drown`: in deep water; who drowns sinks and dies
 * - `vehicle`: in a seat of a vehicle, which does the moving
 */
export type MovementState = 'ground' | 'deck' | 'seat' | 'air' | 'swim' | 'drown' | 'dead' | 'vehicle';

export type Stance = 'stand' | 'crouch' | 'prone';

/** The item in hand. */
export interface HeldItem {
  readonly id: string;
  readonly def: ItemDefinition | NaturalWeapon;
  /** Rounds loaded. */
  ammo: number;
  /** Infinity for what never runs out. */
  count: number;
}

/** The role that a character was fitted out as. */
export interface RoleTraits {
  /** Of the walking speed. */
  readonly speed?: number;
  /** Of a weapon's spread, standing still. */
  readonly stillSpread?: number;
  readonly noSprint?: boolean;
}

export interface Person extends Actor {
  readonly world: CharacterWorld;
  /** Counts up through the whole process. */
  readonly id: number;
  name: string;
  /** Who has the same team is a friend. */
  team: string;
  /** 0xRRGGBB. */
  readonly shirt: number;
  /** 0xRRGGBB: of clothes in the colour of the team. */
  teamColor: number;
  /** The body of a participant. */
  isPlayer: boolean;
  /** Who controls this body. */
  participant?: object | undefined;
  /** What controls a character of the game. */
  brain?: object | undefined;
  /** Mirrors a server's character. */
  remote?: boolean;
  roleDef?: RoleTraits | undefined;
  /** Points of flat armour, of older content. */
  armor: number;

  bodyId: string;
  body: BodyDefinition;
  readonly capabilities: BodyCapabilities;
  health: number;
  readonly maxHealth: number;
  /** 0 to 100. */
  stamina: number;
  sprinting: boolean;
  /** Ran dry, and can't sprint until some stamina is back. */
  exhausted: boolean;
  /** Seconds without effort. */
  staminaIdle: number;
  /** Seconds since the last hit. */
  sinceHurt: number;

  state: MovementState;
  /** Seconds in this state. */
  stateT: number;
  /** The feet in the world; of no meaning aboard a boat. */
  readonly pos: V;
  /** The feet in the space of the boat. */
  readonly local: V;
  /** m/s, in the air. */
  readonly vel: V;
  /** m/s, walking or swimming in this step. */
  readonly moveVel: V;
  /** Radians; 0 looks along −Z. Aboard a boat it counts from the boat's heading. */
  yaw: number;
  /** Radians, −1.45 to 1.45. */
  pitch: number;
  boat?: BoatCraft | undefined;
  seat?: BoatSeat | undefined;
  vehicle?: VehicleCraft | undefined;
  /** The seat in the vehicle; −1 after leaving one. */
  vseat?: number;
  /** Moved in this step. */
  moving: boolean;
  /** Where the legs are in their stride. */
  walkPhase: number;
  /** Counts how often it was put somewhere, so that cameras don't glide there. */
  viewPlacement: number;
  /** The foot of the hit box, and the height of its top: −Infinity while nothing can hit it. */
  readonly hitBase: V;
  hitTop: number;

  /** 0 standing to 1 crouched. */
  crouch: number;
  /** 0 up to 1 lying; beats `crouch`. */
  prone: number;
  /** Metres that the eyes are to the right, −0.45 to 0.45. */
  lean: number;

  /** Seconds until the item in hand can be used again. */
  cooldown: number;
  /** Seconds until the magazine is full; 0 while nobody reloads. */
  reloadT: number;
  /** 0 at the hip to 1 aimed. */
  aimT: number;
  /** From 1 at a throw or a shot down to 0. */
  throwAnim: number;
  fireAnim: number;

  /** Its `Inventory`: what it wears, holds and has in its pockets. */
  readonly inv: object;

  input: CharacterInput;
  /** In place of the mode's. */
  movementController?: string | undefined;
  inputProfile?: string | undefined;
  /** The memory of the movement controller. */
  controllerState: PlainRecord;

  diedOn?: 'ground' | 'boat' | 'water' | 'vehicle';
  removed: boolean;
  model: CharacterModel;
  /** The clothes changed since the last step. */
  lookDirty: boolean;

  readonly alive: boolean;
  readonly inVehicle: boolean;
  /** On the deck or in a seat of a boat. */
  readonly aboard: boolean;
  /** At the helm of a boat. */
  readonly driving: boolean;
  readonly aiming: boolean;
  readonly reloading: boolean;
  readonly radius: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** Of the walking speed, with all that speeds one up or slows one down. */
  readonly paceMultiplier: number;
  readonly stance: Stance;
  readonly crouching: boolean;
  /** Lies down or gets up. */
  readonly proneMoving: boolean;
  /** Metres that crouching or lying takes off the body. */
  readonly stanceDrop: number;
  /** Metres, in the present stance. */
  readonly bodyHeight: number;
  readonly eyeHeight: number;
  readonly item: HeldItem;

  setState(state: MovementState): void;
  /** Puts the feet on the ground there, ready to walk. */
  placeOnGround(point: { readonly x: number; readonly y: number; readonly z: number }): void;
  eyeWorld(out: V): V;
  lookDir(out: V): V;
  worldYaw(): number;
  faceToward(point: V): void;
  velocity(out: V): V;
  /** Whether the point is inside the living body. */
  hitTest(point: V): boolean;
}
