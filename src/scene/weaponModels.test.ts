import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { weaponModelDefinition } from '#content/definitions/weapons/weaponModel.ts';
import { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import { editGlb } from './modelFiles/editGlb.ts';
import { box, glbOf } from './testing/glbFile.ts';
import { type BufferGeometry, Mesh, type MeshStandardMaterial, type Object3D } from './three.ts';
import { loadWeaponModel, loadWeaponModels, releasePreviewWeaponModel, weaponModel } from './weaponModels.ts';

const MIB = 1024 * 1024;
const ID = 'studio-preview-guns.pipe';
const pipe = await glbOf({ geometry: box(0.1, 0.1, 1), material: { name: 'steel' } });
const fetched = vi.spyOn(globalThis, 'fetch');

function register(file: Uint8Array | string, changes = {}): void {
  const url = typeof file === 'string' ? file : URL.createObjectURL(new Blob([new Uint8Array(file)]));
  WEAPON_MODELS[ID] = weaponModelDefinition({ apiVersion: 1, url, ...changes });
}

const meshOf = (gun: Object3D) => {
  const [mesh] = gun.getObjectsByProperty('isMesh', true);
  return mesh as Mesh<BufferGeometry, MeshStandardMaterial>;
};

beforeEach(() => {
  fetched.mockClear();
});
afterEach(() => releasePreviewWeaponModel(ID));

test('a model is fetched once and copied for each holder', async () => {
  register(pipe, { scale: 2, rotation: [0, Math.PI, 0], offset: [0, 0.1, 0] });
  expect(() => weaponModel(ID)).toThrow(new Error(`Weapon model is not loaded: ${ID}`));
  await Promise.all([loadWeaponModel(ID), loadWeaponModels()]);
  await loadWeaponModel(ID);
  expect(fetched).toHaveBeenCalledTimes(1);

  const [one, other] = [weaponModel(ID), weaponModel(ID)];
  expect(one.children[0]?.scale.x).toBe(2);
  expect(one.children[0]?.position.y).toBe(0.1);
  expect(meshOf(one)).toBeInstanceOf(Mesh);
  expect(meshOf(one).geometry).not.toBe(meshOf(other).geometry);
  expect(meshOf(one).material).not.toBe(meshOf(other).material);
});

test.each<[string, () => Uint8Array | string, string]>([
  ['is missing', () => 'blob:nodedata:gone', 'fetch failed'],
  ['is no model', () => new Uint8Array(64), 'Choose a valid glTF 2 GLB'],
  ['is too large', () => new Uint8Array(40 * MIB + 1), 'Weapon GLB exceeds 40 MiB'],
  [
    'wants other files',
    () =>
      editGlb(pipe, (description) =>
        Object.assign(description, { images: [{ uri: 'https://else/where.png' }] }),
      ),
    'Use a self-contained GLB with embedded textures; external file/URL references are not supported',
  ],
])('a model that %s is refused, and asked for again', async (_, file, problem) => {
  register(file());
  await expect(loadWeaponModel(ID)).rejects.toThrow(problem);
  expect(() => weaponModel(ID)).toThrow('is not loaded');
  register(pipe);
  await loadWeaponModel(ID);
  expect(fetched).toHaveBeenCalledTimes(2);
});

test('an endless file is given up as soon as it is too large', async () => {
  const cancelled = vi.fn();
  const endless = new ReadableStream({
    pull: (stream) => stream.enqueue(new Uint8Array(MIB)),
    cancel: cancelled,
  });
  fetched.mockResolvedValueOnce(new Response(endless));
  register(pipe);
  await expect(loadWeaponModel(ID)).rejects.toThrow('Weapon GLB exceeds 40 MiB');
  expect(cancelled).toHaveBeenCalled();
});

test('what packages installed stays', async () => {
  expect(() => releasePreviewWeaponModel('guns.pipe')).toThrow(
    'Only temporary Studio models can be released',
  );
  await expect(loadWeaponModel('guns.pipe')).rejects.toThrow('Unknown weapon model: guns.pipe');
});

test("disposing a copy's geometry, as holders do, frees its materials", async () => {
  register(pipe);
  await loadWeaponModel(ID);
  const { geometry, material } = meshOf(weaponModel(ID));
  const freed = vi.fn();
  material.addEventListener('dispose', freed);
  geometry.dispose();
  expect(freed).toHaveBeenCalledOnce();
});
