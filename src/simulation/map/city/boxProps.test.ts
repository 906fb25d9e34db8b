import { expect, test } from 'vitest';
import { Box3, Group } from '#scene/three.ts';
import { flickeringShapes } from '#testing/flicker/flickeringShapes.ts';
import { Kit } from '../kit.ts';
import { helipad } from './boxProps.ts';

test('a helipad hides neither the shoes of people nor the rings of items on it', () => {
  const scene = new Group();
  const kit = new Kit(scene, undefined, { heightAt: () => 2 });
  helipad(kit, 0, 0);
  kit.finish();
  const { min, max } = new Box3().setFromObject(scene);
  expect(max.x - min.x).toBeCloseTo(16);
  expect(max.y).toBeGreaterThan(2.01);
  expect(max.y).toBeLessThan(2.045);
  expect(flickeringShapes((flat) => helipad(flat, 0, 0))).toEqual([]);
});
