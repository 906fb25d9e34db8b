import { expect, test } from 'vitest';
import { DataUtils } from '#scene/three.ts';
import { DepthMap } from './depthMap.ts';

test.each([32, 120, 120.5, 4000])('around land on all of a map of ±%d m, the far sea is deep', (half) => {
  const map = new DepthMap();
  map.sample(() => 2, { minX: -half, maxX: half, minZ: -half, maxZ: half }, 400 / 110);
  const { data, width, height } = map.inputs.depthMap.value.image;
  const depths = Array.from(data as Uint16Array, DataUtils.fromHalfFloat);
  const outermost = depths.filter((_, at) => {
    const [column, row] = [at % width, Math.floor(at / width)];
    return column === 0 || row === 0 || column === width - 1 || row === height - 1;
  });
  expect(Math.min(...outermost)).toBe(8);
  expect(depths[Math.floor(depths.length / 2)]).toBe(-2);
});
