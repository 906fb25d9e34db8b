import type { BodyDefinition } from '#content/definitions/bodyDefinition.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { defaultCharacterModel } from '#content/stock/characterDefaults.ts';
import type { QuickKey, WeaponSlot } from '#content/stock/inventory.ts';
import { holdFractions, type NumberField } from '#core/holdFractions.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import type { RideableBoat, RideableBoatSeat, RideableVehicle } from '#simulation/characters/rideables.ts';
import { createModel, poseModel, replaceModel, showHeld } from '../characters/characterModel.ts';
import type {
  CharacterBrain,
  CharacterState,
  HeldItem,
  MovementState,
  RoleTraits,
  Stance,
  StealthMemoryEntry,
  Swing,
} from '../characters/characterState.ts';
import type { CharacterModel } from '../characters/characterWorld.ts';
import { itemInHand, itemOnKey, naturalItemOf } from '../characters/equipment/itemInHand.ts';
import {
  selectAdjacent,
  selectKey,
  selectNumber,
  selectThrowable,
} from '../characters/equipment/quickKeys.ts';
import {
  carryItems,
  dropItems,
  giveItem,
  type ReceiveOptions,
} from '../characters/equipment/receiveItems.ts';
import {
  attachToBoat,
  board,
  climb,
  detachFromBoat,
  leaveSinkingBoat,
  sit,
  stand,
} from '../characters/movement/boats.ts';
import { standardJump } from '../characters/movement/jumping.ts';
import { updateLean } from '../characters/movement/lean.ts';
import { jumpMovement } from '../characters/movement/movementHost.ts';
import { moveVector } from '../characters/movement/moveVector.ts';
import { placeOnGround } from '../characters/movement/placeOnGround.ts';
import { speedMultiplier, velocityOf } from '../characters/movement/speed.ts';
import { regen } from '../characters/movement/stamina.ts';
import { enterVehicle, exitVehicle } from '../characters/movement/vehicleSeat.ts';
import { enterWater, splash, waterDepth } from '../characters/movement/water.ts';
import { eyeWorld, faceToward, lookDir, lookQuaternion, worldYaw } from '../characters/pose/eyes.ts';
import { hitTest, updateHitbox } from '../characters/pose/hitBox.ts';
import {
  eyeHeight,
  proneAllowed,
  stanceDrop,
  stanceOf,
  updateCrouch,
  updateProne,
} from '../characters/pose/stances.ts';
import type { CombatWorld } from '../combat/combatWorld.ts';
import { die, lootPos } from '../combat/die.ts';
import { startRagdoll } from '../combat/startRagdoll.ts';
import { type HitKind, isFriend, takeDamage } from '../combat/takeDamage.ts';
import { attack, attackAt, canAttack } from '../combat/weapons/attack.ts';
import { fireGun, weaponSpread } from '../combat/weapons/fire.ts';
import { meleeHit, startSwing } from '../combat/weapons/melee.ts';
import { finishReload, reserveFor, startReload, usableGun } from '../combat/weapons/reload.ts';
import { launch } from '../combat/weapons/throwing.ts';
import { type CharacterInput, neutralInput } from '../controls/characterInput.ts';
import type { CauseOfDeath, CorpseRecord } from '../corpses/corpseRecord.ts';
import type { LastHit, VisualRagdoll } from '../corpses/ragdoll.ts';
import { Inventory } from '../inventory/inventory.ts';
import type { ItemInstance } from '../inventory/item.ts';
import { protectionSpeed } from '../inventory/protection.ts';
import type { Vehicle } from '../vehicles/base/vehicle.ts';
import type { Boat } from '../vehicles/boat/boat.ts';
import type { BoatSeat } from '../vehicles/boat/boatState.ts';
import type { Actor } from '../world.ts';
import { changeBody } from './changeBody.ts';
import { stepCharacter } from './characterStep.ts';
import { disposeCharacter } from './disposeCharacter.ts';

export interface CharacterOptions {
  readonly team: string;
  /** 0xRRGGBB. */
  readonly shirt: number;
  readonly isPlayer?: boolean;
  readonly name?: string;
  /** Selects the default model when `modelId` is absent. */
  readonly role?: string;
  readonly modelId?: string | undefined;
  readonly bodyId?: string;
  /** Defaults to the character's `id`; for a player with a `modelId`, to 0. */
  readonly variation?: number | undefined;
}

const FRACTIONS: readonly NumberField<Character>[] = [
  'health',
  'stamina',
  'staminaIdle',
  'sinceHurt',
  'stateT',
  'yaw',
  'pitch',
  'walkPhase',
  'crouch',
  'prone',
  'lean',
  'cooldown',
  'shotDelay',
  'reloadT',
  'aimT',
  'throwAnim',
  'fireAnim',
  'treatmentUntil',
  'healedT',
  'resuppliedT',
];

/** Shared by all worlds. Ids break ties between characters. */
let lastId = 0;

/**
 * A character in a world: a player's body, an NPC, or a replica of either. A controller writes its `input` and facing
 * and calls its actions; the world steps it.
 * The methods delegate to functions over `CharacterState` in lower folders, which never import this class.
 */
export class Character implements CharacterState {
  readonly world: CombatWorld;
  readonly id = ++lastId;
  /** The network id, which replication adds as soon as it is in a world. */
  declare readonly netId: number;
  name: string;
  team: string;
  readonly shirt: number;
  teamColor: number;
  isPlayer: boolean;
  participant?: object | undefined;
  brain?: CharacterBrain | undefined;
  remote?: boolean;
  role?: string | undefined;
  roleOwner?: string | undefined;
  roleDef?: RoleTraits | undefined;
  cls?: RoleTraits | undefined;
  classId?: string | undefined;
  armor = 0;
  armorMax = 0;
  points = 0;
  cash = 0;

  bodyId: string;
  body: BodyDefinition;
  naturalItem: HeldItem | undefined;
  health: number;
  stamina = CHARACTER.stamina;
  sprinting = false;
  exhausted = false;
  tookSwimReserve = false;
  staminaIdle = 0;
  sinceHurt = 0;

  state: MovementState = 'ground';
  stateT = 0;
  readonly pos = new V();
  readonly local = new V();
  readonly vel = new V();
  readonly moveVel = new V();
  yaw = 0;
  pitch = 0;
  boat?: Boat | undefined;
  seat?: BoatSeat | undefined;
  vehicle?: Vehicle | undefined;
  vseat?: number;
  moving = false;
  movementSeconds?: number | undefined;
  walkPhase = 0;
  viewPlacement = 0;
  readonly hitBase = new V();
  hitTop = -Infinity;
  hitSlope = 0;
  crouch = 0;
  prone = 0;
  lean = 0;

  readonly inv: Inventory;
  #gearSpeed: number | undefined;
  held?: QuickKey | undefined = 'rocks';
  throwableId?: string | undefined;
  creatorMode?: string | undefined;
  heldModel?: string | undefined;
  heldOverride?: HeldItem | undefined;
  swing?: Swing | undefined;
  cooldown = 0;
  shotDelay = 0;
  reloadT = 0;
  reloadedItem?: HeldItem | undefined;
  aimT = 0;
  throwAnim = 0;
  fireAnim = 0;
  firingView: string;
  cameraAimPoint?: V | undefined;
  cameraEyeOffset?: number | undefined;
  aimPoint?: V | undefined;

  input: CharacterInput = neutralInput();
  movementController?: string | undefined;
  inputProfile?: string | undefined;
  controllerState: PlainRecord = {};

  scriptDamageProtected?: boolean;
  readonly grudges = new Map<Actor, number>();
  provokedBy?: Set<Actor>;
  lastHit?: LastHit | undefined;
  suppressedUntil?: number;
  threatPoint?: V;
  fearUntil?: number;
  lastZone?: string | undefined;
  lastAttacker?: Actor | undefined;
  damagedBy?: Map<Actor, { amount: number; t: number }>;
  diedOn?: 'ground' | 'boat' | 'water' | 'vehicle';
  diedIn?: RideableVehicle | undefined;
  deathContext?: { readonly vehicleDestroyed: boolean; readonly vehicleType: string };
  causeOfDeath?: CauseOfDeath | undefined;
  lootable?: boolean;
  corpse?: CorpseRecord | undefined;
  ragdoll?: VisualRagdoll | undefined;
  removed = false;
  #disposed = false;

  lastShotAt = -Infinity;
  lastHeatShot = -Infinity;
  lastSpotAt = -Infinity;
  lastShotLoud = false;
  stealthMemory?: Map<CharacterState, StealthMemoryEntry> | undefined;
  treating?: CharacterState | undefined;
  healingTarget?: CharacterState | undefined;
  healedBy?: CharacterState | undefined;
  treatmentBy?: CharacterState | undefined;
  treatmentUntil = 0;
  healedT = 0;
  resuppliedT = 0;

  modelId: string;
  customModel: boolean;
  readonly variation: number;
  model: CharacterModel;
  lookDirty = true;
  activity?: string | undefined;
  readonly activityK: number;

  constructor(
    world: CombatWorld,
    {
      team,
      shirt,
      isPlayer = false,
      name = '',
      role,
      modelId,
      bodyId = 'human',
      variation,
    }: CharacterOptions,
  ) {
    this.world = world;
    this.team = team;
    this.shirt = shirt;
    this.teamColor = shirt;
    this.isPlayer = isPlayer;
    this.name = name;
    this.activityK = world.random() * 6;
    this.bodyId = bodyId;
    this.body = world.packages.bodies.get(bodyId);
    this.naturalItem = naturalItemOf(this.body);
    this.health = this.body.health;
    this.inv = new Inventory(this, world.guard);
    this.inv.onChange = () => this.onInventoryChanged();
    this.firingView = isPlayer ? (world.modeClass?.views?.[0] ?? 'first') : 'third';
    this.customModel = modelId !== undefined;
    this.variation = variation ?? (isPlayer && this.customModel ? 0 : this.id);
    this.modelId = modelId ?? defaultCharacterModel(role, this.variation);
    this.model = createModel(this, this.modelId);
    this.model.group.visible = !isPlayer;
    world.scene.add(this.model.group);
    holdFractions<Character>(this, FRACTIONS);
  }

  get isViewer(): boolean {
    return this.participant !== undefined && this.participant === this.world.viewer;
  }
  get alive(): boolean {
    return this.state !== 'dead' && this.state !== 'drown';
  }
  get inVehicle(): boolean {
    return this.state === 'vehicle';
  }
  get aboard(): boolean {
    return this.state === 'deck' || this.state === 'seat';
  }
  get driving(): boolean {
    return this.state === 'seat' && this.seat?.helm === true;
  }
  get seated(): boolean {
    return this.state === 'vehicle' || this.state === 'seat';
  }
  get aiming(): boolean {
    const canAim = this.alive && !this.seated && !this.reloading;
    return this.input.aim && canAim && this.item.def.kind === 'gun';
  }
  get reloading(): boolean {
    return this.reloadT > 0;
  }
  get capabilities(): BodyDefinition['capabilities'] {
    return this.body.capabilities;
  }
  get maxHealth(): number {
    return this.body.health;
  }
  get radius(): number {
    return this.body.radius;
  }
  get walkSpeed(): number {
    return this.body.walkSpeed;
  }
  get gearSpeed(): number {
    this.#gearSpeed ??= protectionSpeed(this.inv);
    return this.#gearSpeed;
  }
  get paceMultiplier(): number {
    return speedMultiplier(this);
  }
  get stance(): Stance {
    return stanceOf(this);
  }
  get crouching(): boolean {
    return this.crouch > 0.1;
  }
  get proneMoving(): boolean {
    return this.prone > 0 && this.prone < 1;
  }
  get proneAllowed(): boolean {
    return proneAllowed(this);
  }
  get stanceDrop(): number {
    return stanceDrop(this);
  }
  get bodyHeight(): number {
    return this.body.height - this.stanceDrop;
  }
  get eyeHeight(): number {
    return eyeHeight(this);
  }
  get item(): HeldItem {
    return itemInHand(this);
  }

  /** Runs one simulation step. An error aborts the step for this character only. */
  update(dt: number): void {
    if (this.removed) return;
    try {
      stepCharacter(this, dt);
    } catch (failure) {
      this.world.guard.report('The step of a character', failure);
    }
  }

  setState(state: MovementState): void {
    this.state = state;
    this.stateT = 0;
  }

  placeOnGround(point: Vector3Like): void {
    placeOnGround(this, point);
  }

  /** Called when anything worn, held or carried changes. */
  onInventoryChanged(): void {
    showHeld(this);
    this.lookDirty = true;
    this.#gearSpeed = undefined;
  }

  /** Equips the item on a quick key. Returns false if there is none or it is already held. */
  select(key: QuickKey): boolean {
    return selectKey(this, key);
  }
  /** Equips the pocketed throwable with this item id. */
  selectThrowable(id: string): boolean {
    return selectThrowable(this, id);
  }
  /** The item on a quick key; rocks if there is none. */
  itemFor(key: QuickKey): HeldItem {
    return itemOnKey(this, key);
  }
  /** Like `select`, by 1-based key number. */
  equipSlot(number: number): boolean {
    return selectNumber(this, number);
  }
  /** Equips the next item, or the previous one for −1. */
  cycleItem(direction: 1 | -1): boolean {
    return selectAdjacent(this, direction);
  }

  /** The first weapon slot whose gun has loaded or spare rounds. */
  usableGun(): WeaponSlot | undefined {
    return usableGun(this);
  }
  /** The spare rounds for an item. */
  reserveFor(item = this.item): number {
    return reserveFor(this, item);
  }
  reload(): boolean {
    return startReload(this);
  }
  finishReload(): void {
    finishReload(this);
  }
  canAttack(): boolean {
    return canAttack(this);
  }
  /** Uses the held item along the look direction. */
  attack(): boolean {
    return attack(this);
  }
  /** Uses the held item on a world point. A throw reaches it after `flightTime` seconds. */
  attackAt(point: V, flightTime?: number): boolean {
    return attackAt(this, point, flightTime);
  }
  /** Pulls the trigger once, regardless of `canAttack`. */
  fire(aim: V, target?: V): boolean {
    return fireGun(this, aim, target);
  }
  /** Throws the held item, regardless of `canAttack`. */
  launch(origin: V, velocity: V): boolean {
    return launch(this, origin, velocity);
  }
  startSwing(): boolean {
    return startSwing(this);
  }
  meleeHit(weapon: Swing['def']): void {
    meleeHit(this, weapon);
  }
  /** Radians. */
  weaponSpread(def?: HeldItem['def']): number {
    return weaponSpread(this, def);
  }

  /** Adds a ready-to-use weapon, or a quantity of another item. Returns whether it fitted. */
  give(id: string, rounds?: number, spare?: number, options?: ReceiveOptions): boolean {
    return giveItem(this, id, rounds, spare, options);
  }
  /** Adds `count` of an item. Returns how many did not fit. */
  carry(id: string, count: number, options?: ReceiveOptions): number {
    return carryItems(this, id, count, options);
  }
  /** Equips or stows the items that fit. */
  wear(items: readonly ItemInstance[]): void {
    for (const item of items) this.inv.add(item);
  }
  /** Drops items in front of the character. */
  dropItems(items: readonly ItemInstance[]): void {
    dropItems(this, items);
  }

  /** Switches to another registered body, keeping the health fraction. */
  setBody(id: string): void {
    changeBody(this, id);
  }

  setCharacterModel(id: string, force = false): void {
    replaceModel(this, id, force);
  }

  /** Switches to the role's default model, unless a custom model is set. */
  setCharacterRole(role: string): void {
    if (!this.customModel) this.setCharacterModel(defaultCharacterModel(role, this.id));
  }

  /** Called before every frame. */
  updateModel(dt: number): void {
    poseModel(this, dt);
  }

  /** Updates the hitbox and model of a character that is moved externally. */
  sync(dt = 0): void {
    if (this.removed) return;
    this.updateHitbox();
    this.updateModel(dt);
  }

  worldYaw(): number {
    return worldYaw(this);
  }
  eyeWorld(out: V): V {
    return eyeWorld(this, out);
  }
  lookDir(out: V): V {
    return lookDir(this, out);
  }
  lookQuaternion(out: Quaternion): Quaternion {
    return lookQuaternion(this, out);
  }
  faceToward(point: V): void {
    faceToward(this, point);
  }

  velocity(out: V): V {
    return velocityOf(this, out);
  }
  moveVector(yaw: number, out: V): V {
    return moveVector(this.input, yaw, out);
  }
  waveHeight(x: number, z: number): number {
    return this.world.waveHeight(x, z);
  }
  waterDepth(): number {
    return waterDepth(this);
  }

  regen(dt: number): void {
    regen(this, dt);
  }
  updateCrouch(dt: number): void {
    updateCrouch(this, dt);
  }
  updateProne(dt: number): void {
    updateProne(this, dt);
  }
  updateLean(dt: number): void {
    updateLean(this, dt);
  }

  /** Jumps through the movement controller and pays the mode's stamina cost. */
  jump(): boolean | undefined {
    return jumpMovement(this);
  }
  jumpDefault(): boolean {
    return standardJump(this);
  }

  attachToBoat(boat: RideableBoat, spot: V): void {
    attachToBoat(this, boat, spot);
  }
  detachFromBoat(): void {
    detachFromBoat(this);
  }
  board(boat: RideableBoat, spot: V): boolean {
    return board(this, boat, spot);
  }
  climb(boat: RideableBoat): boolean {
    return climb(this, boat);
  }
  sit(seat: RideableBoatSeat): boolean {
    return sit(this, seat);
  }
  stand(): boolean {
    return stand(this);
  }
  onBoatSinking(boat: RideableBoat): void {
    leaveSinkingBoat(this, boat);
  }
  enterWater(): void {
    enterWater(this);
  }
  /** The effect of falling into water, however deep. */
  splash(): void {
    splash(this);
  }

  enterVehicle(vehicle: RideableVehicle, seat: number): boolean {
    return enterVehicle(this, vehicle, seat);
  }
  exitVehicle(spot: V): void {
    exitVehicle(this, spot);
  }

  /** Moves the hitbox to the current pose. The world calls this after all characters have moved. */
  updateHitbox(): void {
    updateHitbox(this);
  }
  hitTest(point: V): boolean {
    return hitTest(this, point);
  }

  isFriend(other: CharacterState | undefined): boolean {
    return isFriend(this, other);
  }
  /** Applies a hit. `dir` and `strength` give the impulse on the body. */
  damage(
    amount: number,
    point?: V,
    attacker?: CharacterState,
    dir?: V,
    strength?: number,
    hit?: HitKind,
  ): void {
    takeDamage(this, amount, point, attacker, dir, strength, hit);
  }
  die(): void {
    die(this);
  }
  startRagdoll(): void {
    startRagdoll(this);
  }
  lootPos(out: V): V {
    return lootPos(this, out);
  }

  /** Removes the character from the world permanently. */
  dispose(): void {
    // `removed` is no guard here: a character that sank with a boat has it set and still needs cleaning up.
    if (this.#disposed) return;
    this.#disposed = true;
    try {
      disposeCharacter(this);
    } finally {
      this.removed = true;
    }
  }
}
