import { throwFailures } from '#core/disposal.ts';
import { followPile, KILL_HEIGHT } from './droppedBodies.ts';
import type { EngineWorld, EventQueue } from './engine.ts';
import type { PhysicsState, PropRecord } from './physicsState.ts';
import { drawProp } from './props.ts';
import { slowRolling } from './rolling.ts';
import { slowSwinging } from './swinging.ts';

/** The fixed timestep. */
export const STEP = 1 / 60;
/** Time beyond this many steps is dropped, to avoid the spiral of death. */
const MAX_STEPS = 8;
/** Tolerance for rounding errors in the accumulator. */
const ACCUMULATOR_EPSILON = 1e-9;

interface Stepped extends PhysicsState {
  acc: number;
  syncMovers(): void;
  water(): void;
  objectContacts(): void;
  removeProp(prop: PropRecord): void;
}

type Stage = (physics: Stepped) => void;

const MOVE_STAGES: readonly Stage[] = [(physics) => physics.syncMovers()];

/** The stages of one fixed step. */
const STEP_STAGES: readonly Stage[] = [
  (physics) => physics.water(),
  slowRolling,
  (physics) => slowSwinging(physics, STEP),
  ({ dynamicVehicles }) => dynamicVehicles.step(STEP),
  runHook,
  ({ rw, contactEvents }) => stepEngine(rw, contactEvents),
  (physics) => physics.objectContacts(),
  ({ dynamicVehicles }) => dynamicVehicles.afterStep(STEP),
];

/** Copies body transforms to the rendered objects, in every frame, even one without a step. */
const FRAME_STAGES: readonly Stage[] = [
  ({ dynamicVehicles, acc }) => dynamicVehicles.sync(acc),
  drawProps,
  drawPiles,
];

/**
 * Advances by `dt` seconds in fixed steps, accumulating the remainder. A failing stage doesn't stop the others; errors
 * are thrown at the end.
 */
export function advance(physics: Stepped, dt: number): void {
  let failures = run(MOVE_STAGES, physics);
  physics.acc = Math.min(physics.acc + dt, MAX_STEPS * STEP);
  while (physics.acc >= STEP - ACCUMULATOR_EPSILON) {
    physics.acc = Math.max(0, physics.acc - STEP);
    failures = run(STEP_STAGES, physics, failures);
  }
  failures = run(FRAME_STAGES, physics, failures);
  if (failures) throwFailures([...failures.values()], 'Physics');
}

/** The first error of each stage, so that one repeated every step is thrown once. */
type Failures = Map<Stage, unknown>;

function run(stages: readonly Stage[], physics: Stepped, failures?: Failures): Failures | undefined {
  let failed = failures;
  for (const stage of stages) {
    try {
      stage(physics);
    } catch (failure) {
      failed ??= new Map();
      if (!failed.has(stage)) failed.set(stage, failure);
    }
  }
  return failed;
}

function runHook({ world: { mode, guard } }: Stepped): void {
  try {
    mode?.physicsStep?.(STEP);
  } catch (failure) {
    guard.report('The mode hook physicsStep', failure);
  }
}

/**
 * Steps the pipeline directly. `World.step` also scans every body for torn soft bodies, which costs many times as much
 * as a step at rest, and there are no soft bodies here.
 */
export function stepEngine(rw: EngineWorld, events: EventQueue): void {
  rw.physicsPipeline.step(
    rw.gravity,
    rw.integrationParameters,
    rw.islands,
    rw.broadPhase,
    rw.narrowPhase,
    rw.bodies,
    rw.colliders,
    rw.softBodies,
    rw.impulseJoints,
    rw.multibodyJoints,
    rw.ccdSolver,
    events,
  );
}

function drawProps(physics: Stepped): void {
  const { props } = physics;
  // Iterate backwards, since props that fell off the map are removed.
  for (let place = props.length - 1; place >= 0; place--) {
    const prop = props[place];
    if (!prop || prop.body.isSleeping()) continue;
    if (drawProp(physics, prop) < KILL_HEIGHT) physics.removeProp(prop);
  }
}

function drawPiles(physics: Stepped): void {
  for (const [pile, body] of physics.piles) if (!body.isSleeping()) followPile(physics, pile, body);
}
