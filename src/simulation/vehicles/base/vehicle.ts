import type { VehicleSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import { holdFractions } from '#core/holdFractions.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Material, Object3D, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { DeckSpot } from '../../characters/rideables.ts';
import type { VehicleStatus } from '../../controls/vehicleController.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { Actor } from '../../world.ts';
import { createSeats, enter, exit, freeSeat, lookAhead, switchSeat } from './crew.ts';
import { damage, destroy, layWreck, stepWreck } from './destruction.ts';
import { type Craft, deckSpot, exitSpot, nearbySpot } from './exitSpot.ts';
import { distanceAlong, footprintOf, hitTest, hullBounds, pushOut, uprightness } from './hitBoxes.ts';
import { enableShadows, fromHullSpace, mountModel, toHullSpace } from './hullModel.ts';
import { removeHull } from './removeHull.ts';
import { orbitCamera } from './seatCamera.ts';
import { fire, muzzle, towardAimPoint, updateWeapons } from './seatWeapons.ts';
import type { Attacker, SeatWeapon, VehicleSeat, VehicleState, VehicleWorld } from './vehicleState.ts';

/** In m/s and metres above the terrain: the limits for getting out of a stock vehicle. */
const DEFAULT_EXIT = { maxSpeed: 4, maxAltitude: 3 };
/** Standing still for as long, at less than this speed in m/s, counts as resting on something. */
const REST = { seconds: 2, maxSpeed: 0.5 };
/** Metres above the origin, for a seat without an anchor. */
const DEFAULT_EYE_HEIGHT = 2;

/**
 * The base class of land and air vehicles: seats, mounted weapons, damage and the wreck. A kind adds its moving parts
 * and its motion without physics; with physics, a rigid body and a vehicle controller move it.
 * Heading 0 faces +Z, and +X is the left side. Positive pitch lowers the nose; positive roll raises the left side.
 */
export class Vehicle<Spec extends VehicleSpec = VehicleSpec> implements VehicleState<Spec>, VehicleStatus {
  readonly world: VehicleWorld;
  /** Overrides the mode's controller for this kind. */
  vehicleController: string | undefined;
  /** The controller's persistent state. */
  controllerState: PlainRecord = {};
  readonly typeId: string;
  /** This vehicle's own copy. */
  readonly def: Spec;
  team: string;
  /** 0xRRGGBB. */
  readonly teamColor: number;
  /** On the ground under its middle. */
  readonly pos: V;
  heading: number;
  pitch = 0;
  roll = 0;
  readonly vel = new V();
  maxHealth: number;
  health: number;
  alive = true;
  removed = false;
  /** Seconds since it was destroyed. */
  wreckT = 0;
  lastAttacker: Attacker | undefined;
  lastWeapon: string | undefined;
  /** Seconds since the last damage. */
  sinceHurt = 99;
  readonly sharedGeometry: boolean;
  readonly ownedMaterials: Set<Material>;
  readonly group: Object3D;
  readonly parts: Readonly<Record<string, Object3D>>;
  readonly anchors: Readonly<Record<string, Object3D>>;
  readonly seats: readonly VehicleSeat[];
  physicsBody: RigidBody | undefined;
  /** While a tool holds its body, the controller and crash damage are suspended. */
  gravityHeld = false;
  /** The id of the participant who spawned it. */
  sandboxOwner: number | undefined;
  /** Whether getting in turns the driver's view along the heading. */
  readonly alignsDriverView: boolean = false;
  /** Whether it admits every team, whatever its definition says. */
  openToAll = false;
  /** Whether this is a replica of a server's vehicle. */
  remote?: boolean;

  // Set by the kinds that have them, and by the controller's reports.
  speedF?: number;
  steering?: number;
  rotorSpin?: number;
  throttle?: number;
  grounded?: boolean;
  airspeed?: number;
  angleOfAttack?: number;
  stalled?: boolean;
  warning?: string;

  /** Seconds for which it has stood still. */
  #stillSeconds = 0;

  constructor(world: VehicleWorld, typeId: string, team: string, teamColor: number, pos: V, heading = 0) {
    this.world = world;
    this.typeId = typeId;
    this.def = world.vehicleDefinitions.get(typeId) as Spec;
    this.team = team;
    this.teamColor = teamColor;
    this.pos = new V().copy(pos);
    this.heading = heading;
    this.maxHealth = this.def.health;
    this.health = this.def.health;
    this.seats = createSeats(this.def);
    const model = mountModel(
      world.scene,
      world.vehicleDefinitions.instance(typeId) ??
        world.presentation.vehicle(this.def.kind as StockVehicleKind, teamColor),
    );
    this.sharedGeometry = model.sharedGeometry;
    this.ownedMaterials = model.ownedMaterials;
    this.group = model.group;
    this.parts = model.parts;
    this.anchors = model.anchors;
    enableShadows(this.group);
    this.#placeGroup();
    holdFractions<VehicleState>(this, ['heading', 'pitch', 'roll', 'health', 'sinceHurt', 'wreckT']);
  }

  get kind(): Spec['kind'] {
    return this.def.kind;
  }
  /** The occupants in seat order. */
  get crew(): CharacterState[] {
    return this.seats.flatMap(({ occupant }) => occupant ?? []);
  }
  get driver(): CharacterState | undefined {
    return this.seats[0]?.occupant;
  }

  /** The first free seat, searching from an index and wrapping around. */
  freeSeat(from = 0): VehicleSeat | undefined {
    return freeSeat(this.seats, from);
  }
  seatOf(character: Actor): VehicleSeat | undefined {
    return this.seats.find(({ occupant }) => occupant === character);
  }
  forward(out: V): V {
    return out.set(Math.sin(this.heading), 0, Math.cos(this.heading));
  }
  /** Horizontal speed in m/s. */
  speed(): number {
    return Math.hypot(this.vel.x, this.vel.z);
  }
  /** Metres above the terrain; roofs and platforms don't count. */
  altitude(): number {
    return this.pos.y - this.world.map.heightAt(this.pos.x, this.pos.z);
  }
  /** Metres above whatever is below: the terrain, a roof or a bridge. */
  clearance(): number {
    const { x, y, z } = this.pos;
    return y - this.world.landingHeight(x, z, y);
  }

  /** Metres along a horizontal unit direction to the hull seen from above; Infinity on a miss. */
  distanceAlong(from: V, direction: V): number {
    return distanceAlong(this, from, direction);
  }

  /** Whether the character may enter if there is a free seat. By default, stock vehicles only admit their own team. */
  admits({ alive, capabilities, team }: CharacterState): boolean {
    const isOpen = this.openToAll || this.def.access?.teamOnly === false || team === this.team;
    return this.alive && !this.removed && alive && capabilities.vehicles && isOpen;
  }
  /** Seats a character. The caller checks its distance and state. */
  enter(character: CharacterState, seat = this.freeSeat()): boolean {
    if (!enter(this, character, seat)) return false;
    lookAhead(this, character);
    return true;
  }
  canExit(): boolean {
    const { maxSpeed, maxAltitude } = this.def.exit ?? DEFAULT_EXIT;
    const deck = this.deckSpot();
    if (deck) return deck.boat.velocityAt(this.pos, new V()).distanceTo(this.vel) < maxSpeed;
    if (this.speed() >= maxSpeed) return false;
    if (this.isResting) return true;
    if (this.clearance() >= maxAltitude) return false;
    // The nearest open ground to a roof without room may be the street.
    return this.altitude() < maxAltitude || nearbySpot(this.#craft()) !== undefined;
  }
  /** Where an occupant stands who gets out on a boat's deck; undefined elsewhere. */
  deckSpot(): DeckSpot | undefined {
    return deckSpot(this.#craft());
  }
  /** Where an occupant who leaves now stands, at any speed and height. A limit on the radius keeps it closer. */
  exitSpot(maxRadius = Infinity): V {
    const craft = this.#craft();
    return exitSpot({ ...craft, radius: Math.min(craft.radius, maxRadius) });
  }
  exit(character: Actor): boolean {
    return exit(this, character);
  }
  /** Moves a character to the next free seat. */
  switchSeat(character: Actor): boolean {
    return switchSeat(this, character);
  }
  /** Frees the character's seat. The caller moves the character. */
  removeOccupant(character: Actor): void {
    const seat = this.seatOf(character);
    if (seat) seat.occupant = undefined;
  }

  update(dt: number): void {
    if (this.removed) return;
    this.sinceHurt += dt;
    const isStill = this.vel.length() < REST.maxSpeed && !this.gravityHeld;
    this.#stillSeconds = isStill ? this.#stillSeconds + dt : 0;
    if (!this.alive) {
      this.wreck(dt);
      this.syncGroup();
      layWreck(this);
      return;
    }
    if (this.world.physics?.driveVehicle(this, dt)) this.aimParts(dt);
    else {
      this.simulate(dt);
      this.syncGroup();
    }
    for (const seat of this.seats) {
      this.updateWeapons(seat, dt);
      seat.occupant?.pos.copy(this.pos);
    }
  }

  /** Copies the pose to the model. */
  syncGroup(): void {
    this.#placeGroup();
  }
  /** Moves the vehicle in a world without physics. */
  simulate(_dt: number): void {}
  /** Turns turrets, guns, rotors and wheels. */
  aimParts(dt: number): void {
    this.poseParts(dt);
  }
  /** Moves wheels, rotors and guns to the current state. Replicas call only this. */
  poseParts(_dt: number): void {}

  updateWeapons(seat: VehicleSeat, dt: number): void {
    updateWeapons(this, seat, dt);
  }
  canFire(_seat: VehicleSeat, _weapon: SeatWeapon): boolean {
    return true;
  }
  muzzle(weapon: SeatWeapon, out: V): V {
    return muzzle(this, weapon, out);
  }
  fireDirection({ occupant }: VehicleSeat, weapon: SeatWeapon, origin: V, out: V): V {
    return occupant ? towardAimPoint(occupant, weapon, origin, out) : this.forward(out);
  }
  fire(seat: VehicleSeat, weapon: SeatWeapon): void {
    fire(this, seat, weapon);
  }

  /** `weapon` is the name of what dealt it; defaults to the attacker's vehicle or held item. */
  damage(amount: number, kind = 'other', attacker?: Attacker, weapon?: string): void {
    if (!this.remote) damage(this, amount, kind, attacker, weapon);
  }
  /** Without an argument it credits the last attacker; an explicit undefined credits nobody. */
  destroy(...credit: [attacker?: Attacker]): void {
    if (!this.remote) destroy(this, credit.length > 0 ? credit[0] : this.lastAttacker);
  }
  wreck(dt: number): void {
    stepWreck(this, dt);
  }

  /** Removes the vehicle and frees what it owns. The caller deals with the crew. */
  dispose(): void {
    removeHull(this);
  }

  toLocal(point: V, out: V): V {
    return toHullSpace(this.group, point, out);
  }
  toWorld(local: V, out: V): V {
    return fromHullSpace(this.group, local, out);
  }
  hitTest(point: V): boolean {
    return hitTest(this, point);
  }
  footprint(margin: number): OrientedRect | undefined {
    return footprintOf(this, margin);
  }
  /** Pushes a character's position out of the hull, while the vehicle is on the ground. */
  pushOut(point: V): void {
    pushOut(this, point);
  }
  seatEye(index: number, out: V): V {
    const anchor = this.anchors[`seat${index}`];
    return anchor ? anchor.getWorldPosition(out) : out.copy(this.pos).setY(this.pos.y + DEFAULT_EYE_HEIGHT);
  }
  /** Writes the pose of a seat's third-person camera, and returns the position. */
  camera(index: number, yaw: number, pitch: number, position: V, rotation: Quaternion): V {
    return orbitCamera(this, index, yaw, pitch, position, rotation);
  }

  /** Whether something carries it, be it a wall or a post that isn't right below. Only upright helicopters hover. */
  protected get isResting(): boolean {
    const canHover = this.kind === 'heli' && uprightness(this) > 0;
    return !canHover && this.#stillSeconds >= REST.seconds;
  }

  #craft(): Craft {
    const { world, pos, heading, def } = this;
    const floor = world.landingHeight(pos.x, pos.z, pos.y);
    return { world, pos, heading, radius: def.radius, hull: hullBounds(def), floor };
  }

  #placeGroup(): void {
    this.group.position.copy(this.pos);
    this.group.rotation.set(this.pitch, this.heading, this.roll);
    this.group.updateMatrixWorld();
  }
}
