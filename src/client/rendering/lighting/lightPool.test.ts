/*
 * Runs the light pool frame by frame without rendering: visible objects are collected, the pool is
 * assigned for the camera, and its lights are read back from the scene. One test counts the lights
 * that the camera would see, the other follows a single lamp's brightness as the eye moves away.
 */
import { expect, test } from 'vitest';
import { Group, Light, PerspectiveCamera, PointLight, Scene, SpotLight } from '#scene/three.ts';
import { LightPool } from './lightPool.ts';

test('the number of rendered lights stays the same, and the nearest lamps that are on get them', () => {
  const scene = new Scene();
  const camera = new PerspectiveCamera();
  const pool = new LightPool(scene);
  pool.attach();
  const frame = (): Light[] => {
    scene.traverseVisible((object) => pool.collect(object));
    pool.assign(camera);
    const rendered: Light[] = [];
    scene.traverseVisible((object) => {
      if (object instanceof Light && object.layers.test(camera.layers)) rendered.push(object);
    });
    return rendered;
  };
  // With no lamps yet, this counts the pool alone: 8 point and 4 spot lights.
  const { length } = frame();

  const lamps = Array.from({ length: 20 }, (_, n) => (n === 19 ? new SpotLight() : new PointLight()));
  lamps.forEach((lamp, n) => {
    // A new spot light starts at height 1. Only the group moves a lamp, so its place must come
    // from its world matrix.
    lamp.position.set(0, 0, 0);
    scene.add(new Group().translateX(20 - n).add(lamp));
    lamp.visible = n !== 18;
  });
  const rendered = frame();
  expect(rendered).toHaveLength(length);
  const lit = rendered.filter(({ intensity }) => intensity > 0).map(({ position }) => position.x);
  expect(lit).toEqual([3, 4, 5, 6, 7, 8, 9, 10, 1]);
});

test('a lamp fades out before another takes its place', () => {
  const scene = new Scene();
  const camera = new PerspectiveCamera();
  const pool = new LightPool(scene);
  pool.attach();
  const lamps = Array.from({ length: 10 }, (_, n) => new SpotLight(0xffffff, 1).translateX(10 * n));
  scene.add(...lamps);
  scene.updateMatrixWorld();
  const brightness = (x: number): number => {
    scene.traverseVisible((object) => pool.collect(object));
    camera.position.x = x;
    camera.updateMatrixWorld();
    pool.assign(camera);
    const shown: number[] = [];
    scene.traverse((object) => {
      if (object instanceof SpotLight && !lamps.includes(object) && object.position.x === 30)
        shown.push(object.intensity);
    });
    return Math.max(0, ...shown);
  };
  // The fourth lamp of those nearest to the eye, until the eye has moved away from it.
  const seen = Array.from({ length: 240 }, (_, n) => brightness(30 + n / 4));
  // With the eye at 49, the lamp at 30 is 19 m away and the nearest without a place, at 70, is 21
  // m: (21 − 19) / (0.2 × 21) leaves about 0.47. At 50 both are equally far, which gives 0.
  const steps = seen.slice(1).map((value, n) => Math.abs(value - (seen[n] ?? 0)));
  expect([seen[0], seen.at(-1)]).toEqual([1, 0]);
  expect(Math.max(...steps)).toBeLessThan(0.15);
});
