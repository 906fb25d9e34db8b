import { type BodyDefinition, HUMAN_BODY } from '#content/definitions/bodyDefinition.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { defaultCharacterModel } from '#content/stock/characterDefaults.ts';
import type { QuickKey } from '#content/stock/inventory.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import type { Quaternion } from '#scene/three.ts';
import { die } from '../combat/die.ts';
import { type HitKind, isFriend, takeDamage } from '../combat/takeDamage.ts';
import { jumpMovement } from '../controls/movementHost.ts';
import { Inventory } from '../inventory/inventory.ts';
import type { ItemInstance } from '../inventory/item.ts';
import { protectionSpeed } from '../inventory/protection.ts';
import type { Actor } from '../world.ts';
import { attachToBoat, board, climb, detachFromBoat, leaveSinkingBoat, sit, stand } from './boats.ts';
import { changeBody } from './changeBody.ts';
import { type CharacterInput, restingInput } from './characterInput.ts';
import { stepCharacter } from './characterStep.ts';
import type { CharacterModel, CharacterWorld } from './characterWorld.ts';
import type { BoatCraft, BoatSeat, VehicleCraft } from './craft.ts';
import { disposeCharacter } from './disposeCharacter.ts';
import { makeModel, poseModel, replaceModel, showHeld } from './drawnBody.ts';
import { eyeWorld, faceToward, lookDir, lookQuaternion, worldYaw } from './eyes.ts';
import { hitTest, placeHitBox } from './hitBox.ts';
import { itemInHand, naturalItemOf } from './itemInHand.ts';
import { standardJump } from './jumping.ts';
import { updateLean } from './lean.ts';
import { moveVector } from './moveVector.ts';
import { paceOf } from './pace.ts';
import type {
  Brain,
  Corpse,
  HeldItem,
  LastHit,
  MovementState,
  Person,
  RoleTraits,
  Stance,
  Swing,
} from './person.ts';
import { placeOnGround } from './placeOnGround.ts';
import { selectBeside, selectKey, selectNumber } from './quickKeys.ts';
import { carryItems, dropItems, giveItem, type ReceiveOptions } from './receiveItems.ts';
import { regen } from './stamina.ts';
import { eyeHeight, proneAllowed, stanceDrop, stanceOf, updateCrouch, updateProne } from './stances.ts';
import { enterVehicle, exitVehicle } from './vehicleSeat.ts';
import { enterWater, waterDepth } from './water.ts';

export interface CharacterOptions {
  readonly team: string;
  /** 0xRRGGBB. */
  readonly shirt: number;
  readonly isPlayer?: boolean;
  readonly name?: string;
  /** Chooses a model where none is given. */
  readonly role?: string;
  readonly modelId?: string | undefined;
  readonly bodyId?: string;
}

/** Counts through all worlds: the order of numbers settles who of two people goes first. */
let lastId = 0;

/**
 * One person in a world: a player's body, a character of the game, or the image of either on another machine. A
 * controller writes its `input` and its facing and calls what it does; the world steps it.
 */
export class Character implements Person {
  readonly world: CharacterWorld;
  readonly id = ++lastId;
  name: string;
  team: string;
  readonly shirt: number;
  teamColor: number;
  isPlayer: boolean;
  participant?: object | undefined;
  brain?: Brain | undefined;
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
  boat?: BoatCraft | undefined;
  seat?: BoatSeat | undefined;
  vehicle?: VehicleCraft | undefined;
  vseat?: number;
  moving = false;
  walkPhase = 0;
  viewPlacement = 0;
  readonly hitBase = new V();
  hitTop = -Infinity;
  crouch = 0;
  prone = 0;
  lean = 0;

  readonly inv: Inventory;
  #gearSpeed: number | undefined;
  held?: QuickKey | undefined = 'rocks';
  throwableId?: string | undefined;
  heldModel?: string | undefined;
  heldOverride?: HeldItem | undefined;
  swing?: Swing | undefined;
  cooldown = 0;
  reloadT = 0;
  aimT = 0;
  throwAnim = 0;
  fireAnim = 0;
  firingView: string;
  cameraAimPoint?: V | undefined;
  cameraEyeOffset?: number | undefined;
  aimPoint?: V | undefined;

  input: CharacterInput = restingInput();
  movementController?: string | undefined;
  inputProfile?: string | undefined;
  controllerState: PlainRecord = {};

  scriptDamageProtected?: boolean;
  readonly grudges = new Map<Actor, number>();
  /** Who has hurt it so far, if it is a character of the game. */
  provokedBy?: Set<Actor>;
  lastHit?: LastHit | undefined;
  suppressedUntil?: number;
  threatPoint?: V;
  lastZone?: string | undefined;
  lastAttacker?: Actor | undefined;
  damagedBy?: Map<Actor, { amount: number; t: number }>;
  diedOn?: 'ground' | 'boat' | 'water' | 'vehicle';
  deathContext?: { readonly vehicleDestroyed: boolean; readonly vehicleType: string };
  lootable?: boolean;
  corpse?: Corpse | undefined;
  ragdoll?: { dispose(): void } | undefined;
  removed = false;
  #disposed = false;

  modelId: string;
  customModel: boolean;
  model: CharacterModel;
  lookDirty = true;
  activity?: string | undefined;
  readonly activityK = rand(0, 6);

  constructor(
    world: CharacterWorld,
    { team, shirt, isPlayer = false, name = '', role, modelId, bodyId = 'human' }: CharacterOptions,
  ) {
    this.world = world;
    this.team = team;
    this.shirt = shirt;
    this.teamColor = shirt;
    this.isPlayer = isPlayer;
    this.name = name;
    this.bodyId = bodyId;
    this.body = world.packages?.bodies.get(bodyId) ?? HUMAN_BODY;
    this.naturalItem = naturalItemOf(this.body);
    this.health = this.body.health;
    this.inv = new Inventory(this, world.guard);
    this.inv.onChange = () => this.onInventoryChanged();
    this.firingView = isPlayer ? (world.modeClass?.views?.[0] ?? 'first') : 'third';
    this.modelId = modelId ?? defaultCharacterModel(role, this.id);
    this.customModel = modelId !== undefined;
    this.model = makeModel(this, this.modelId);
    this.model.group.visible = !isPlayer;
    world.scene.add(this.model.group);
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
  get aiming(): boolean {
    const canAim = this.alive && this.state !== 'seat' && !this.inVehicle && !this.reloading;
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
    return paceOf(this);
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

  /** One step of the world. A step that fails is over for this character alone. */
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

  placeOnGround(point: { readonly x: number; readonly y: number; readonly z: number }): void {
    placeOnGround(this, point);
  }

  /** Once it wears, holds or carries something else. */
  onInventoryChanged(): void {
    showHeld(this);
    this.lookDirty = true;
    this.#gearSpeed = undefined;
  }

  /** Takes the item on a quick key in hand. False where there is none, or it is in hand already. */
  select(key: QuickKey): boolean {
    return selectKey(this, key);
  }
  /** The same by the number on the key, from 1 on. */
  equipSlot(number: number): boolean {
    return selectNumber(this, number);
  }
  /** Takes the next item in hand, or with −1 the one before. */
  cycleItem(direction: 1 | -1): boolean {
    return selectBeside(this, direction);
  }

  /** Gives it a weapon, ready to use, or so many of another item. Answers whether it had room. */
  give(id: string, rounds?: number, spare?: number, options?: ReceiveOptions): boolean {
    return giveItem(this, id, rounds, spare, options);
  }
  /** Gives it so many of an item. Answers how many had no room. */
  carry(id: string, count: number, options?: ReceiveOptions): number {
    return carryItems(this, id, count, options);
  }
  /** Puts on, or packs, what it has room for. */
  wear(items: readonly ItemInstance[]): void {
    for (const item of items) this.inv.add(item);
  }
  /** Lays items down in front of it. */
  dropItems(items: readonly ItemInstance[]): void {
    dropItems(this, items);
  }

  /** Changes to another registered body, as healthy as before. */
  setBody(id: string): void {
    changeBody(this, id);
  }

  setCharacterModel(id: string, force = false): void {
    replaceModel(this, id, force);
  }

  /** Looks like others of the role, unless its model was chosen for it. */
  setCharacterRole(role: string): void {
    if (!this.customModel) this.setCharacterModel(defaultCharacterModel(role, this.id));
  }

  /** Before every picture. */
  updateModel(dt: number): void {
    poseModel(this, dt);
  }

  /** Shows a character that is moved from elsewhere where it is now. */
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
    const { state } = this;
    if (state === 'vehicle' && this.vehicle) return out.copy(this.vehicle.vel);
    if (this.aboard && this.boat) return this.boat.velocity(out);
    if (state === 'air') return out.copy(this.vel);
    return state === 'swim' || state === 'ground' ? out.copy(this.moveVel) : out.set(0, 0, 0);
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

  /** Jumps as its movement controller has it, for what the mode charges. */
  jump(): boolean | undefined {
    return jumpMovement(this);
  }
  jumpDefault(): boolean {
    return standardJump(this);
  }

  attachToBoat(boat: BoatCraft, spot: V): void {
    attachToBoat(this, boat, spot);
  }
  detachFromBoat(): void {
    detachFromBoat(this);
  }
  board(boat: BoatCraft, spot: V): boolean {
    return board(this, boat, spot);
  }
  climb(boat: BoatCraft): boolean {
    return climb(this, boat);
  }
  sit(seat: BoatSeat): boolean {
    return sit(this, seat);
  }
  stand(): boolean {
    return stand(this);
  }
  onBoatSinking(boat: BoatCraft): void {
    leaveSinkingBoat(this, boat);
  }
  enterWater(): void {
    enterWater(this);
  }

  enterVehicle(vehicle: VehicleCraft, seat: number): boolean {
    return enterVehicle(this, vehicle, seat);
  }
  exitVehicle(spot: V): void {
    exitVehicle(this, spot);
  }

  /** Puts the hit box where the body is now; the world does so once everybody has moved. */
  updateHitbox(): void {
    placeHitBox(this);
  }
  hitTest(point: V): boolean {
    return hitTest(this, point);
  }

  isFriend(other: Person | undefined): boolean {
    return isFriend(this, other);
  }
  /** Takes a hit: `dir` is where it pushes the body, and `strength` how hard. */
  damage(amount: number, point?: V, attacker?: Person, dir?: V, strength?: number, hit?: HitKind): void {
    takeDamage(this, amount, point, attacker, dir, strength, hit);
  }
  die(): void {
    die(this);
  }

  /** Leaves the world for good. */
  dispose(): void {
    // Who went down with a boat is out of play already, and still has to let go of everything.
    if (this.#disposed) return;
    this.#disposed = true;
    try {
      disposeCharacter(this);
    } finally {
      this.removed = true;
    }
  }
}
