/*
 * Drives the day-night cycle on a bare stage of real scene lights, without a renderer, and reads
 * the results back from that stage. `Daylight` writes the sun's offset, the visible sun and the
 * sky there, while its lamps add point lights to the scene, where `lights()` finds them. A fresh
 * stage before each test keeps one test's lights out of the next.
 */
import { beforeEach, expect, test } from 'vitest';
import { OrientedRect } from '#core/orientedRect.ts';
import { V } from '#core/vector.ts';
import { Color, DirectionalLight, HemisphereLight, PointLight, Scene } from '#scene/three.ts';
import type { Stage } from '../stage.ts';
import { Daylight } from './daylight.ts';
import type { RoomLight } from './lampRooms.ts';
import { nearestLamps } from './streetLamps.ts';

let stage: Stage;
beforeEach(() => {
  const sky = new Color();
  stage = {
    scene: new Scene(),
    sun: new DirectionalLight(),
    hemi: new HemisphereLight(),
    sunOffset: new V(),
    sky,
    // Copies the colour, because `Daylight` passes the same `blended` object on each call.
    setSky: (color: Color) => sky.copy(color),
  } as unknown as Stage;
});

/**
 * The lamps stand 10 m apart along x, so a light's x tells which lamp it serves.
 */
const lamps = (count: number) => Array.from({ length: count }, (_, i) => ({ x: i * 10, y: 7, z: 0 }));
const lights = () => stage.scene.children.filter((child) => child instanceof PointLight);

// At 12.5 the arc is half done: the angle is π × (0.08 + 0.84 × 0.5) = π / 2, so x is 0 and y is
// 70. At 6 the share is 0: the visible sun lies on the horizon, but the light already stands at
// 0.08π, 17.4 m up.
test.each([
  [12.5, [0, 70, 25], [0, 0.9654, 0.2607]],
  [6, [67.80082127900417, 17.408292101539836, 25], [0.9654, 0, 0.2607]],
])('at %f o’clock the light and the visible sun stand where they belong', (hour, offset, sun) => {
  new Daylight(stage, []).start(hour);
  expect(stage.sunOffset.distanceTo(new V(...offset))).toBeLessThan(1e-9);
  expect(stage.skySun!.distanceTo(new V(...sun))).toBeLessThan(1e-3);
});

test('the moon shines while the sun is below the horizon, and the lamps are on', () => {
  const daylight = new Daylight(stage, lamps(3));
  daylight.start(0);
  expect(stage.sunOffset.y).toBeGreaterThan(0);
  expect(stage.skySun!.y).toBeLessThan(0);
  expect([daylight.lampLevel, daylight.isNight, daylight.clockText()]).toEqual([1, true, '12:00 AM']);
  expect(lights().map((light) => (light as PointLight).intensity > 0)).toEqual([true, true, true]);
  daylight.stop();
  expect(stage.skySun).toBeUndefined();
  expect(stage.sun.intensity).toBeCloseTo(Math.PI);
  expect(daylight.lampLevel).toBe(0);
});

test('a world’s own strength of the sun holds all day', () => {
  const daylight = new Daylight(stage, []);
  daylight.start(12);
  const plain = stage.sun.intensity;
  // Replaced while the clock runs: `apply` reads the stage's lighting anew on each call.
  stage.lighting = { sun: 2, sky: 0.32 } as Stage['lighting'];
  daylight.apply();
  expect(stage.sun.intensity).toBeCloseTo(plain * 2);
});

test('the number of real lights never changes, and none is left behind', () => {
  const daylight = new Daylight(stage, lamps(20));
  expect(lights()).toHaveLength(0);
  daylight.start(22);
  daylight.stop();
  daylight.start(23);
  expect(lights()).toHaveLength(8);
  // The lamps at 110 and 190 are both 40 m from the camera; the last of the eight places goes to
  // 110, which is earlier in the list.
  daylight.update(0.1, new V(150, 2, 0));
  expect(
    lights()
      .map(({ position }) => position.x)
      .toSorted((a, b) => a - b),
  ).toEqual([110, 120, 130, 140, 150, 160, 170, 180]);
  daylight.dispose();
  expect(stage.scene.children).toHaveLength(0);
});

test('by day only the lamps in rooms burn, and their light stays inside', () => {
  const room = { rect: OrientedRect.ofBox(40, 0, 7, 7, 0), minY: 4, maxY: 8 };
  const daylight = new Daylight(
    stage,
    lamps(20).map((lamp, n) => (n === 4 ? { ...lamp, indoors: true, room } : lamp)),
  );
  const burning = () => {
    // Zero seconds are enough to place the lights, since `assignT` is 0 at first and `start`
    // resets it.
    daylight.follow(0, new V(150, 2, 0));
    return (lights() as RoomLight[])
      .filter(({ intensity }) => intensity > 0)
      .map(({ position, outside }) => [position.x, outside]);
  };
  // Also without a clock, where it's always noon.
  expect(burning()).toEqual([[40, 0]]);
  daylight.start(22);
  expect(burning()).toHaveLength(8);
  daylight.start(12);
  expect(burning()).toEqual([[40, 0]]);
  expect(daylight.lampLevel).toBe(0);
});

test('of two lamps as near, the first in the list comes first', () => {
  const [a, b, c] = [
    { x: 5, y: 0, z: 0 },
    { x: -5, y: 0, z: 0 },
    { x: 1, y: 0, z: 0 },
  ];
  expect(nearestLamps([a, b, c], { x: 0, z: 0 }, 2)).toEqual([c, a]);
  expect(nearestLamps([a], { x: 0, z: 0 }, 2)).toEqual([a]);
});
