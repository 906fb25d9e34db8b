import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { InstancedMesh, Matrix4, Scene } from '#scene/three.ts';
import { SmokeField } from '#simulation/smoke/smokeField.ts';
import { Smoke } from './smoke.ts';

const meshOf = (scene: Scene) =>
  scene.children.find((child) => child instanceof InstancedMesh) as InstancedMesh;

it('draws the clouds of a world as they grow, fade and go', () => {
  const scene = new Scene();
  const smoke = new Smoke(scene);
  const field = new SmokeField();
  const cloud = field.add(new V(10, 0, 0));
  const show = (dt: number) => {
    field.update(dt);
    smoke.clouds = field.clouds;
    smoke.updateVisuals();
    return meshOf(scene).count;
  };
  expect(show(1)).toBe(12);
  expect([cloud.size, cloud.density]).toEqual([4, 0.5]);
  const puff = new Matrix4();
  meshOf(scene).getMatrixAt(0, puff);
  const middle = new V().setFromMatrixPosition(puff);
  expect(Math.hypot(middle.x - 10, middle.z)).toBeCloseTo(4 * 0.45);
  expect(middle.y).toBeCloseTo(1.5);

  expect([show(22), cloud.density]).toEqual([12, expect.closeTo(0.4)]);
  expect(show(2)).toBe(0);
  expect(field.clouds).toEqual([]);
  for (let n = 0; n < 100; n++) field.add(new V(n, n, 0));
  expect(show(1)).toBe(1200);
  const ground = meshOf(scene).geometry.getAttribute('smokeGround');
  expect([0, 11, 12, 1199].map((puff) => ground.getX(puff))).toEqual([0, 0, 1, 99]);
  smoke.dispose();
  expect(scene.children).toEqual([]);
});
