import type { BoatSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import type { BoatType } from '#content/stock/boats.ts';
import { clamp } from '#core/math.ts';
import type { PlainRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Material, Object3D } from '#scene/three.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { leaveSinkingBoat } from '../../characters/movement/boats.ts';
import { MAX_DAMAGE } from '../../endlessDamage.ts';
import type { RigidBody } from '../../physics/engine.ts';
import { exitSpot } from '../base/exitSpot.ts';
import { fromHullSpace, mountModel, toHullSpace } from '../base/hullModel.ts';
import { removeHull } from '../base/removeHull.ts';
import type { BoatColors, VehicleWorld } from '../base/vehicleState.ts';
import { animateParts, float, sail } from './boatMotion.ts';
import type { BoatSeat, BoatState } from './boatState.ts';
import { clampToDeck, climbSpot, hullRadius, inHull, landingSpot, pushFromCircle, pushOut } from './deck.ts';

/** The fraction of its weight with which a boat sinks in water. In free fall, it would be out of sight in half a second. */
const SINKING_WEIGHT = 0.045;
/** Metres above its floating height from which a sinking boat is out of the water. */
const DRY_HEIGHT = 0.3;

/**
 * A floating hull. Unlike a vehicle's crew, its passengers stay visible, and walk or sit in its local space: +Z towards
 * the bow, +X to the left, with the origin at the floating height.
 */
export class Boat implements BoatState {
  readonly world: VehicleWorld;
  /** The network id, which replication adds as soon as it is in a world. */
  declare readonly netId: number;
  /** Overrides the mode's boat controller. */
  vehicleController: string | undefined;
  /** The controller's persistent state. */
  controllerState: PlainRecord = {};
  readonly typeId: string;
  readonly colors: BoatColors;
  /** This boat's own copy of its definition. */
  readonly type: BoatSpec;
  readonly hullRadius: number;
  readonly parts: Readonly<Record<string, Object3D>>;
  readonly anchors: Readonly<Record<string, Object3D>>;
  readonly sharedGeometry: boolean;
  readonly ownedMaterials: Set<Material>;
  /** Seconds. */
  animationTime = 0;
  readonly group: Object3D;
  maxHp: number;
  hp: number;
  x: number;
  z: number;
  heading: number;
  /** m/s; negative astern. */
  speed = 0;
  /** The helm's request for this step, −1 to 1. Positive steering turns left. */
  throttle = 0;
  steer = 0;
  sinking = false;
  /** Seconds since it began to sink, and the side that it rolls to. */
  sinkT = 0;
  sinkDir: 1 | -1 = 1;
  removed = false;
  /** Includes the dead. */
  readonly passengers = new Set<CharacterState>();
  readonly seats: readonly BoatSeat[];
  /** The map's own boats have none. */
  team: string | undefined;
  physicsBody: RigidBody | undefined;
  /** While a tool holds its body, the controller is suspended. */
  gravityHeld = false;
  /** The id of the participant who spawned it. */
  sandboxOwner: number | undefined;
  /** Whether this is a replica of a server's boat. */
  remote?: boolean;

  constructor(world: VehicleWorld, typeId: string, colors: BoatColors, x: number, z: number, heading = 0) {
    const type = world.vehicleDefinitions.get(typeId);
    if (type.kind !== 'boat') throw new Error(`Not a boat type: ${typeId}`);
    this.world = world;
    this.typeId = typeId;
    this.colors = { ...colors };
    this.type = type;
    this.hullRadius = hullRadius(type.hull);
    const built =
      world.vehicleDefinitions.instance(typeId) ?? world.presentation.boat(type as BoatType, this.colors);
    const model = mountModel(world.scene, { parts: {}, anchors: {}, ...built });
    this.parts = model.parts;
    this.anchors = model.anchors;
    this.sharedGeometry = model.sharedGeometry;
    this.ownedMaterials = model.ownedMaterials;
    this.group = model.group;
    this.maxHp = type.hp;
    this.hp = type.hp;
    this.x = x;
    this.z = z;
    this.heading = heading;
    this.seats = type.seats.map(({ helm, eye, pos, standSpot }, index) => ({
      boat: this,
      index,
      helm,
      eye,
      pos: new V(...pos),
      standSpot: new V(...standSpot),
      occupant: undefined,
      meshes: ('seatMeshes' in built && built.seatMeshes[index]) || [],
    }));
    this.updatePose(0);
  }

  get kind(): 'boat' {
    return 'boat';
  }
  get pos(): V {
    return this.group.position;
  }
  get health(): number {
    return this.hp;
  }
  set health(points: number) {
    this.hp = points;
  }
  get maxHealth(): number {
    return this.maxHp;
  }
  set maxHealth(points: number) {
    this.maxHp = points;
  }
  get alive(): boolean {
    return this.afloat;
  }
  get afloat(): boolean {
    return !this.sinking && !this.removed;
  }
  get helm(): BoatSeat | undefined {
    return this.seats.find(({ helm }) => helm);
  }
  get driver(): CharacterState | undefined {
    return this.helm?.occupant;
  }

  forward(out: V): V {
    return out.set(Math.sin(this.heading), 0, Math.cos(this.heading));
  }
  /** The boat's +X axis. */
  right(out: V): V {
    return out.set(Math.cos(this.heading), 0, -Math.sin(this.heading));
  }
  velocity(out: V): V {
    return this.forward(out).multiplyScalar(this.speed);
  }
  /** The velocity of its deck at a point in the world: while it turns, the bow and the stern also move sideways. */
  velocityAt(point: V, out: V): V {
    return this.physicsBody ? out.copy(this.physicsBody.velocityAtPoint(point)) : this.velocity(out);
  }

  /** Sets the helm's request for one step. */
  drive(throttle: number, steer: number): void {
    this.throttle = clamp(throttle, -1, 1);
    this.steer = clamp(steer, -1, 1);
  }

  update(dt: number): void {
    if (this.removed) return;
    this.animateParts(dt);
    if (this.world.physics?.driveVehicle(this, dt)) this.#advanceSinking(dt);
    else {
      sail(this, dt);
      this.updatePose(dt);
    }
    this.drive(0, 0);
  }
  animateParts(dt: number): void {
    animateParts(this, dt);
  }
  /** Floats the model on the waves. */
  updatePose(dt: number): void {
    this.#advanceSinking(dt);
    if (!this.removed) float(this);
  }

  damage(amount: number, point?: V): void {
    if (!this.afloat || this.remote || !(amount >= 0)) return;
    this.hp = Math.max(0, this.hp - Math.min(amount, MAX_DAMAGE));
    if (point) this.world.effects.burst(point, 'wood', 9, 3.5, 3);
    if (this.hp === 0) this.sink();
  }

  sink(): void {
    if (!this.afloat || this.remote) return;
    this.sinking = true;
    this.sinkDir = this.world.random() < 0.5 ? 1 : -1;
    for (const passenger of this.passengers) leaveSinkingBoat(passenger, this);
  }

  /** Takes the boat out of the world, with whoever is still aboard. */
  remove(): void {
    removeHull(this, () => {
      // The world disposes of removed characters, and so of their models.
      for (const passenger of this.passengers) {
        passenger.removed = true;
        passenger.model.group.removeFromParent();
      }
    });
  }
  /** The same as `remove`, for code that handles vehicles and boats alike. */
  dispose(): void {
    this.remove();
  }

  toLocal(point: V, out: V): V {
    return toHullSpace(this.group, point, out);
  }
  toWorld(local: V, out: V): V {
    return fromHullSpace(this.group, local, out);
  }
  /** Whether a point in boat space is inside the hull. The space above the deck is open to those aboard. */
  inHull(local: V, fromAboard = false): boolean {
    return inHull(this, local, fromAboard);
  }
  clampToDeck(local: V, out: V): V {
    return clampToDeck(this, local, out);
  }
  /** Where a passenger who goes ashore stands, or enters the water. */
  exitSpot(): V {
    const { world, pos, heading, type } = this;
    const { radius, hull } = type;
    // Over the gunwale: a pier is higher than the water, by more or less with the waves.
    return exitSpot({ world, pos, heading, radius, hull, floor: pos.y + hull.maxY });
  }
  /** Where a character falling at the point lands on deck. */
  landingSpot(point: V): V | undefined {
    return landingSpot(this, point);
  }
  /** Where a character at the point climbs aboard. */
  climbSpot(point: V): V | undefined {
    return climbSpot(this, point);
  }
  /** Pushes the hull out of a static circle, and slows the boat. */
  pushFromCircle(x: number, z: number, radius: number): void {
    pushFromCircle(this, x, z, radius);
  }
  /** Pushes a swimmer's position out through the nearer side. A sinking boat no longer stands in the way. */
  pushOut(point: V): void {
    if (this.afloat) pushOut(this, point);
  }

  #advanceSinking(dt: number): void {
    if (!this.sinking) return;
    const height = this.pos.y - this.type.floatOffset - this.world.waveHeight(this.x, this.z);
    this.physicsBody?.setGravityScale(height < DRY_HEIGHT ? SINKING_WEIGHT : 1, true);
    this.sinkT += dt;
    if (this.sinkT > this.type.sinkDuration) this.remove();
  }
}
