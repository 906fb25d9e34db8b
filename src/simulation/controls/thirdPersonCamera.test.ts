/*
 * Feeds `THIRD_CAMERA` made-up surroundings, in which a `ray` function plays the walls, and checks
 * where the camera ends up. The orbit state is passed from one `update` to the next, so within a
 * test the order of the calls matters. A `dt` of 0 leaves no time for gliding.
 */
import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { CameraContext } from './cameraController.ts';
import { THIRD_CAMERA } from './thirdPersonCamera.ts';

/** An actor at the origin looking along −Z, with a wall `wall` metres behind its shoulder. */
function view(wall: number, aim = 0): CameraContext {
  const eye = [0, 1.6, 0] as const;
  return {
    actor: { eye, worldYaw: 0, pitch: 0, aim } as unknown as CameraContext['actor'],
    eye,
    fov: 70,
    actions: {},
    groundHeight: () => 0,
    // Only rays going backwards meet the wall; those to the side or upwards find nothing.
    ray: (_origin, [, , z], range) => (z > 0.5 && wall < range ? { distance: wall } : undefined),
    subjects: () => [],
    vehiclePose: () => ({ position: [0, 0, 0], rotation: [0, 0, 0, 1] }),
  };
}

test('stands behind the shoulder, comes in at walls at once and goes back in time', () => {
  const state = THIRD_CAMERA.create?.() ?? { yaw: 0, pitch: 0, dist: 0 };
  const at = (context: CameraContext, dt = 1 / 12): V =>
    new V(...THIRD_CAMERA.update(context, state, dt).position);
  expect(at(view(9)).distanceTo(new V(0.6, 1.85, 3.4))).toBeCloseTo(0);
  expect(at(view(1)).z).toBeCloseTo(0.7);
  // A rate of 6 per second over 1/12 s covers half the way from 0.7 back to 3.4, which gives 2.05.
  expect(at(view(9)).z).toBeCloseTo((0.7 + 3.4) / 2);
  expect(at(view(9, 1)).z).toBeCloseTo(1.7);

  const derived = { ...THIRD_CAMERA, settings: { distance: 6, shoulder: 0 } };
  const { position } = derived.update(view(9), derived.create?.() ?? state, 0);
  expect(new V(...position).distanceTo(new V(0, 1.85, 6))).toBeCloseTo(0);
});

test('keeps its distance from a new body, although the last one stood beside a wall', () => {
  const state = { yaw: 0, pitch: 0, dist: 3.4 };
  const beside: CameraContext = { ...view(9), ray: (_, [x]) => (x > 0.5 ? { distance: 0.4 } : undefined) };
  expect(THIRD_CAMERA.update(beside, state, 0).position[0]).toBeLessThan(0.5);
  // This has to drop the stored `aside` of 0.1: with a `dt` of 0 it couldn't grow back to 0.6.
  THIRD_CAMERA.activate?.(view(9), state);
  expect(THIRD_CAMERA.update(view(9), state, 0).position[0]).toBeCloseTo(0.6);
});

test('the pointer turns the camera, within limits', () => {
  const state = { yaw: 0, pitch: 0, dist: 3.4 };
  THIRD_CAMERA.look?.(view(9), state, { dx: 100, dy: 9999, sensitivity: 0.01 });
  expect(state).toEqual({ yaw: -1, pitch: -1.25, dist: 3.4 });
});

test('stops before a plank that only the displayed eyes reach as they glide out of the water', () => {
  const base = view(9);
  const context: CameraContext = {
    ...base,
    actor: { ...base.actor, eye: [0, 0.6, 0] },
    // Hit only at heights between 1.5 and 1.7: the ray from `eye` at 1.6 meets it, the one from
    // `actor.eye` at 0.6 doesn't. Less the clearance of 0.3, `x` comes to 0.2.
    ray: ([, y], [x]) => (x > 0.5 && Math.abs(y - 1.6) < 0.1 ? { distance: 0.5 } : undefined),
  };
  const [x] = THIRD_CAMERA.update(context, { yaw: 0, pitch: 0, dist: 3.4 }, 0).position;
  expect(x).toBeLessThan(0.5);
});
