import { V } from '#core/vector.ts';
import type { HitTarget } from '../../physics/physicsState.ts';
import type { BodyForm, CorpsePlacement, Surroundings } from './bodyForm.ts';
import { type CorpsePhysics, RigidForm } from './rigidForm.ts';
import {
  CORPSE_POINTS,
  type CorpsePose,
  mapPoints,
  measureLinks,
  POINT_NAMES,
  type PointName,
  type Points,
  relaxLinks,
} from './skeleton.ts';
import { type DeathPosture, startPoints, startVelocities } from './startPose.ts';
import { VerletForm } from './verletForm.ts';

export interface BodyWorld extends Surroundings {
  readonly effects: { burst(at: V, kind: 'blood', count: number, spread: number, up: number): void };
  readonly map: { heightAt(x: number, z: number): number };
  /** Absent if physics failed to start. */
  readonly physics?: CorpsePhysics | undefined;
}

/** In m/s per metre above the feet, by which a body that a vehicle knocks over is faster than the vehicle. */
const KNOCK_RATE = 2.5;
/** Newton seconds. */
const MAX_IMPULSE = 35;
const DEFAULT_IMPULSE = 4;
/** How quickly a point's share of an impulse falls off, per metre from the hit. */
const IMPULSE_FALLOFF = 3;
const MIN_DIRECTION_LENGTH_SQ = 1e-12;

/** In which a body is raised out of a slope without stretching it. */
const RAISING_PASSES = 10;

const impulse = new V();

/** The authoritative limp body of a corpse: it decides where the corpse lies and what bullets hit. */
export class CorpseBody {
  /** In world space. */
  readonly points: Points;
  /** What a shot or a blow hits. */
  readonly target: HitTarget = {
    def: { effect: 'blood' },
    hit: (point, direction, amount) => {
      this.#effects.burst(point, 'blood', 6, 2, 2);
      this.push(direction, amount, point);
    },
  };
  frozen = false;
  readonly #effects: BodyWorld['effects'];
  readonly #placement: CorpsePlacement;
  readonly #form: BodyForm;

  constructor(world: BodyWorld, placement: CorpsePlacement, posture: DeathPosture) {
    const { physics, effects } = world;
    this.#effects = effects;
    const velocities = startVelocities(posture);
    this.points = startPoints(posture);
    this.#raise(world);
    this.#placement = placement;
    this.#form =
      physics?.ready && !placement.boat
        ? new RigidForm(physics, world, placement, this.points, velocities, this.target)
        : new VerletForm(world, placement, this.points, velocities);
  }

  get sleeping(): boolean {
    return this.#form.sleeping;
  }

  get isStill(): boolean {
    return this.#form.isStill;
  }

  /** Spreads an impulse over the points, by mass and nearness to `point`. Returns false for an invalid one. */
  push(direction: V | undefined, strength = DEFAULT_IMPULSE, point?: V): boolean {
    if (!direction || !Number.isFinite(direction.lengthSq() + strength)) return false;
    if (direction.lengthSq() < MIN_DIRECTION_LENGTH_SQ || strength <= 0) return false;
    this.freeze(false);
    const weightOf = (name: PointName): number =>
      CORPSE_POINTS[name].mass / (1 + IMPULSE_FALLOFF * (point?.distanceTo(this.points[name]) || 0));
    const total = POINT_NAMES.reduce((sum, name) => sum + weightOf(name), 0);
    for (const name of POINT_NAMES) {
      const share = (Math.min(MAX_IMPULSE, strength) * weightOf(name)) / total;
      this.#form.applyImpulse(name, impulse.copy(direction).setLength(share));
    }
    return true;
  }

  /**
   * Makes a standing body fall ahead of the vehicle that hits it with this velocity in m/s. Otherwise it would lean on the
   * bonnet, upright, for as long as the vehicle gets faster.
   */
  knockOver({ x, z }: V): void {
    for (const name of POINT_NAMES) {
      const { mass, offset } = CORPSE_POINTS[name];
      const speed = Math.hypot(x, z) + KNOCK_RATE * offset[1];
      this.#form.applyImpulse(name, impulse.set(x, 0, z).setLength(mass * speed));
    }
  }

  update(dt: number): void {
    if (this.frozen) return;
    this.#form.update(dt);
    this.center(this.#placement.position);
  }

  /** A frozen body keeps its pose and costs nothing. */
  freeze(on: boolean): void {
    if (on === this.frozen) return;
    this.frozen = on;
    this.#form.freeze(on);
  }

  center(out: V): V {
    return out.copy(this.points.pelvis);
  }

  snapshot(): CorpsePose {
    return mapPoints((name) => this.points[name].toArray());
  }

  dispose(): void {
    this.#form.dispose();
  }

  /** Raises it out of slopes, which its level posture reaches into. */
  #raise({ map }: BodyWorld): void {
    const links = measureLinks(this.points);
    for (let pass = 0; pass < RAISING_PASSES; pass++) {
      for (const name of POINT_NAMES) {
        const point = this.points[name];
        point.y = Math.max(point.y, map.heightAt(point.x, point.z) + CORPSE_POINTS[name].radius);
      }
      relaxLinks(this.points, links);
    }
  }
}
