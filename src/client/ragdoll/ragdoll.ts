import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Matrix4, type Object3D, Quaternion } from '#scene/three.ts';
import {
  type CorpsePose,
  type Link,
  mapPoints,
  measureLinks,
  POINT_NAMES,
  type Points,
} from '#simulation/corpses/body/skeleton.ts';
import {
  SLEEP_AFTER_SECONDS,
  StepAccumulator,
  VERLET_STEP_SECONDS,
} from '#simulation/corpses/body/verlet.ts';
import type { RagdollEnv, VisualRagdoll } from '#simulation/corpses/ragdoll.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { createBoxFigure, pivotPoints, type RagdollFigure } from './boxFigure.ts';
import { retarget, standingHeight } from './retarget.ts';
import { stepRagdoll } from './stepRagdoll.ts';

/** The sum of squared velocities, in metres per step, below which the body rests. */
const REST_MOTION = 1e-6;
/** The fraction of a push that reaches every point, and how quickly the rest falls off per metre. */
const PUSH = { base: 0.35, falloff: 2 };

/** The `standingHeight` in metres below which a body counts as lying. */
const LYING_HEIGHT = 0.4;
/** Seconds in which the figure passes from the pose that it was drawn in to the corpse's. */
const EASE_SECONDS = 0.3;
/** Metres between the two pelvises from which it doesn't, as when the corpse is found later. */
const MAX_EASED_DISTANCE = 0.5;

const toParent = new Matrix4();
const rotation = new Quaternion();
const scratch = new V();

/**
 * The drawn body of a dead character. It mirrors the corpse's pose, and simulates a fall of its own only until one
 * arrives. All points are in the space of `parent`, so a body in a boat rides with it.
 */
export class Ragdoll implements VisualRagdoll {
  readonly env: RagdollEnv;
  readonly parent: Object3D;
  /** Current positions, and those of one step ago. */
  readonly p: Points;
  readonly prev: Points;
  readonly sticks: readonly Link[];
  /** Seconds at rest. */
  sleep = 0;
  externalPose: Partial<CorpsePose> | undefined;
  readonly #figure: RagdollFigure;
  readonly #steps = new StepAccumulator();
  /** See `retarget`. Measured when the first external pose arrives, so that the figure falls from where it was drawn. */
  #drop = 0;
  /** How far from that pose each point was drawn, and the fraction of it that is left. */
  #offsets: Points | undefined;
  #offsetLeft = 0;

  /** The model's group must be placed where the character died. */
  constructor(model: CharacterModel, parent: Object3D, env: RagdollEnv) {
    model.group.updateWorldMatrix(true, true);
    parent.updateWorldMatrix(true, false);
    this.env = env;
    this.parent = parent;
    this.p = model.ragdollPoints?.(parent) ?? pivotPoints(model, parent);
    this.prev = mapPoints((name) => this.p[name].clone());
    this.sticks = measureLinks(this.p);
    this.#figure = model.detachRagdoll?.(parent) ?? createBoxFigure(model, parent);
    this.render();
  }

  get group(): Object3D {
    return this.#figure.group;
  }

  get asleep(): boolean {
    return this.sleep > SLEEP_AFTER_SECONDS;
  }

  push(direction: V, strength: number, point?: V): void {
    this.sleep = 0;
    const along = direction.clone().normalize();
    along.applyQuaternion(this.parent.getWorldQuaternion(rotation).invert());
    const centre = point ? this.parent.worldToLocal(point.clone()) : this.p.neck;
    for (const name of POINT_NAMES) {
      const nearness = 1 / (1 + PUSH.falloff * this.p[name].distanceTo(centre));
      this.prev[name].addScaledVector(along, -strength * (PUSH.base + nearness) * VERLET_STEP_SECONDS);
    }
  }

  update(dt: number): void {
    const isEasing = this.#offsetLeft > 0;
    this.#offsetLeft = Math.max(0, this.#offsetLeft - dt / EASE_SECONDS);
    const hasMoved = this.externalPose ? this.#mirror(this.externalPose) : this.#simulate(dt);
    if (hasMoved || isEasing) this.render();
  }

  render(): void {
    this.#figure.render(this.externalPose ? this.#mirrored() : this.p);
  }

  /** Writes the mean of all points, in world space, and returns it. */
  center(out: V): V {
    out.set(0, 0, 0);
    for (const name of POINT_NAMES) out.add(this.p[name]);
    return this.parent.localToWorld(out.divideScalar(POINT_NAMES.length));
  }

  setVisible(isVisible: boolean): void {
    this.group.visible = isVisible;
  }

  dispose(): void {
    this.group.removeFromParent();
    this.#figure.dispose?.();
  }

  #mirror(pose: Partial<CorpsePose>): boolean {
    this.parent.updateWorldMatrix(true, false);
    toParent.copy(this.parent.matrixWorld).invert();
    let hasMoved = false;
    const drawn = this.#offsets ? undefined : mapPoints((name) => this.p[name].clone());
    for (const name of POINT_NAMES) {
      const position = pose[name];
      if (!position || scratch.fromArray(position).applyMatrix4(toParent).equals(this.p[name])) continue;
      this.p[name].copy(scratch);
      hasMoved = true;
    }
    if (drawn) {
      const height = Math.max(standingHeight(this.p), LYING_HEIGHT);
      this.#drop = clamp((this.p.pelvis.y - drawn.pelvis.y) / height, 0, 1);
      const corpse = retarget(this.p, this.#drop);
      this.#offsets = mapPoints((name) => drawn[name].sub(corpse[name]));
      this.#offsetLeft = this.#offsets.pelvis.length() < MAX_EASED_DISTANCE ? 1 : 0;
    }
    return hasMoved;
  }

  #mirrored(): Points {
    const points = retarget(this.p, this.#drop);
    if (this.#offsets && this.#offsetLeft > 0) {
      for (const name of POINT_NAMES) points[name].addScaledVector(this.#offsets[name], this.#offsetLeft);
    }
    return points;
  }

  #simulate(dt: number): boolean {
    const steps = this.asleep ? 0 : this.#steps.advance(dt);
    for (let step = 0; step < steps; step++) {
      this.sleep = stepRagdoll(this) < REST_MOTION ? this.sleep + VERLET_STEP_SECONDS : 0;
    }
    return steps > 0;
  }
}
