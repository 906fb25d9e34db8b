import { expect, test } from 'vitest';
import { addLampLight } from './bulbs.ts';
import { BoxGeometry, Group, Mesh, MeshStandardMaterial, PointLight } from './three.ts';

const part = (name: string, height: number): Mesh => {
  const mesh = new Mesh(new BoxGeometry(), new MeshStandardMaterial({ name }));
  mesh.position.y = height;
  return mesh;
};

test('a lamp shines from its bulb, wherever it stands; other models get no light', () => {
  const lamp = new Group().add(part('matte', 0), part('bulb', 1.4));
  lamp.position.set(3, 0, 5);
  lamp.updateWorldMatrix(true, true);
  addLampLight(lamp);
  const light = lamp.children.find((child) => child instanceof PointLight);
  expect(light?.position.toArray()).toEqual([0, 1.4, 0]);

  const chair = new Group().add(part('matte', 0));
  addLampLight(chair);
  expect(chair.children).toHaveLength(1);
});
