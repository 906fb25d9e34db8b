import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import { G, GROUPS, trunkGroups } from '../../physics/collisionGroups.ts';
import type { Engine, EngineWorld, ImpulseJoint, RigidBody } from '../../physics/engine.ts';
import type { HitTarget } from '../../physics/physicsState.ts';
import {
  type BodyForm,
  type CorpsePlacement,
  FLOAT_DEPTH,
  MAX_SPEED,
  type Surroundings,
} from './bodyForm.ts';
import {
  CORPSE_POINTS,
  mapPoints,
  measureLinks,
  POINT_NAMES,
  type PointName,
  type Points,
} from './skeleton.ts';

export interface CorpsePhysics {
  readonly R: Engine;
  readonly rw: EngineWorld;
  /** The seconds that it has yet to simulate: less than a fixed step. */
  readonly acc: number;
  /** False once the engine's memory has been freed. */
  readonly ready: boolean;
}

/** Solver iterations, beyond the usual ones, that keep the links from stretching under load. */
const LINK_ITERATIONS = 4;
/** In N/m and N·s/m. */
const SPRING = { stiffness: 1800, damping: 100 };
/** Likewise, between the neck and the feet, until it lies: it unfolds a body that falls forward onto its own legs. */
const UNFOLDING = { stiffness: 300, damping: 60, length: 1.37 };
/** The longest that a link can get, as a multiple of its rest length. */
const MAX_STRETCH = 1.05;
/** A damped spring towards the water surface, per kilogram, which acts up to `reach` metres above it. */
const BUOYANCY = { stiffness: 30, damping: 6, reach: 0.08 };
/** The fraction of its horizontal speed that a floating point keeps per second. */
const WATER_DRAG_PER_SECOND = 0.99 ** 60;
/** Metres from a vehicle's radius within which a corpse may touch it. */
const VEHICLE_MARGIN = 3;
/**
 * Metres above a vehicle's ground. What is lower may be under it and would lift its wheels, so its dominance group is below
 * the vehicle's.
 */
const UNDERBODY = 0.6;
const CENTRE = { x: 0, y: 0, z: 0 };
/** The joint axis that stands for the distance between the anchors. */
const DISTANCE_AXIS = 0;
/** m/s. */
const STILL_SPEED = 0.1;
/** Per second. */
const LINEAR_DAMPING = 0.5;
/** Damps a body that is slower than `speed` (m/s) everywhere: its hips would rock for seconds and keep it awake. */
const SETTLING = { speed: 0.4, linearDamping: 5 };
const FRICTION = 0.7;
/** Metres of air below the hips from which a body falls or hangs: while it moves, more than when it stands. */
const HANGING_HEIGHT = { moving: 1, resting: 0.5 };
const DOWN = { x: 0, y: -1, z: 0 };

/** What lies on other corpses, or beside them. With limbs as well, two that fall together would get entangled. */
const TRUNK: ReadonlySet<PointName> = new Set(['head', 'neck', 'pelvis']);
/** Metres between bodies that would start in exactly the same place, and so have no direction to part in. */
const SPREAD = 0.002;
/** How many corpses each engine world has had. */
const counts = new WeakMap<EngineWorld, number>();

const velocity = new V();
const local = new V();

/** Simulates a corpse in the physics engine: a ball per point, and a spring of limited length per link. */
export class RigidForm implements BodyForm {
  sleeping = false;
  isStill = false;
  #isAfloat = false;
  #isSettling = false;
  #isHanging = false;
  #isUnder = false;
  #maxSpeed = MAX_SPEED;
  readonly #physics: CorpsePhysics;
  readonly #world: Surroundings;
  readonly #placement: CorpsePlacement;
  readonly #points: Points;
  readonly #bodies: Readonly<Record<PointName, RigidBody>>;
  #unfolding: readonly ImpulseJoint[];

  /** `target` is what raycasts find on each ball. */
  constructor(
    physics: CorpsePhysics,
    world: Surroundings,
    placement: CorpsePlacement,
    points: Points,
    velocities: Points,
    target: HitTarget,
  ) {
    this.#physics = physics;
    this.#world = world;
    this.#placement = placement;
    this.#points = points;
    const count = counts.get(physics.rw) ?? 0;
    counts.set(physics.rw, count + 1);
    const trunk = trunkGroups(count);
    this.#bodies = mapPoints((name) => {
      points[name].x += SPREAD * (count % 8);
      const body = createBall(
        physics,
        name,
        points[name],
        velocities[name],
        TRUNK.has(name) ? trunk : GROUPS.corpse,
      );
      body.userData = { ...target, body, corpse: placement };
      return body;
    });
    const { R, rw } = physics;
    for (const { a, b, len } of measureLinks(points)) {
      const spring = R.JointData.spring(len, SPRING.stiffness, SPRING.damping, CENTRE, CENTRE);
      const { handle } = rw.createImpulseJoint(spring, this.#bodies[a], this.#bodies[b], true);
      // With a limit, the spring is a rope as well. Two joints would take the solver a third longer.
      rw.impulseJoints.raw.jointSetLimits(handle, DISTANCE_AXIS, 0, len * MAX_STRETCH);
    }
    const { length, stiffness, damping } = UNFOLDING;
    const unfolding = R.JointData.spring(length, stiffness, damping, CENTRE, CENTRE);
    this.#unfolding = [this.#bodies.footL, this.#bodies.footR].map((foot) =>
      rw.createImpulseJoint(unfolding, this.#bodies.neck, foot, true),
    );
    // One that runs over it may throw it faster than the speed limit.
    this.#meetVehicles();
  }

  update(dt: number): void {
    const wasSleeping = this.sleeping;
    // Jointed bodies form one island, so they sleep and wake together.
    this.sleeping = this.#bodies.pelvis.isSleeping();
    if (wasSleeping && this.sleeping) return;
    let fastest = 0;
    let isAfloat = true;
    for (const name of POINT_NAMES) {
      const body = this.#bodies[name];
      const point = this.#points[name];
      fastest = Math.max(fastest, limitSpeed(body, this.#maxSpeed));
      body.translation(point);
      isAfloat = this.#float(body, point, dt) && isAfloat;
      // As vehicles are drawn, one of which may carry it.
      point.addScaledVector(velocity, this.#physics.acc);
    }
    this.isStill = fastest <= STILL_SPEED;
    if (isAfloat !== this.#isAfloat) this.#setAfloat(isAfloat);
    const isSettling = fastest < SETTLING.speed && !isAfloat;
    if (isSettling !== this.#isSettling) this.#setSettling(isSettling);
    const isHanging = this.#hangs();
    if (isHanging !== this.#isHanging) this.#setHanging(isHanging);
    this.#meetVehicles();
  }

  applyImpulse(name: PointName, impulse: V): void {
    const body = this.#bodies[name];
    body.applyImpulse(impulse, true);
    limitSpeed(body, this.#maxSpeed);
    this.sleeping = false;
    this.isStill = false;
  }

  freeze(on: boolean): void {
    const { Fixed, Dynamic } = this.#physics.R.RigidBodyType;
    for (const name of POINT_NAMES) {
      const body = this.#bodies[name];
      body.setBodyType(on ? Fixed : Dynamic, !on);
      // A vehicle would crash into what is fixed.
      const collider = body.collider(0);
      const groups = collider.collisionGroups();
      collider.setCollisionGroups(on ? groups & ~G.VEHICLE : groups | G.VEHICLE);
    }
  }

  /** Removing a body also removes its joints. */
  dispose(): void {
    const { rw, ready } = this.#physics;
    if (!ready) return;
    for (const body of Object.values(this.#bodies)) if (body.isValid()) rw.removeRigidBody(body);
  }

  /** Water lifts every point, so the links carry no load. Floating corpses never sleep, so their links must cost little. */
  #setAfloat(isAfloat: boolean): void {
    this.#isAfloat = isAfloat;
    for (const name of POINT_NAMES)
      this.#bodies[name].setAdditionalSolverIterations(isAfloat ? 0 : LINK_ITERATIONS);
  }

  #setSettling(isSettling: boolean): void {
    this.#isSettling = isSettling;
    for (const joint of this.#unfolding) this.#physics.rw.removeImpulseJoint(joint, false);
    this.#unfolding = [];
    for (const name of POINT_NAMES)
      this.#bodies[name].setLinearDamping(isSettling ? SETTLING.linearDamping : LINEAR_DAMPING);
  }

  #hangs(): boolean {
    const { R, rw } = this.#physics;
    // One that slips off slips all the way.
    const height = this.#isSettling || this.#isHanging ? HANGING_HEIGHT.resting : HANGING_HEIGHT.moving;
    const ray = new R.Ray(this.#points.pelvis, DOWN);
    return rw.castRay(ray, height, true, undefined, GROUPS.corpse) === null;
  }

  /** Lets it slip off an edge that it would hang from by its neck or its feet. */
  #setHanging(isHanging: boolean): void {
    this.#isHanging = isHanging;
    const { Average, Min } = this.#physics.R.CoefficientCombineRule;
    for (const name of POINT_NAMES) {
      const collider = this.#bodies[name].collider(0);
      collider.setFriction(isHanging ? 0 : FRICTION);
      collider.setFrictionCombineRule(isHanging ? Min : Average);
      // What it touches already would keep the old friction.
      collider.setShape(collider.shape);
    }
  }

  /** Keeps it from braking a vehicle that runs over it, or is faster than the speed limit. */
  #meetVehicles(): void {
    this.#maxSpeed = MAX_SPEED;
    let isUnder = false;
    for (const vehicle of this.#world.vehicles) {
      const { x, y, z } = vehicle.toLocal(this.#points.pelvis, local);
      if (Math.hypot(x, y, z) > (vehicle.def.radius ?? 0) + VEHICLE_MARGIN) continue;
      this.#maxSpeed = Math.max(this.#maxSpeed, MAX_SPEED + vehicle.speed());
      isUnder ||= y < UNDERBODY;
    }
    if (isUnder === this.#isUnder) return;
    this.#isUnder = isUnder;
    for (const name of POINT_NAMES) this.#bodies[name].setDominanceGroup(isUnder ? -1 : 0);
  }

  /** Lets water act on a point whose speed is in `velocity`. Returns whether it does. */
  #float(body: RigidBody, { x, y, z }: V, dt: number): boolean {
    const surface = this.#world.waveHeight(x, z);
    if (y >= surface + BUOYANCY.reach || surface - this.#world.landingHeight(x, z, y) <= FLOAT_DEPTH)
      return false;
    const drag = WATER_DRAG_PER_SECOND ** dt;
    const upward = PHYSICS.bodyGravity + BUOYANCY.stiffness * (surface - y) - BUOYANCY.damping * velocity.y;
    velocity.x *= drag;
    velocity.y += Math.max(0, upward) * dt;
    velocity.z *= drag;
    body.setLinvel(velocity, true);
    this.#placement.floating = true;
    this.sleeping = false;
    return true;
  }
}

function createBall({ R, rw }: CorpsePhysics, name: PointName, at: V, speed: V, groups: number): RigidBody {
  const { radius, mass } = CORPSE_POINTS[name];
  const body = rw.createRigidBody(
    R.RigidBodyDesc.dynamic()
      .setTranslation(at.x, at.y, at.z)
      .setLinvel(speed.x, speed.y, speed.z)
      .setLinearDamping(LINEAR_DAMPING)
      .setAngularDamping(1)
      .lockRotations()
      .setAdditionalSolverIterations(LINK_ITERATIONS)
      .setCcdEnabled(true),
  );
  const ball = R.ColliderDesc.ball(radius).setMass(mass).setFriction(FRICTION).setRestitution(0);
  rw.createCollider(ball.setCollisionGroups(groups), body);
  return body;
}

/** Reads the body's `velocity`, and returns the speed that it had. */
function limitSpeed(body: RigidBody, max: number): number {
  body.linvel(velocity);
  const speed = velocity.length();
  if (!(speed <= max))
    body.setLinvel(Number.isFinite(speed) ? velocity.setLength(max) : velocity.set(0, 0, 0), true);
  return speed;
}
