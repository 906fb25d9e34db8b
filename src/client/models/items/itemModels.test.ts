import { afterEach, describe, expect, it, test } from 'vitest';
import { GUN_VIEWS, type GunView } from '#content/stock/gunViews.ts';
import type { GunDefinition, ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import { type GunModelId, WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import { recordKeys } from '#core/plainData.ts';
import { mat, vertexColorMat } from '#scene/materials.ts';
import { Box3, type Group, type Mesh, type Object3D, Raycaster, Vector3 } from '#scene/three.ts';
import { loadWeaponModel, releasePreviewWeaponModel } from '#scene/weaponModels.ts';
import { decorateGun } from '../attachments/decorateGun.ts';
import { itemMesh } from './itemMesh.ts';
import { buildItemModel, ITEM_MODELS } from './itemModels.ts';

const guns = recordKeys(WEAPON_MUZZLES);
const meshesOf = (model: Object3D) => model.getObjectsByProperty('isMesh', true) as Mesh[];
const trianglesOf = (model: Object3D) =>
  meshesOf(model).reduce((sum, { geometry }) => {
    return sum + (geometry.index ?? geometry.getAttribute('position')).count / 3;
  }, 0);

describe.each(guns)('the model of %s', (id) => {
  it('ends where its shots leave it', () => {
    const model = buildItemModel(id);
    const muzzle = model.children.at(-1);
    expect(muzzle?.name).toBe('muzzle');
    expect(muzzle?.position.toArray()).toEqual([...WEAPON_MUZZLES[id]]);
    const [, y, z] = WEAPON_MUZZLES[id];
    expect(new Box3().setFromObject(model).min.z).toBeCloseTo(z, 2);
    // The foremost geometry is the barrel, not a part beside it.
    const into = new Raycaster(new Vector3(0, y, z - 1), new Vector3(0, 0, 1));
    expect(into.intersectObject(model)[0]?.point.z).toBeCloseTo(z, 2);
  });

  it('costs little to draw', () => {
    const model = buildItemModel(id);
    expect(meshesOf(model).length).toBeLessThanOrEqual(2);
    expect(trianglesOf(model)).toBeGreaterThan(300);
    expect(trianglesOf(model)).toBeLessThan(1500);
    for (const { material } of meshesOf(model)) expect(material).toBe(vertexColorMat);
  });
});

/** What the aiming view hits at `height` millimetres above or below the screen centre. */
function seenAt(id: GunModelId, height: number, fitted: readonly string[] = []): number | undefined {
  const gun = decorateGun(buildItemModel(id), fitted);
  const { ads, scale }: GunView = GUN_VIEWS[id];
  const eye = new Vector3(...ads).divideScalar(-scale);
  eye.y += height / 1000;
  gun.updateMatrixWorld(true);
  return new Raycaster(eye, new Vector3(0, 0, -1)).intersectObject(gun)[0]?.distance;
}

test.each(guns.filter((id) => id !== 'dmr' && id !== 'sniper50'))(
  'one aims %s with the tip of its sight',
  (id) => {
    expect(seenAt(id, 1.5)).toBeUndefined();
    expect(seenAt(id, -2)).toBeGreaterThan(0.3);
  },
);

test.each([
  ['fal', 'redDot'],
  ['smg', 'redDot'],
  ['lmg', 'redDot'],
  ['shotgun', 'redDot'],
  ['glock', 'pistolDot'],
  ['revolver', 'pistolDot'],
] as const)('the dot of a sight on %s is where one aims', (id, sight) => {
  expect(seenAt(id, 0.4, [sight])).toBeLessThan(0.6);
  expect(seenAt(id, 4, [sight])).toBeUndefined();
});

test('moving parts are found by name', () => {
  const moving = {
    revolver: 'cylinder',
    snubnose: 'cylinder',
    shotgun: 'pump',
    rpg: 'warhead',
    sniper50: 'bolt',
  };
  for (const [id, name] of Object.entries(moving)) {
    expect(meshesOf(buildItemModel(id)).map((mesh) => mesh.name)).toContain(name);
  }
  const [one, other] = [1, 2].map(
    () => buildItemModel('gravityTool').getObjectByName('tool-crystal') as Mesh,
  );
  expect(one?.material).not.toBe(other?.material);
  expect(one?.castShadow).toBe(false);
});

test('every instance has its own geometry', () => {
  const [one, other] = [buildItemModel('knife'), buildItemModel('knife')];
  meshesOf(one)[0]!.geometry.translate(5, 0, 0);
  expect(new Box3().setFromObject(other).max.x).toBeLessThan(0.1);
});

test('the authored model transform is applied in gun space', () => {
  const modelTransform = { scale: 2, rotation: [0, Math.PI, 0], offset: [0, 0.1, 0] };
  const placed = buildItemModel('rifle', {
    kind: 'gun',
    weapon: { modelTransform },
  } as unknown as GunDefinition);
  placed.updateMatrixWorld(true);
  const muzzle = placed.getObjectByName('muzzle')!.getWorldPosition(new Vector3());
  expect(muzzle.x).toBeCloseTo(0);
  expect(muzzle.y).toBeCloseTo(0.17);
  expect(muzzle.z).toBeCloseTo(1.18);
});

describe('models of packages', () => {
  const id = 'guns.pipe';
  afterEach(() => {
    delete WEAPON_MODELS[id];
  });

  it('are found while they are registered', () => {
    expect(ITEM_MODELS.get(id)).toBeUndefined();
    WEAPON_MODELS[id] = { apiVersion: 1, url: 'pipe.glb', scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] };
    expect(() => ITEM_MODELS.get(id)?.()).toThrow('Weapon model is not loaded: guns.pipe');
  });

  it('may be called anything', () => {
    for (const name of ['constructor', '__proto__', 'toString', ''])
      expect(ITEM_MODELS.get(name)).toBeUndefined();
  });
});

const colorsOf = (model: Group): Set<string> => {
  const colors = new Set<string>();
  for (const { geometry } of meshesOf(model)) {
    const color = geometry.getAttribute('color');
    for (let i = 0; i < color.count; i++) {
      colors.add([color.getX(i), color.getY(i), color.getZ(i)].map((part) => part.toFixed(3)).join());
    }
  }
  return colors;
};
const linear = (color: number) =>
  mat(color)
    .color.toArray()
    .map((part) => part.toFixed(3))
    .join();

test('every item can be shown, as large as a thing that one carries', () => {
  for (const [id, def] of Object.entries(ITEMS) as [string, ItemDefinition][]) {
    const size = new Box3().setFromObject(itemMesh({ id, def })).getSize(new Vector3());
    expect(Math.max(...size), id).toBeGreaterThan(0.04);
    expect(Math.max(...size), id).toBeLessThan(1.5);
  }
});

test('an item has its own colour, else that of its kind', () => {
  const def: ItemDefinition = { kind: 'clothing', name: 'Shirt', equip: 'shirt', look: { color: 0x3d5a80 } };
  expect(colorsOf(itemMesh({ def }))).toContain(linear(0x3d5a80));
  expect(colorsOf(itemMesh({ def, color: 0xaa3311 }))).toContain(linear(0xaa3311));
  expect(colorsOf(itemMesh({ def: { ...def, look: { color: 'team' } } }))).not.toContain(linear(0x3d5a80));
});

test.each(['head', 'mask', 'backpack', 'vest', 'jacket', 'constructor'])(
  'clothes for "%s" may say nothing of themselves',
  (equip) => {
    const def: ItemDefinition = { kind: 'clothing', name: 'Thing', equip, look: { pieces: ['toString'] } };
    const size = new Box3().setFromObject(itemMesh({ def })).getSize(new Vector3());
    expect(Math.max(...size)).toBeGreaterThan(0.2);
    expect(Math.max(...size)).toBeLessThan(0.5);
  },
);

test('ammunition fills as much of a shelf as of a bag', () => {
  const def: ItemDefinition = { kind: 'ammo', name: 'Nails', size: [3, 1], color: 0xd6b55d };
  const size = new Box3().setFromObject(itemMesh({ def })).getSize(new Vector3());
  expect(size.x).toBeCloseTo(0.3, 2);
  expect(size.z).toBeCloseTo(0.07, 2);
  // A package's oversized box is clamped, so building it stays fast.
  expect(trianglesOf(itemMesh({ def: { ...def, size: [1e9, 1e9] } }))).toBeLessThan(5000);
});

test.each([
  ['pistol', 'glock'],
  ['rifle', 'm4'],
  ['launcher', 'rpg'],
])("a %s whose file is broken is drawn as the %s, without the file's transform", async (preset, stock) => {
  const id = 'studio-preview-guns.torn';
  const url = URL.createObjectURL(new Blob(['torn']));
  WEAPON_MODELS[id] = { apiVersion: 1, url, scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] };
  await expect(loadWeaponModel(id)).rejects.toThrow();
  const modelTransform = { scale: 0.01, rotation: [0, 1.5, 0], offset: [0, 0, 0] };
  const gun = buildItemModel(id, { ...ITEMS.rifle, weapon: { preset, modelTransform } } as ItemDefinition);
  releasePreviewWeaponModel(id);
  expect(new Box3().setFromObject(gun)).toEqual(new Box3().setFromObject(buildItemModel(stock)));
});
