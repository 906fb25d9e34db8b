import { holdFractions, type NumberField } from '#core/holdFractions.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { seesEyes } from '../../rays/lineOfSight.ts';
import { BASE_PROFILE, type NpcProfile } from '../../roles/profile.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';
import type { Boat } from '../../vehicles/boat/boat.ts';
import type { ActionController, RouteOptions } from '../actions/actionController.ts';
import { createControllerHost, type TaskSystem } from '../actions/createControllerHost.ts';
import { resetNpcInput } from '../actions/npcInput.ts';
import { releaseNpcController } from '../actions/releaseNpcController.ts';
import { Navigator } from '../navigator/navigator.ts';
import { Perception } from '../perception/perception.ts';
import { VehicleBrain } from '../vehicles/vehicleBrain.ts';
import { type AdvanceOptions, advanceToward } from './advance.ts';
import type { AdvancePlan, AiState, FightMode, LastSeen } from './aiState.ts';
import { attack, beginAttack, fireAtVisibleTarget, useItemOn } from './attack.ts';
import { inBoat, steerToward, swim, walkTo } from './boats.ts';
import { fetchWeapon } from './fetchWeapon.ts';
import { onFoot } from './fightOnFoot.ts';
import { leaveWithPlayer, patrol, rideAlong, search, strollAround } from './idle.ts';
import { makeWay } from './makeWay.ts';
import { between, type NpcWorld } from './npcWorld.ts';
import type { Sighting, Squad } from './squad.ts';
import { think } from './think.ts';
import { avoidStrafing, face, keepClear, moveToward } from './walking.ts';
import { manageWeapons, maxRange, preferredRange } from './weapons.ts';

/** What the base controller reads of a mode's policy. */
interface ControllerPolicy {
  enabled?(): unknown;
  decide?(dt: number): unknown;
  validTarget?(target: Character): unknown;
}

const FRACTIONS: readonly NumberField<AIController>[] = ['timer', 'modeFor', 'nextShot', 'searchT'];
const SQUAD_SPREAD_METRES = 2.5;

const eye = new V();
const targetEye = new V();

/**
 * The base of every NPC's controller. It acts only as a player can: through the character's input, facing and actions.
 * All of its work runs as tasks; its own behaviour, the legacy step, is the task with the lowest priority.
 */
export class AIController implements AiState, ActionController {
  readonly c: Character;
  readonly world: NpcWorld;
  readonly navi: Navigator;
  perception: Perception;
  readonly controllerHost: TaskSystem['host'];
  readonly actionRegistry: TaskSystem['registry'];
  readonly targetScope: TaskSystem['targets'];
  /** Supplied by subclasses. */
  readonly profile?: NpcProfile | undefined;
  readonly policy?: ControllerPolicy | undefined;
  readonly enabled?: (() => unknown) | undefined;
  readonly validTarget?: ((target: Character) => unknown) | undefined;

  dt = 1 / 60;
  released = false;
  releasing = false;
  squad: Squad;
  readonly offset: AiState['offset'];
  target: Character | undefined;
  memory: Sighting | undefined;
  lastSeen: LastSeen | undefined;
  searchT = 0;
  mode: FightMode = 'approach';
  timer = 0;
  modeFor = 0;
  burstLeft = 0;
  nextShot = 0;
  outOfReachUntil = 0;
  detourUntil = 0;
  side: number;
  wander: number;
  stroll: V | undefined;
  staysNearby = false;
  home: V | undefined;
  pause: number;
  followingPath = false;
  readonly pathDirection = new V();
  readonly blockedStrafe = { side: 0, until: 0 };
  readonly stepAside = { direction: new V(), until: 0 };
  advancePlan: AdvancePlan | undefined;
  rideT: number;
  rideWith: Vehicle | undefined;
  ride: AiState['ride'];
  vehicleGoal: Vector3Like | undefined;
  vehicleBrain: VehicleBrain | undefined;

  #lastStrafe = 0;
  readonly #propose: () => void;
  /** The last line-of-sight test. Perception, tasks and attacks all ask for it in one step. */
  readonly #sight = { tick: -1, id: -1, isClear: false };

  constructor(c: Character, world: NpcWorld, { squad }: { readonly squad?: Squad | undefined } = {}) {
    this.c = c;
    this.world = world;
    this.squad = squad ?? { goal: undefined, since: 0 };
    const spread = (): number => between(world, -SQUAD_SPREAD_METRES, SQUAD_SPREAD_METRES);
    this.offset = { x: spread(), z: spread() };
    this.side = world.random() < 0.5 ? -1 : 1;
    this.wander = between(world, 0, 10);
    this.pause = between(world, 0, 3);
    this.rideT = world.random();
    this.navi = new Navigator(world, c, world.navigationFor(c), { actor: c });
    this.perception = new Perception(BASE_PROFILE, () => world.findTarget(c), world.random);
    const { host, registry, targets, proposeLegacyTask } = createControllerHost(this);
    this.controllerHost = host;
    this.actionRegistry = registry;
    this.targetScope = targets;
    // The host doesn't call it while the NPC is disabled.
    this.#propose = () => {
      world.guard.watch('An NPC policy', this.policy?.decide?.(this.dt));
      proposeLegacyTask();
    };
    holdFractions<AIController>(this, FRACTIONS);
  }

  get dead(): boolean {
    return !this.c.alive;
  }
  get weapon(): Character['item']['def'] {
    return this.c.item.def;
  }
  get preferredRange(): number {
    return preferredRange(this.c);
  }
  get maxRange(): number {
    return maxRange(this.c);
  }

  update(dt: number): void {
    const { c, world } = this;
    this.#lastStrafe = Math.sign(c.input.moveX);
    resetNpcInput(c);
    this.dt = dt;
    this.followingPath = false;
    if (c.alive && world.playing && !this.released) {
      this.timer += dt;
      try {
        this.observe(dt);
      } catch (failure) {
        world.guard.report('The perception of an NPC', failure);
        this.controllerHost.clear('perception-exception');
        return;
      }
    }
    this.controllerHost.tick(dt, this.#propose);
  }

  observe(dt: number): void {
    const before = this.target;
    this.perception.update(this, dt);
    if (!this.targetAllowed(this.target)) this.target = undefined;
    if (!before || this.target || !this.memory) return;
    const { x, y, z } = this.memory.point;
    this.lastSeen = { x, y, z, t: 0 };
    // It may have strafed behind a corner, and would do so again each time that it steps out.
    if (before.alive && this.#lastStrafe !== 0) avoidStrafing(this, this.#lastStrafe);
  }

  sees(target: Character): boolean {
    const { c, world } = this;
    const sight = this.#sight;
    if (sight.tick !== world.tick || sight.id !== target.id) {
      sight.tick = world.tick;
      sight.id = target.id;
      sight.isClear = seesEyes(world, c.eyeWorld(eye), target.eyeWorld(targetEye));
    }
    return sight.isClear;
  }

  /** Whether the character may still be fought and is in sight. */
  targetAllowed(target: Character | undefined): boolean {
    if (!target?.alive || target.removed || !this.world.hasCharacter(target)) return false;
    return (
      this.validTarget?.(target) !== false &&
      this.policy?.validTarget?.(target) !== false &&
      this.sees(target)
    );
  }

  runLegacy(dt: number): void {
    if (this.c.inVehicle) {
      this.vehiclePolicy(dt);
      leaveWithPlayer(this);
      // Either may have left the vehicle.
      if (this.c.inVehicle) this.ensureVehicleBrain().update(dt);
      return;
    }
    this.#dropVehicleBrain();
    this.think(dt);
    if (this.c.state === 'ground') this.keepClear();
  }

  /** Called before the vehicle brain, on every step in a vehicle. */
  vehiclePolicy(_dt: number): void {}

  /** The brain for the vehicle that the character sits in now. */
  ensureVehicleBrain(): VehicleBrain {
    if (this.vehicleBrain?.v !== this.c.vehicle) this.#dropVehicleBrain();
    this.vehicleBrain ??= this.makeVehicleBrain();
    return this.vehicleBrain;
  }

  makeVehicleBrain(): VehicleBrain {
    return new VehicleBrain(this);
  }

  #dropVehicleBrain(): void {
    this.vehicleBrain?.dispose();
    this.vehicleBrain = undefined;
  }

  release(): void {
    releaseNpcController(this, [
      () => this.controllerHost.release(),
      () => this.#dropVehicleBrain(),
      () => this.navi.stop(),
    ]);
  }

  setMode(mode: FightMode, duration = 0): void {
    this.mode = mode;
    this.timer = 0;
    this.modeFor = duration;
  }

  // The shared NPC operations. Each is documented where it is implemented.
  think(dt: number): void {
    think(this, dt);
  }
  manageWeapons(distance?: number): void {
    manageWeapons(this, distance);
  }
  fetchWeapon(radius?: number): boolean {
    return fetchWeapon(this, radius);
  }
  beginAttack(): void {
    beginAttack(this);
  }
  attack(dt: number, target: Character, point: V, distance: number): boolean {
    return attack(this, dt, target, point, distance);
  }
  useItemOn(target: Character, point: V): boolean {
    return useItemOn(this, target, point);
  }
  fireAtVisibleTarget(dt = this.dt): boolean {
    return fireAtVisibleTarget(this, dt);
  }
  onFoot(dt: number, target: Character, point: V): void {
    onFoot(this, dt, target, point);
  }
  inBoat(dt: number, target: Character, point: V): void {
    inBoat(this, dt, target, point);
  }
  face(point: Vector3Like): void {
    face(this.c, point);
  }
  moveToward(x: number, z: number, options?: RouteOptions): boolean {
    return moveToward(this, x, z, options);
  }
  advanceToward(goal: Vector3Like, options?: AdvanceOptions): boolean {
    return advanceToward(this, goal, options);
  }
  makeWay(walker: Character): boolean {
    return makeWay(this, walker);
  }
  keepClear(): void {
    keepClear(this);
  }
  patrol(dt: number): void {
    patrol(this, dt);
  }
  strollAround(dt: number): void {
    strollAround(this, dt);
  }
  search(dt: number): boolean {
    return search(this, dt);
  }
  rideAlong(dt: number): boolean {
    return rideAlong(this, dt);
  }
  walkTo(spot: V): boolean {
    return walkTo(this.c, spot);
  }
  steerToward(boat: Boat, point: V): void {
    steerToward(this, boat, point);
  }
  swim(): void {
    swim(this);
  }
  idleAround(dt: number): void {
    if (this.world.mode?.patrols) this.patrol(dt);
    else this.strollAround(dt);
  }
}
