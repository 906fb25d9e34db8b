import { flatDistance, yawFromDir } from '#core/math.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';
import type { AiState } from '../ai/aiState.ts';
import { between, type NpcWorld, pickGoal } from '../ai/npcWorld.ts';
import type { Navigator } from '../navigator/navigator.ts';

/** A roaming goal is replaced after this many seconds, or within this many metres. */
const ROAM = { timeout: 60, arrival: 20 };
/** The height of the aim point above a vehicle, and below a character's eyes. */
const HULL_HEIGHT = 1.5;
const EYES_TO_CHEST = 0.5;

const eye = new V();
const point = new V();

/** The state of an NPC in a vehicle seat, and the helpers that seat policies share. */
export class SeatBrain {
  readonly ai: AiState;
  readonly c: Character;
  readonly world: NpcWorld;
  readonly v: Vehicle;
  /** The length of the current step, in seconds. */
  dt: number;
  target: Character | undefined;
  /** Seconds until the target is chosen again. */
  lookT = 0;
  burstT = 0;
  /** The jet pilot's state; and the seconds in it, or since the roaming goal was picked. */
  state: 'start' | 'hunt' | 'dive' | 'extend' = 'start';
  stateT = 0;
  /** A helicopter's angle around its target. */
  orbit: number;
  /** The height of the highest obstacle near a helicopter, and the seconds until it is looked for again. */
  obstacleTop = -Infinity;
  untilScan = 0;
  /** The direction of circling, and of steering in reverse: 1 or −1. */
  readonly side: number;
  /** Made for the first drive on the ground. */
  navi: Navigator | undefined;
  goalP: Vector3Like | undefined;
  /** The vehicle's heading in the last step of a drive. */
  lastHeading = 0;
  /** Seconds of reversing left. */
  reverseT = 0;

  constructor(ai: AiState) {
    const { c, world } = ai;
    if (!c.vehicle) throw new Error('The NPC is not in a vehicle');
    this.ai = ai;
    this.c = c;
    this.world = world;
    this.v = c.vehicle;
    this.dt = ai.dt;
    this.orbit = between(world, 0, 2 * Math.PI);
    this.side = world.random() < 0.5 ? -1 : 1;
  }

  /** The controller's target, if this seat sees it within range. */
  acquire(range: number, skip?: (candidate: Character) => boolean): Character | undefined {
    const { target } = this.ai;
    if (!target || !this.ai.targetAllowed(target) || skip?.(target)) return undefined;
    const isInRange = this.pointOf(target, point).distanceTo(this.#eye()) < range;
    return isInRange && this.world.lineOfSight(eye, point) ? target : undefined;
  }

  /** The current target, acquired anew about every `every` seconds. */
  retarget(every: number, range: number, skip?: (candidate: Character) => boolean): Character | undefined {
    this.lookT -= this.dt;
    if (this.lookT <= 0) {
      this.lookT = every * between(this.world, 0.8, 1.2);
      this.target = this.acquire(range, skip);
    }
    return this.target;
  }

  /** The point to shoot at on a character. */
  pointOf(target: Character, out: V): V {
    const { vehicle } = target;
    if (vehicle) return out.copy(vehicle.pos).setY(vehicle.pos.y + HULL_HEIGHT);
    return target.eyeWorld(out).setY(out.y - EYES_TO_CHEST);
  }

  /** Turns the seat's look and aim onto a point. */
  look(at: V, from = this.#eye()): void {
    const { c } = this;
    c.yaw = yawFromDir(at.x - from.x, at.z - from.z);
    c.pitch = Math.atan2(at.y - from.y, flatDistance(at, from));
    this.aimAt(at);
  }

  aimAt(at: Vector3Like): void {
    this.c.aimPoint = (this.c.aimPoint ?? new V()).copy(at);
  }

  /** Writes the point to aim at into `out`, so that a shell of this speed and gravity meets a moving target. */
  ballistic(at: V, from: V, speed: number, gravity: number, velocity: V, out: V): V {
    const flight = at.distanceTo(from) / speed;
    out.copy(velocity).multiplyScalar(flight).add(at);
    return out.setY(out.y + 0.5 * gravity * flight ** 2);
  }

  /** True for `on` seconds, then false for `off` seconds. */
  burst(on: number, off: number): boolean {
    this.burstT = (this.burstT + this.dt) % (on + off);
    return this.burstT < on;
  }

  /** Where to head when nothing is engaged: the given destination, or a goal that the mode picks. */
  goal(): Vector3Like | undefined {
    const { ai, goalP } = this;
    if (ai.vehicleGoal) return ai.vehicleGoal;
    if (!goalP || this.stateT > ROAM.timeout || flatDistance(goalP, this.v.pos) < ROAM.arrival) {
      this.goalP = pickGoal(this.world, this.c);
      this.stateT = 0;
    }
    return this.goalP;
  }

  #eye(): V {
    return this.v.seatEye(this.c.vseat ?? 0, eye);
  }
}
