import { expect, test } from 'vitest';
import type { Mesh } from '#scene/three.ts';
import { modePackage } from '../testContent.ts';
import { openGame } from './openGame.ts';
import { takePageErrors } from './pageErrors.ts';

test("a test's own mode runs on the flat map, one frame at a time", async () => {
  const files = modePackage(
    'counter',
    `import { GameMode } from '../../js/sdk/modes.js';
    export default class extends GameMode {
      frames = 0;
      update() { this.frames++; }
      status() { return { frames: this.frames }; }
    }`,
  );
  const game = await openGame({ mode: 'counter', files });
  const frames = () => game.evaluate(({ world }) => Number(world.status().frames));
  const before = await frames();
  await game.play();
  await game.step(2);
  expect((await frames()) - before).toBe(120);
});

test('a mode that does not load is reported', async () => {
  const files = modePackage('typo', 'export default class {');
  await expect(openGame({ mode: 'typo', files })).rejects.toThrow('"typo" is not available');
});

test('exceptions, console errors and failed requests are collected', async () => {
  const { page } = await openGame();
  await page.evaluate(`(async () => {
    setTimeout(() => { throw new Error('thrown'); });
    console.error('logged');
    await fetch('/assets/missing.glb');
  })()`);
  const errors: string[] = [];
  for (const pattern of [
    /Uncaught: Error: thrown/,
    /Console: logged/,
    /HTTP 404: .*missing/,
    /Console: .*404/,
  ]) {
    await expect.poll(() => errors.push(...takePageErrors()) && errors.join('\n')).toMatch(pattern);
  }
});

test('a drawn game shows what changes in the world', async () => {
  const game = await openGame({ draw: true });
  await game.play();
  await game.step();
  const camera = { from: [0, 1.5, -10], to: [0, 1, -14] } as const;
  const empty = await game.screenshot(undefined, camera);
  expect((await game.screenshot(undefined, camera)).equals(empty)).toBe(true);
  await game.evaluate(({ spawn }) => void spawn(0, -14));
  expect((await game.screenshot(undefined, camera)).equals(empty)).toBe(false);
});

test("the ground of a map doesn't show through a road that lies on it", async () => {
  const road = {
    type: 'prop',
    asset: 'roads:road-straight',
    position: [0, 0.015, -14],
    size: [16, 0.03, 16],
    yaw: 1,
  } as const;
  const game = await openGame({ draw: true, mapData: { objects: [road] } });
  await game.play();
  const camera = { from: [0, 2, -13], to: [0, 0, -14] } as const;
  const picture = await game.screenshot(undefined, camera);
  await game.evaluate(({ stage }) => {
    const ground = stage.scene.getObjectByName('authoring-terrain');
    if (ground) ground.visible = false;
  });
  expect((await game.screenshot(undefined, camera)).equals(picture)).toBe(true);
});

test("a pond below flat ground doesn't show through it from afar", async () => {
  const water = [{ x: 0, z: -40, width: 20, depth: 20, level: -0.2 }];
  const game = await openGame({ draw: true, mapData: { water } });
  await game.play();
  const camera = { from: [0, 10, 60], to: [0, 0, -40] } as const;
  const picture = await game.screenshot(undefined, camera);
  await game.evaluate(({ stage }) => stage.scene.getObjectByName('authoring-water')?.removeFromParent());
  expect((await game.screenshot(undefined, camera)).equals(picture)).toBe(true);
});

test("the city's ground doesn't show through a helipad that is seen from a helicopter", async () => {
  const game = await openGame({ draw: true, map: 'city' });
  await game.play();
  const { x, y, z } = await game.evaluate(({ world }) => ({ ...world.map.anchors.get('helipad')![0]! }));
  const camera = { from: [x, y + 200, z + 1], to: [x, y, z], fov: 2 } as const;
  const picture = await game.screenshot(undefined, camera);
  const hidden = await game.evaluate(({ stage }) => {
    let count = 0;
    stage.scene.traverse((part) => {
      if (!('geometry' in part) || !(part as Mesh).geometry.hasAttribute('surfaceWeightsA')) return;
      part.visible = false;
      count++;
    });
    return count;
  });
  expect(hidden).toBeGreaterThan(0);
  expect((await game.screenshot(undefined, camera)).equals(picture)).toBe(true);
});
