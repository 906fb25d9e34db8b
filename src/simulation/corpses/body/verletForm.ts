import { V } from '#core/vector.ts';
import { Matrix4 } from '#scene/three.ts';
import {
  type BodyForm,
  type CorpseBoat,
  type CorpsePlacement,
  FLOAT_DEPTH,
  keepInHull,
  MAX_SPEED,
  type Surroundings,
} from './bodyForm.ts';
import {
  CORPSE_POINTS,
  type Link,
  mapPoints,
  measureLinks,
  POINT_NAMES,
  type PointName,
  type Points,
  relaxLinks,
} from './skeleton.ts';
import { integrate, SLEEP_AFTER_SECONDS, StepAccumulator, VERLET_STEP_SECONDS } from './verlet.ts';

/** m/s². */
const GRAVITY = 9.8;
const DAMPING = 0.97;
const RELAXATION_PASSES = 5;
/** Metres that a point stays above its floor. */
const POINT_RADIUS = 0.08;
/** The sum of squared velocities, in metres per step, below which the body rests. */
const REST_MOTION = 1e-5;

const carry = new Matrix4();
const scratch = new V();
const up = new V();

/** Simulates a corpse without the physics engine: when that is off, and aboard a boat. */
export class VerletForm implements BodyForm {
  readonly #world: Surroundings;
  readonly #placement: CorpsePlacement;
  readonly #points: Points;
  readonly #previous: Points;
  readonly #links: readonly Link[];
  readonly #steps = new StepAccumulator();
  /** From world space to the boat's, as of the last update. */
  readonly #toBoat = new Matrix4();
  #stillSeconds = 0;

  constructor(world: Surroundings, placement: CorpsePlacement, points: Points, velocities: Points) {
    this.#world = world;
    this.#placement = placement;
    this.#points = points;
    this.#previous = mapPoints((name) =>
      points[name].clone().addScaledVector(velocities[name], -VERLET_STEP_SECONDS),
    );
    this.#links = measureLinks(points);
    if (placement.boat) this.#toBoat.copy(frameOf(placement.boat)).invert();
  }

  get sleeping(): boolean {
    return this.#stillSeconds > SLEEP_AFTER_SECONDS;
  }
  get isStill(): boolean {
    return this.sleeping;
  }

  update(dt: number): void {
    this.#rideBoat();
    const { boat, floating } = this.#placement;
    if (this.sleeping && !boat && !floating) return;
    for (let steps = this.#steps.advance(dt); steps > 0; steps--) this.#step(boat);
  }

  applyImpulse(name: PointName, impulse: V): void {
    const [point, previous] = [this.#points[name], this.#previous[name]];
    const velocity = scratch
      .subVectors(point, previous)
      .addScaledVector(impulse, VERLET_STEP_SECONDS / CORPSE_POINTS[name].mass)
      .clampLength(0, MAX_SPEED * VERLET_STEP_SECONDS);
    previous.subVectors(point, velocity);
    this.#stillSeconds = 0;
  }

  freeze(): void {}

  dispose(): void {}

  /** Moves the body along with its boat, or lets go of a boat that sinks. */
  #rideBoat(): void {
    const { boat } = this.#placement;
    if (!boat) return;
    if (!boat.afloat) {
      this.#placement.boat = undefined;
      this.#stillSeconds = 0;
      return;
    }
    const frame = frameOf(boat);
    carry.multiplyMatrices(frame, this.#toBoat);
    this.#toBoat.copy(frame).invert();
    for (const name of POINT_NAMES) {
      this.#points[name].applyMatrix4(carry);
      this.#previous[name].applyMatrix4(carry);
    }
  }

  #step(boat: CorpseBoat | undefined): void {
    const points = this.#points;
    let motion = 0;
    // Aboard, gravity pulls straight at the deck, or the body would slide about with every wave.
    if (boat) up.setFromMatrixColumn(boat.group.matrixWorld, 1);
    else up.set(0, 1, 0);
    for (const name of POINT_NAMES) {
      motion += integrate(points[name], this.#previous[name], DAMPING, 0);
      points[name].addScaledVector(up, -GRAVITY * VERLET_STEP_SECONDS ** 2);
    }
    for (let pass = 0; pass < RELAXATION_PASSES; pass++) {
      relaxLinks(points, this.#links);
      for (const name of POINT_NAMES) {
        if (boat) this.#keepOnDeck(points[name], boat);
        else this.#keepAboveGround(points[name]);
      }
    }
    this.#stillSeconds = motion < REST_MOTION ? this.#stillSeconds + VERLET_STEP_SECONDS : 0;
  }

  #keepOnDeck(point: V, boat: CorpseBoat): void {
    point.applyMatrix4(this.#toBoat);
    point.y = Math.max(point.y, boat.type.deckY + POINT_RADIUS);
    keepInHull(point, boat);
    point.applyMatrix4(boat.group.matrixWorld);
  }

  #keepAboveGround(point: V): void {
    const floor = this.#world.landingHeight(point.x, point.z, point.y);
    const water = this.#world.waveHeight(point.x, point.z);
    const isWet = water - floor > FLOAT_DEPTH;
    point.y = Math.max(point.y, isWet ? water : floor + POINT_RADIUS);
    if (isWet) this.#placement.floating = true;
    this.#world.pushOut(point);
  }
}

function frameOf({ group }: CorpseBoat): Matrix4 {
  group.updateWorldMatrix(true, false);
  return group.matrixWorld;
}
