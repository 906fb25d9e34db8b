import { beforeEach, expect, test } from 'vitest';
import { clock } from '#core/clock.ts';
import { waveHeight } from '#core/waves.ts';
import { type IUniform, type Mesh, type MeshStandardMaterial, Scene } from '#scene/three.ts';
import { createOcean, type Ocean } from './ocean.ts';

let scene: Scene;
let ocean: Ocean;
let asked: [number, number][];
const seabed = (x: number, z: number) => {
  asked.push([x, z]);
  return -(Math.abs(x) + 0.01 * z);
};
const patch = () => scene.children[0] as Mesh;
/** The depth at every vertex, by its place in the world. */
const depths = () => {
  const { position, waterDepth } = patch().geometry.attributes;
  const { x, z } = patch().position;
  return new Map(
    Array.from({ length: position!.count }, (_, i) => [
      `${position!.getX(i) + x},${position!.getZ(i) + z}`,
      waterDepth!.getX(i),
    ]),
  );
};

beforeEach(() => {
  clock.t = 0;
  asked = [];
  scene = new Scene();
  ocean = createOcean(scene, 40, 10);
});

test('the sea is open until its seabed is known', () => {
  expect(new Set(depths().values())).toEqual(new Set([60]));
  ocean.setSeabed(seabed);
  ocean.update(0, 0);
  expect(asked).toHaveLength(121);
  for (const [place, depth] of depths()) {
    const [x, z] = place.split(',').map(Number);
    expect(depth).toBeCloseTo(Math.abs(x!) + 0.01 * z!, 5);
  }
  ocean.setSeabed(undefined);
  expect(new Set(depths().values())).toEqual(new Set([60]));
});

test.each([
  ['a step', 4.1, 0, 11],
  ['a step back and aside', -4, 4, 21],
  ['a jump', 400, 0, 121],
  ['less than half a cell', 1.9, -1.9, 0],
])('after %s only new places are asked for', (_, x, z, count) => {
  ocean.setSeabed(seabed);
  ocean.update(0, 0);
  asked = [];
  clock.t = 1;
  ocean.update(x, z);
  expect(asked).toHaveLength(count);
  for (const [place, depth] of depths()) {
    const [px, pz] = place.split(',').map(Number);
    expect(depth).toBeCloseTo(Math.abs(px!) + 0.01 * pz!, 4);
  }
});

test('a standing clock keeps the depths, a hidden sea everything', () => {
  ocean.setSeabed(seabed);
  ocean.update(0, 0);
  asked = [];
  ocean.update(8, 0);
  expect(patch().position.x).toBe(8);
  ocean.setVisible(false);
  clock.t = 5;
  ocean.update(80, 0);
  expect([patch().position.x, asked.length]).toEqual([8, 0]);
  ocean.dispose();
  expect(scene.children).toHaveLength(0);
});

test("after days, the shader's time still moves with every frame, in step with the waves that carry boats", () => {
  const shader = { uniforms: {} as Record<string, IUniform>, vertexShader: '', fragmentShader: '' };
  Reflect.apply((patch().material as MeshStandardMaterial).onBeforeCompile, undefined, [shader]);
  for (const time of [1e6, 1e6 + 1 / 60, 1e6 + 50]) {
    clock.t = time;
    ocean.update(0, 0);
    const shown = Math.fround(shader.uniforms.waterTime?.value);
    expect(waveHeight(20, 30, shown)).toBeCloseTo(waveHeight(20, 30), 4);
  }
});
