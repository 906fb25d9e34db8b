// The state of a character, on which movement, combat and other systems operate. The `Character` class implements it
// and calls into those systems, so they import this interface and never the class.

import type { BodyCapabilities, BodyDefinition, NaturalWeapon } from '#content/definitions/bodyDefinition.ts';
import type { QuickKey } from '#content/stock/inventory.ts';
import type { ItemDefinition, MeleeDefinition } from '#content/stock/items/itemDefinition.ts';
import type { PlainRecord } from '#core/plainData.ts';
import type { V, Vector3Like } from '#core/vector.ts';
import type { NpcProfile } from '#simulation/roles/profile.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import type { CharacterInput } from '../controls/characterInput.ts';
import type { CauseOfDeath, CorpseRecord } from '../corpses/corpseRecord.ts';
import type { LastHit, VisualRagdoll } from '../corpses/ragdoll.ts';
import type { Inventory } from '../inventory/inventory.ts';
import type { Actor } from '../world.ts';
import type { CharacterModel, CharacterWorld } from './characterWorld.ts';
import type { RideableBoat, RideableBoatSeat, RideableVehicle } from './rideables.ts';

/**
 * - `ground`: on land or a pier, or wading
 * - `deck`, `seat`: aboard a boat
 * - `air`: jumping or falling
 * - `swim`, `drown`: in deep water; a drowning character sinks and dies
 * - `vehicle`: seated in a vehicle, which moves it
 */
export type MovementState = 'ground' | 'deck' | 'seat' | 'air' | 'swim' | 'drown' | 'dead' | 'vehicle';

export type Stance = 'stand' | 'crouch' | 'prone';

/** The item in hand. */
export interface HeldItem {
  readonly id: string;
  readonly def: ItemDefinition | NaturalWeapon;
  /** Loaded rounds; guns only. */
  ammo?: number;
  /** Trigger pulls so far, for guns with alternating muzzles. */
  emissionIndex?: number;
  /** Infinity for unlimited items. */
  count: number;
}

/** A melee swing in progress. */
export interface Swing {
  readonly def: MeleeDefinition | NaturalWeapon;
  /** Seconds since it began. */
  t: number;
  /** Whether the blow has landed. */
  hit: boolean;
}

/** What an observer knows about one target. */
export interface StealthMemoryEntry {
  /** The exposure meter; full at 1. */
  m: number;
  spotted: boolean;
  /** The world times of the last observation or reveal, and of the last observation. */
  lastSeen: number;
  lastT: number;
}

/** The parts of an NPC's profile that affect spotting. */
export type Perception = Partial<Pick<NpcProfile, 'sight' | 'scanEvery'>>;

/** What a character and the systems around it need from its AI controller, which imports them. */
export interface CharacterBrain {
  /** Detaches from the character. */
  release(): void;
  /** Frightens the NPC of a point, if it is the kind that gets frightened. */
  scare?(from: V, seconds?: number): void;
  readonly role?: RoleTraits | undefined;
  readonly profile?: Perception | undefined;
  /** The character it follows. */
  readonly leader?: Actor | undefined;
  readonly navi?: { stop(): void; navigation?: unknown };
}

/** The parts of a role that are known on this host. */
export type RoleTraits = Partial<ResolvedRole>;

export interface CharacterState extends Actor {
  readonly world: CharacterWorld;
  /** Unique and increasing within the process. A replica has that of the server's character. */
  readonly id: number;
  name: string;
  /** Characters on the same team are friends. */
  team: string;
  /** 0xRRGGBB. */
  readonly shirt: number;
  /** 0xRRGGBB, for team-coloured clothes. */
  teamColor: number;
  /** Whether this is a participant's body. */
  isPlayer: boolean;
  /** The participant controlling this character. */
  participant?: object | undefined;
  brain?: CharacterBrain | undefined;
  /** Whether this is a replica of a server's character. */
  remote?: boolean;
  /** The role id, and the package that defines the role. */
  role?: string | undefined;
  roleOwner?: string | undefined;
  /** The role it was equipped for. */
  roleDef?: RoleTraits | undefined;
  /** The same role, when players pick it as their class. */
  cls?: RoleTraits | undefined;
  classId?: string | undefined;
  /** Flat armour points, used by legacy content. */
  armor: number;
  armorMax: number;
  /** Maintained by the mode. */
  points: number;
  cash: number;

  bodyId: string;
  body: BodyDefinition;
  readonly capabilities: BodyCapabilities;
  /** The weapon of a body that can't hold items. */
  naturalItem?: HeldItem | undefined;
  health: number;
  readonly maxHealth: number;
  /** 0 to 100. */
  stamina: number;
  sprinting: boolean;
  /** Out of stamina: can't sprint until some has recovered. */
  exhausted: boolean;
  /** Whether it has used its reserve for swimming, and not rested since. */
  tookSwimReserve: boolean;
  /** Seconds since stamina was last spent. */
  staminaIdle: number;
  /** Seconds since the last hit. */
  sinceHurt: number;

  state: MovementState;
  /** Seconds in this state. */
  stateT: number;
  /** World position of the feet; aboard a boat, as of the last step. */
  readonly pos: V;
  /** Position of the feet in boat space. */
  readonly local: V;
  /** Airborne velocity in m/s. */
  readonly vel: V;
  /** Walking or swimming velocity of this step, in m/s. */
  readonly moveVel: V;
  /** Radians; 0 looks along −Z. Relative to the boat's heading when aboard. */
  yaw: number;
  /** Radians, −1.45 to 1.45. */
  pitch: number;
  boat?: RideableBoat | undefined;
  seat?: RideableBoatSeat | undefined;
  vehicle?: RideableVehicle | undefined;
  /** The vehicle seat index; −1 after leaving one. */
  vseat?: number;
  /** Whether it moved in this step. */
  moving: boolean;
  /**
   * How far the next step takes its movement, in seconds, if not as far as everything else: a player's character on
   * foot moves by what their inputs stand for.
   */
  movementSeconds?: number | undefined;
  /** The phase of the walk cycle. */
  walkPhase: number;
  /** Incremented on every teleport, so that cameras cut instead of interpolating. */
  viewPlacement: number;
  /** The base of the hitbox and the height of its top, which is −Infinity while it can't be hit. */
  readonly hitBase: V;
  hitTop: number;
  /** How much the hitbox of a lying body rises towards its head, in metres per metre. */
  hitSlope: number;

  /** Blend from 0 (standing) to 1 (crouched). */
  crouch: number;
  /** Blend from 0 (upright) to 1 (prone); overrides `crouch`. */
  prone: number;
  /** Eye offset to the right in metres, −0.45 to 0.45. */
  lean: number;

  readonly inv: Inventory;
  /** The quick key of the held item; rocks when undefined. */
  held?: QuickKey | undefined;
  /** The throwable selected for the throwable key. */
  throwableId?: string | undefined;
  /** The mode of its creator tool, which picks the held model. */
  creatorMode?: string | undefined;
  /** Cache key of the item that the model shows. */
  heldModel?: string | undefined;
  /** Overrides the held item regardless of the inventory. */
  heldOverride?: HeldItem | undefined;
  swing?: Swing | undefined;
  /** Walk speed multiplier of all worn protection. */
  readonly gearSpeed: number;
  /** Seconds until the held item can be used again. */
  cooldown: number;
  /** Seconds by which this step is later than the end of the cooldown. */
  shotDelay: number;
  /** Seconds left of the reload; 0 when not reloading. */
  reloadT: number;
  /** What was in hand when the latest reload began. */
  reloadedItem?: HeldItem | undefined;
  /** Blend from 0 (hip) to 1 (aiming down the sights). */
  aimT: number;
  /** Set to 1 by a throw or shot, then decays to 0. */
  throwAnim: number;
  fireAnim: number;

  /** The id of the camera used for aiming, and the point that it aims at. */
  firingView: string;
  cameraAimPoint?: V | undefined;
  /** Metres from the simulated eye up to the rendered one. */
  cameraEyeOffset?: number | undefined;
  /** The convergence point of its vehicle's guns. */
  aimPoint?: V | undefined;

  input: CharacterInput;
  /** Overrides the mode's movement controller. */
  movementController?: string | undefined;
  inputProfile?: string | undefined;
  /** The movement controller's persistent state. */
  controllerState: PlainRecord;

  /** Ignores all damage. */
  scriptDamageProtected?: boolean;
  /** The world time at which each grudge expires. */
  readonly grudges: Map<Actor, number>;
  /** Attackers that have hurt this NPC so far. */
  provokedBy?: Set<Actor>;
  lastHit?: LastHit | undefined;
  /** The world time until which it is suppressed, and the source of the threat. */
  suppressedUntil?: number;
  threatPoint?: V;
  /** The world time until which a calm NPC is afraid. */
  fearUntil?: number;
  lastZone?: string | undefined;
  lastAttacker?: Actor | undefined;
  /** Total damage from each attacker, and the time of the last hit. */
  damagedBy?: Map<Actor, { amount: number; t: number }>;
  diedOn?: 'ground' | 'boat' | 'water' | 'vehicle';
  /** The vehicle in which it died. Only valid while `diedOn` is "vehicle". */
  diedIn?: RideableVehicle | undefined;
  /** Set on a death in a vehicle. */
  deathContext?: { readonly vehicleDestroyed: boolean; readonly vehicleType: string };
  causeOfDeath?: CauseOfDeath | undefined;
  lootable?: boolean;
  corpse?: CorpseRecord | undefined;
  ragdoll?: VisualRagdoll | undefined;
  /** Out of play. May be set before the world disposes of the character. */
  removed: boolean;

  /** The world times of its last shot, of the start of that burst, and of its last sighting; −Infinity if never. */
  lastShotAt: number;
  lastHeatShot: number;
  lastSpotAt: number;
  lastShotLoud: boolean;
  stealthMemory?: Map<CharacterState, StealthMemoryEntry> | undefined;

  /** The patient that an NPC medic has chosen, and the one that this medic treated in this step. */
  treating?: CharacterState | undefined;
  healingTarget?: CharacterState | undefined;
  healedBy?: CharacterState | undefined;
  /** The NPC medic that has claimed this patient, and the world time at which that claim lapses. */
  treatmentBy?: CharacterState | undefined;
  treatmentUntil: number;
  /** Seconds for which the HUD still shows a heal, and a resupply. */
  healedT: number;
  resuppliedT: number;

  /** The rendered model, and whether it was set explicitly instead of by role. */
  modelId: string;
  customModel: boolean;
  /** Seeds the face, hair and build of a stock model; 0 gives it its usual ones. A player keeps it in every life. */
  readonly variation: number;
  model: CharacterModel;
  /** The idle activity, and a per-character phase offset for its animation. */
  activity?: string | undefined;
  readonly activityK: number;
  /** Whether the outfit changed since the last step. */
  lookDirty: boolean;

  /** Whether the game is rendered for this character's participant. */
  readonly isViewer: boolean;
  readonly alive: boolean;
  readonly inVehicle: boolean;
  /** On the deck or in a seat of a boat. */
  readonly aboard: boolean;
  /** At the helm of a boat. */
  readonly driving: boolean;
  /** In a vehicle or on a boat's seat, where tools and the radio are out of use. */
  readonly seated: boolean;
  readonly aiming: boolean;
  readonly reloading: boolean;
  readonly radius: number;
  /** m/s. */
  readonly walkSpeed: number;
  /** The product of all walk speed modifiers. */
  readonly paceMultiplier: number;
  readonly stance: Stance;
  readonly crouching: boolean;
  /** Whether it is in transition to or from prone. */
  readonly proneMoving: boolean;
  /** Metres by which crouching or going prone lowers the body. */
  readonly stanceDrop: number;
  /** Metres, in the current stance. */
  readonly bodyHeight: number;
  readonly eyeHeight: number;
  readonly item: HeldItem;

  setState(state: MovementState): void;
  /** The ways off the ground and out of the air. Client-side prediction overrides them to leave the world untouched. */
  enterWater(): void;
  splash(): void;
  board(boat: RideableBoat, spot: V): boolean;
  /** Teleports to the ground at the point, in the `ground` state. */
  placeOnGround(point: Vector3Like): void;
  /** The yaw in world space, also aboard a boat. */
  worldYaw(): number;
  faceToward(point: V): void;
  /** Writes the world velocity in m/s, including that of a boat or vehicle, and returns it. */
  velocity(out: V): V;
  /** Writes the world position at which its body is searched, and returns it. */
  lootPos(out: V): V;
  /** Whether the point is inside the hitbox. False for the dead. */
  hitTest(point: V): boolean;
}
