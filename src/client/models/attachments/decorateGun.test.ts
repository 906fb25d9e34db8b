import { expect, test } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { BoxGeometry, Group, Mesh, type Object3D } from '#scene/three.ts';
import { buildItemModel } from '../items/itemModels.ts';
import { decorateAlone, decorateGun } from './decorateGun.ts';
import { recordSockets } from './mounts.ts';

const fittedTo = (gun: Object3D) => gun.children.filter(({ name }) => name.startsWith('attachment:'));
const namesOn = (gun: Object3D) => fittedTo(gun).map(({ name }) => name.slice('attachment:'.length));

/** A package's gun: nobody says where its rails are. */
function plainGun(): Group {
  const body = new Mesh(new BoxGeometry(0.05, 0.274, 0.92));
  body.position.set(0, -0.032, -0.13);
  return new Group().add(body);
}

test('attachments go where a gun of that size has room for them', () => {
  // Guns are decorated wherever they are.
  const scene = new Group().add(plainGun());
  scene.position.set(7, 1, 3);
  scene.scale.setScalar(2);
  const [gun] = scene.children as [Group];
  decorateGun(gun, ['redDot', 'suppressor', 'foregrip', 'extendedMag']);
  const places = fittedTo(gun).map(({ position }) =>
    position.toArray().map((value) => Number(value.toFixed(3))),
  );
  expect(places).toEqual([
    [0, 0.105, -0.199],
    [0, 0.016, -0.59],
    [0, -0.046, -0.383],
    [0, -0.087, -0.176],
  ]);
  // What was fitted before doesn't move what is fitted next.
  decorateGun(gun, ['suppressor']);
  expect(namesOn(gun)).toEqual(['suppressor']);
  expect(fittedTo(gun)[0]?.position.z).toBeCloseTo(-0.59);
});

test('the sockets of an author come first', () => {
  const gun = buildItemModel('fal');
  const socket = { position: [0.1, 0.2, 0.3], rotation: [0, 0.5, 0] };
  recordSockets(gun, { sockets: { optic: socket } });
  const [sight, can] = fittedTo(decorateGun(gun, ['redDot', 'suppressor']));
  expect(sight?.position.toArray()).toEqual(socket.position);
  expect(sight?.rotation.y).toBe(0.5);
  // A suppressor is screwed over the end of the barrel.
  expect(can?.position.y).toBe(0.035);
});

test('what was fitted goes with its shapes, and what the gun came with returns', () => {
  const gun = decorateGun(buildItemModel('dmr'), ['redDot']);
  expect(gun.getObjectByName('optic')?.visible).toBe(false);
  let released = 0;
  fittedTo(gun)[0]?.traverse((node) => {
    if (node instanceof Mesh) node.geometry.addEventListener('dispose', () => released++);
  });
  expect(namesOn(decorateGun(gun))).toEqual([]);
  expect(released).toBe(1);
  expect(gun.getObjectByName('optic')?.visible).toBe(true);
});

test('what nobody can draw is left out', () => {
  const { redDot } = ITEMS;
  ITEMS['test.odd'] = { ...redDot, look: { shape: 'toString', color: 0 } };
  ITEMS['test.plate'] = { ...redDot, fits: 'plate' };
  const ids = ['constructor', 'knife', 'test.odd', 'test.plate', 'redDot'];
  expect(namesOn(decorateGun(plainGun(), ids))).toEqual(['redDot']);
  expect(namesOn(decorateGun(new Group(), ids))).toEqual([]);
  expect(decorateAlone('test.odd').children).toEqual([]);
  delete ITEMS['test.odd'];
  delete ITEMS['test.plate'];
});
