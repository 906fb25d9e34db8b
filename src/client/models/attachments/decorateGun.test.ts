import { expect, test } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { Box3, BoxGeometry, Group, Mesh, type Object3D, Vector3 } from '#scene/three.ts';
import { buildItemModel } from '../items/itemModels.ts';
import { decorateAlone, decorateGun } from './decorateGun.ts';
import { recordSockets } from './mounts.ts';
import { muzzleReach } from './muzzleReach.ts';

const fittedTo = (gun: Object3D) => gun.children.filter(({ name }) => name.startsWith('attachment:'));
const namesOn = (gun: Object3D) => fittedTo(gun).map(({ name }) => name.slice('attachment:'.length));

/** A package's gun, with no mounts or sockets. */
function plainGun(): Group {
  const body = new Mesh(new BoxGeometry(0.05, 0.274, 0.92));
  body.position.set(0, -0.032, -0.13);
  return new Group().add(body);
}

test('attachments go where a gun of that size has room for them', () => {
  // Decorating does not depend on the gun's world transform.
  const scene = new Group().add(plainGun());
  scene.position.set(7, 1, 3);
  scene.scale.setScalar(2);
  const [gun] = scene.children as [Group];
  recordSockets(gun, undefined);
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
  // Earlier attachments don't affect the position of later ones.
  decorateGun(gun, ['suppressor']);
  expect(namesOn(gun)).toEqual(['suppressor']);
  expect(fittedTo(gun)[0]?.position.z).toBeCloseTo(-0.59);
});

test('on an imported gun they go where its author fires and aims', () => {
  const gun = plainGun();
  recordSockets(gun, {
    emitters: [{ position: [0, 0.04, -0.6] }],
    primaryGrip: { position: [0, 0, 0.2] },
    sight: { position: [0, 0.08, -0.1] },
    sockets: { underbarrel: { position: [0, 0, -0.3] } },
  });
  const places = fittedTo(decorateGun(gun, ['redDot', 'suppressor', 'foregrip'])).map(({ position }) =>
    position.toArray(),
  );
  expect(places).toEqual([
    [0, 0.06, -0.1],
    [0, 0.04, -0.6],
    [0, 0, -0.3],
  ]);
});

test('authored sockets take precedence', () => {
  const gun = buildItemModel('fal');
  const socket = { position: [0.1, 0.2, 0.3], rotation: [0, 0.5, 0] };
  recordSockets(gun, { sockets: { optic: socket } });
  const [sight, can] = fittedTo(decorateGun(gun, ['redDot', 'suppressor']));
  expect(sight?.position.toArray()).toEqual(socket.position);
  expect(sight?.rotation.y).toBe(0.5);
  // A suppressor is screwed over the end of the barrel.
  expect(can?.position.y).toBe(0.035);
});

test('they sit on a built-in model wherever its author has placed it', () => {
  const modelTransform = { scale: 2, rotation: [0, 0, 0], offset: [0, 0.1, 0.3] };
  const weapon = { modelTransform, sockets: {}, emitters: [{ position: [0, 0.164, -1.12] }] };
  const dmr = { ...ITEMS.dmr, weapon, attachmentIds: ['redDot', 'suppressor'] };
  const gun = buildItemModel('dmr', dmr);
  recordSockets(gun, weapon);
  decorateGun(gun, ['redDot']);
  decorateGun(gun, dmr.attachmentIds);
  gun.updateMatrixWorld(true);
  const part = (name: string) => gun.getObjectByName(name) as Object3D;
  expect(part('optic').visible).toBe(false);
  expect(part('attachment:redDot').getWorldPosition(new Vector3()).y).toBeCloseTo(0.1 + 2 * 0.078);
  // The muzzle flash appears at the silencer's front.
  const { min } = new Box3().setFromObject(part('attachment:suppressor'));
  expect(muzzleReach(dmr)).toBeCloseTo(-1.12 - min.z);
  expect(decorateGun(gun).getObjectByName('attachment:redDot')).toBeUndefined();
});

test('a magazine is drawn only on a gun that has a place for it', () => {
  const imported = plainGun();
  recordSockets(imported, { emitters: [{ position: [0, 0.04, -0.6] }] });
  for (const gun of [imported, buildItemModel('revolver')])
    expect(namesOn(decorateGun(gun, ['extendedMag', 'redDot']))).toEqual(['redDot']);
  expect(namesOn(decorateGun(buildItemModel('dmr'), ['extendedMag']))).toEqual(['extendedMag']);
});

test('removed attachments are disposed, and built-in parts reappear', () => {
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

test('attachments without a model are skipped', () => {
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
