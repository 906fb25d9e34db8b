import { expect, it, vi } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { freezeData } from '#core/plainData.ts';
import { cachedModelInspector, embedModel, MAX_MODEL_LENGTH } from '../embeddedModel.ts';
import { exportWeaponFiles, weaponPackage } from './exportWeapons.ts';
import { newWeapon, newWeaponProject } from './newWeapon.ts';
import { readWeaponProjectDraft, validateWeaponProject } from './readWeaponProject.ts';

function glb(description: object = { meshes: [{}] }): string {
  const json = Buffer.from(JSON.stringify(description));
  const header = Uint32Array.of(0x46546c67, 2, 20 + json.length, json.length, 0x4e4f534a);
  return embedModel('gun.glb', Buffer.concat([new Uint8Array(header.buffer), json])).data;
}

const pistol = newWeapon('pistol', ITEMS.glock);
/** Frozen, so that any change to an argument throws. */
const project = (fields: object = {}) => freezeData({ ...newWeaponProject(ITEMS), ...fields });
const withEntry = (fields: object) => project({ weapons: [{ ...pistol, ...fields }] });
const withGun = (fields: object) => withEntry({ definition: { ...pistol.definition, ...fields } });
const withProfile = (fields: object) => withGun({ weapon: { ...pistol.definition.weapon, ...fields } });
const pistols = (count: number) =>
  project({ weapons: Array.from({ length: count }, (_, index) => ({ ...pistol, id: `gun-${index}` })) });
const slug = { kind: 'ammo', name: 'Slug' };

it('derives the preset, hands and muzzle from the base gun', () => {
  const profiles = (['glock', 'rifle', 'rpg'] as const).map(
    (id) => newWeapon('a', ITEMS[id]).definition.weapon,
  );
  expect(
    profiles.map(({ preset, secondaryGrip, emitters }) => [preset, !!secondaryGrip, emitters[0]?.position]),
  ).toEqual([
    ['pistol', false, [0, 0.035, -0.155]],
    ['rifle', true, [0, 0.035, -0.65]],
    ['launcher', true, [0, 0.075, -0.92]],
  ]);
  expect(validateWeaponProject(readWeaponProjectDraft(pistols(64))).weapons).toHaveLength(64);
});

it.each([
  [project({ formatVersion: 2 }), 'Unsupported weapon project format'],
  [pistols(65), 'A weapon draft needs between 1 and 64 items'],
  [project({ packageConfigured: 'true' }), 'Invalid package configuration state'],
  [project({ weapons: [null] }), 'A weapon draft needs an item ID, model and weapon settings'],
  [withProfile({ sockets: [] }), 'Weapon draft is missing its hands, barrel exits or held positions'],
  [withProfile({ sight: { position: [0, 0] } }), 'Weapon draft has a malformed point'],
  [withProfile({ emitters: [null] }), 'Weapon draft has a malformed point'],
  [withGun({ fireInterval: Infinity }), 'Expected finite, acyclic JSON data'],
  [withEntry({ model: { data: 'A'.repeat(MAX_MODEL_LENGTH + 1) } }), 'Embedded model is too large'],
  [project({ notes: 'A'.repeat(60 * 1024 * 1024) }), 'Weapon draft is too large'],
])('refuses draft %#', (value, message) => {
  expect(() => readWeaponProjectDraft(value)).toThrow(message);
});

it.each([
  [project({ id: 'My pack' }), 'Invalid pack ID, label, version or weapon list'],
  [project({ label: ' ' }), 'Invalid pack ID, label, version or weapon list'],
  [project({ version: '1.0' }), 'Invalid pack ID, label, version or weapon list'],
  [project({ ammo: [] }), 'Invalid project ammunition'],
  [project({ ammo: { Slug: slug } }), 'Invalid ammunition ID'],
  [project({ ammo: { pistol: slug } }), 'Weapon and ammo IDs must be unique lowercase names'],
  [withEntry({ id: '../gun' }), 'Weapon and ammo IDs must be unique lowercase names'],
  [withGun({ magazine: 0 }), 'Invalid weapon magazine'],
  [withGun({ ammo: 'gone.slug' }), 'the ammunition "gone.slug" is not installed'],
  [withEntry({ model: { builtin: 'glock', scale: 0 } }), 'Invalid weapon model definition'],
  [withEntry({ model: { builtin: 'knife' } }), 'Choose a built-in model or import a GLB'],
  [withEntry({ model: { data: 'AA=A' } }), 'Invalid embedded GLB'],
  [withEntry({ model: { builtin: 'ak', offset: [2000, 0, 0] } }), 'Model offset needs three'],
  [withEntry({ model: { data: glb({ images: [{ uri: 'a.png' }] }) } }), 'Use a self-contained GLB'],
])('saves unfinished project %#, but does not export it', (value, message) => {
  expect(readWeaponProjectDraft(value)).toEqual(value);
  expect(() => exportWeaponFiles(value)).toThrow(message);
});

it('exports only once the package details are set', () => {
  for (const build of [weaponPackage, exportWeaponFiles]) {
    expect(() => build(project({ packageConfigured: false }))).toThrow('Set up this package');
  }
});

it('places imported and built-in models, and prefixes only the pack’s own ammunition', () => {
  const sight = { position: [0, 0.05, 0], eyeRelief: 0.2 };
  const imported = {
    id: 'own',
    definition: { ...pistol.definition, ammo: 'slug', weapon: { ...pistol.definition.weapon, sight } },
    model: { builtin: 'glock', data: glb(), scale: 2 },
  };
  const value = project({
    ammo: { slug },
    weapons: [imported, { ...pistol, model: { builtin: 'smg', data: '' } }],
  });
  const { models, items, provides } = weaponPackage(value);
  const identity = { scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] };
  expect(models).toEqual({
    'my-weapons.own.model': { apiVersion: 1, url: 'models/own.glb', ...identity, scale: 2 },
  });
  expect(provides.items).toEqual(['my-weapons.slug', 'my-weapons.own', 'my-weapons.pistol']);
  expect(items).toMatchObject({
    'my-weapons.own': {
      model: 'my-weapons.own.model',
      ammo: 'my-weapons.slug',
      weapon: { ads: [0, -0.05, -0.2] },
    },
    'my-weapons.pistol': { model: 'smg', ammo: 'ammo9', weapon: { modelTransform: identity } },
  });
  expect(items['my-weapons.own']).not.toHaveProperty('weapon.modelTransform');
  const paths = exportWeaponFiles(value).files.map(({ path }) => path);
  expect(paths.join(' ')).toBe('manifest.json package.json weapons.json index.js README.md models/own.glb');
});

it('decodes a model once for each content, valid or not', () => {
  const decode = vi.spyOn(globalThis, 'atob');
  const inspectModel = cachedModelInspector();
  for (let round = 0; round < 3; round++) {
    validateWeaponProject(withEntry({ model: { data: glb() } }), { inspectModel });
    expect(() => validateWeaponProject(withEntry({ model: { data: 'AAAA' } }), { inspectModel })).toThrow(
      'GLB',
    );
  }
  expect(decode).toHaveBeenCalledTimes(2);
  decode.mockRestore();
});
