// A character, as the functions that work on it and the other systems see it. `Character` is the class behind it;
// whoever names `Person` instead can be used by it.
import type { BodyCapabilities, BodyDefinition, NaturalWeapon } from '#content/definitions/bodyDefinition.ts';
import type { QuickKey } from '#content/stock/inventory.ts';
import type { ItemDefinition, MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { V } from '#core/vector.ts';
import type { Inventory } from '../inventory/inventory.ts';
import type { ResolvedRole } from '../npc/role.ts';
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
  /** Rounds loaded, of guns. */
  ammo?: number;
  /** Infinity for what never runs out. */
  count: number;
}

/** A blow with a melee weapon, on its way. */
export interface Swing {
  readonly def: MeleeDefinition | NaturalWeapon;
  /** Seconds since it began. */
  t: number;
  /** Has landed. */
  hit: boolean;
}

/** What is left of somebody, to be searched. */
export interface Corpse {
  readonly id: string;
  readonly phase: 'body' | 'bag';
  readonly removed: boolean;
  readonly position: V;
}

/** The last hit that came from somewhere: it pushes the body that falls. */
export interface LastHit {
  readonly dir: V;
  readonly point?: V | undefined;
  readonly strength: number;
}

/** What leads a character of the game. */
export interface Brain {
  /** Lets go of the character. */
  release(): void;
  /** The role that it plays. */
  readonly role?: RoleTraits | undefined;
  /** Whom it follows. */
  readonly leader?: Actor | undefined;
  readonly navi?: { stop(): void; navGrid?: unknown; pathService?: unknown };
}

/** As far as this machine knows the role that somebody is in. */
export type RoleTraits = Partial<ResolvedRole>;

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
  brain?: Brain | undefined;
  /** Mirrors a server's character. */
  remote?: boolean;
  /** The id of its role, and the package that the role is from. */
  role?: string | undefined;
  roleOwner?: string | undefined;
  /** What it was fitted out as. */
  roleDef?: RoleTraits | undefined;
  /** The same role where players pick it as their class. */
  cls?: RoleTraits | undefined;
  classId?: string | undefined;
  /** Points of flat armour, of older content. */
  armor: number;
  armorMax: number;
  /** Kept for the mode. */
  points: number;
  cash: number;

  bodyId: string;
  body: BodyDefinition;
  readonly capabilities: BodyCapabilities;
  /** What a body that holds nothing fights with. */
  naturalItem?: HeldItem | undefined;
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

  /** What it wears, holds and has in its pockets. */
  readonly inv: Inventory;
  /** The quick key of the item in hand; without one it holds rocks. */
  held?: QuickKey | undefined;
  /** Which throwable its key holds. */
  throwableId?: string | undefined;
  /** What the model holds. */
  heldModel?: string | undefined;
  /** In hand whatever the inventory says. */
  heldOverride?: HeldItem | undefined;
  swing?: Swing | undefined;
  /** Of the walking speed, for all the protection worn. */
  readonly gearSpeed: number;
  /** Seconds until the item in hand can be used again. */
  cooldown: number;
  /** Seconds until the magazine is full; 0 while nobody reloads. */
  reloadT: number;
  /** 0 at the hip to 1 aimed. */
  aimT: number;
  /** From 1 at a throw or a shot down to 0. */
  throwAnim: number;
  fireAnim: number;

  /** The camera that it aims with, and what that camera aims at. */
  firingView: string;
  cameraAimPoint?: V | undefined;
  /** Metres that the drawn eye is above the real one. */
  cameraEyeOffset?: number | undefined;
  /** Where the guns of its vehicle meet. */
  aimPoint?: V | undefined;

  input: CharacterInput;
  /** In place of the mode's. */
  movementController?: string | undefined;
  inputProfile?: string | undefined;
  /** The memory of the movement controller. */
  controllerState: PlainRecord;

  /** Ignores every hit. */
  scriptDamageProtected?: boolean;
  /** Until when, in the world's time, it holds a grudge against somebody. */
  readonly grudges: Map<Actor, number>;
  lastHit?: LastHit | undefined;
  /** Keeps its head down until then, in the world's time, and where the danger comes from. */
  suppressedUntil?: number;
  threatPoint?: V;
  lastZone?: string | undefined;
  lastAttacker?: Actor | undefined;
  /** What each attacker took from it, and when last. */
  damagedBy?: Map<Actor, { amount: number; t: number }>;
  diedOn?: 'ground' | 'boat' | 'water' | 'vehicle';
  /** Of a death in a vehicle. */
  deathContext?: { readonly vehicleDestroyed: boolean; readonly vehicleType: string };
  lootable?: boolean;
  corpse?: Corpse | undefined;
  ragdoll?: { dispose(): void } | undefined;
  /** Out of play. Whoever takes somebody out of play may do so before the world lets go of them. */
  removed: boolean;

  /** The drawn model, and whether it was chosen for this very character. */
  modelId: string;
  customModel: boolean;
  model: CharacterModel;
  /** What it is busy with, standing around; every character is at another moment of it. */
  activity?: string | undefined;
  readonly activityK: number;
  /** The clothes changed since the last step. */
  lookDirty: boolean;

  /** This machine draws the game for whoever is in this body. */
  readonly isViewer: boolean;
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
  /** The yaw in the world, aboard a boat too. */
  worldYaw(): number;
  faceToward(point: V): void;
  /** Writes how it moves through the world in m/s, whatever moves it, and answers it. */
  velocity(out: V): V;
  /** Whether the point is inside the living body. */
  hitTest(point: V): boolean;
}
