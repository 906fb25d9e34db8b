/*
 * Checks how `ModelLibrary` finds, scales, measures and shares models, using GLB files built in
 * memory. Each test puts files into a map that the asset reader looks up by address, then loads
 * them by id into a new library. The reader and the pack setting are module-wide state, so they
 * are set up before and reset after each test. The small model table gives one kit a scale of 10,
 * which is why sizes come out ten times those of the boxes.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { readAssetsWith } from '../modelFiles/assetFiles.ts';
import { DEPLOY } from '../modelFiles/deploy.ts';
import { editGlb } from '../modelFiles/editGlb.ts';
import { box, glbOf, type Piece } from '../testing/glbFile.ts';
import { ModelLibrary } from './modelLibrary.ts';
import { type ModelTable, modelSettings } from './modelSettings.ts';
import { storeMeasures } from './storeMeasures.ts';

const files = new Map<string, Uint8Array>();
let forget: () => void;
beforeEach(() => {
  // The error text matters: the library appends it to its own message, which a test below
  // compares.
  forget = readAssetsWith(async (address) => {
    const file = files.get(address);
    if (!file) throw new Error('404 Not Found');
    return file;
  });
});
// A pack address left set would make the following tests look for their models in that pack first.
afterEach(() => {
  forget();
  files.clear();
  DEPLOY.modelPack = undefined;
});

/**
 * The overrides replace kit values for single models: `toys/post` is scaled by 2 instead of 10 and
 * is wood instead of metal.
 */
const table: ModelTable = {
  base: 'models/',
  kits: { toys: { dir: 'toy-box', scale: 10, effect: 'metal' } },
  overrides: { 'toys/rug': { collide: false }, 'toys/post': { scale: 2, effect: 'wood' } },
  roads: {},
  sets: {},
};

/**
 * Ids start with the kit's name `toys`, but addresses use its directory `toy-box`. The files stay
 * in the map after loading, so a test can load them again.
 */
async function load(models: Record<string, Piece[]>): Promise<ModelLibrary> {
  for (const [name, pieces] of Object.entries(models))
    files.set(`models/toy-box/${name}.glb`, await glbOf(...pieces));
  return ModelLibrary.load(
    table,
    Object.keys(models).map((name) => `toys/${name}`),
  );
}

test('stands a model in metres on the middle of its ground', async () => {
  const library = await load({
    sunk: [{ geometry: box(0.4, 0.3, 0.2, 5, -0.1, 7) }],
    raised: [{ geometry: box(1, 1, 1, 0, 0.05, 0) }],
    post: [{ geometry: box(0.1, 1, 0.1) }],
  });
  // The box lies around x = 5, z = 7 and starts at -0.1. It must come out centred, from -2 to 2 in
  // x, and lifted so that it begins at 0.
  const sunk = library.get('toys/sunk');
  expect(sunk.size.w).toBeCloseTo(4);
  expect(sunk.size.d).toBeCloseTo(2);
  expect(sunk.size.h).toBeCloseTo(3);
  expect(sunk.effect).toBe('metal');
  expect(sunk.ray?.box.minX).toBeCloseTo(-2);
  expect(sunk.ray?.box.minY).toBeCloseTo(0);
  // What floats above its ground keeps the gap.
  expect(library.get('toys/raised').ray?.box.minY).toBeCloseTo(0.5);
  // Two triangles on each of six sides make 12.
  expect(library.get('toys/post')).toMatchObject({ effect: 'wood', size: { h: 2 }, tris: 12 });
});

test('lets characters walk through what does not collide', async () => {
  const rug = (await load({ rug: [{ geometry: box(1, 1, 1) }] })).get('toys/rug');
  expect(rug.footprint).toEqual([]);
  expect(rug.ray).toBeUndefined();
  // It still has geometry to draw; just the collision is gone.
  expect(rug.parts).toHaveLength(1);
});

test('shares the materials that look the same', async () => {
  const painted = (name: string, texture?: string, color?: [number, number, number]): Piece => ({
    geometry: box(1, 1, 1),
    material: { name, texture, color },
  });
  const library = await load({
    a: [
      painted('wall', '../palette.png'),
      painted('glass', '../palette.png'),
      painted('wall', '../palette.png'),
    ],
    b: [painted('wall', '../palette.png', [1, 0, 0])],
    c: [painted('wall', undefined, [1, 0, 0])],
    d: [painted('wall', undefined, [0, 1, 0])],
    lamp: [painted('matte', '../palette.png'), painted('bulb', '../palette.png')],
  });
  const [wall, glass] = library.get('toys/a').parts;
  // Three meshes with two different materials give two parts.
  expect(library.get('toys/a').parts).toHaveLength(2);
  // With a texture, the colour is left out of the material's key, so the red wall shares the
  // material of the plain one.
  expect(library.get('toys/b').parts[0]?.material).toBe(wall?.material);
  expect(wall?.material).toMatchObject({ name: 'wall', roughness: 0.85 });
  expect(glass?.material).toMatchObject({ name: 'glass', roughness: 0.35 });
  // A bulb is treated as matte, which leaves one material and so one part.
  expect(library.get('toys/lamp').parts).toHaveLength(1);
  // Textured wall, glass and matte, plus the untextured wall in red and in green.
  expect(library.materials.size).toBe(5);
});

test('names the model that can not be had', async () => {
  const library = await load({ a: [{ geometry: box(1, 1, 1) }] });
  expect(() => library.get('toys/b')).toThrow('Model "toys/b" was not loaded (add it to a set in MODELS)');
  await expect(ModelLibrary.load(table, ['boats/a'])).rejects.toThrow(
    'Model kit "boats" is not in MODELS.kits (model boats/a)',
  );
  // Every plain object inherits a `constructor`, so a bare property lookup would take this for a
  // known kit.
  await expect(ModelLibrary.load(table, ['constructor/a'])).rejects.toThrow('Model kit "constructor" is not');
  await expect(library.loadAll(table, ['toys/a', 'toys/gone'])).rejects.toThrow(
    'Could not load model models/toy-box/gone.glb: 404 Not Found',
  );
  // The first 500 bytes of a valid file: it can be read, but ends before its contents do.
  files.set(
    'models/toy-box/torn.glb',
    (files.get('models/toy-box/a.glb') ?? new Uint8Array()).subarray(0, 500),
  );
  await expect(library.loadAll(table, ['toys/torn'])).rejects.toThrow(
    'Could not load model models/toy-box/torn.glb: The file is cut short',
  );
});

test('takes models from a pack, and from their files where the pack lacks them', async () => {
  // Called just to put both files in place; the library it returns is not used.
  await load({ a: [{ geometry: box(1, 1, 1) }], b: [{ geometry: box(1, 1, 1) }] });
  // A pack is JSON that maps ids to base64 files. `btoa` wants one character per byte, hence the
  // detour through a string. This box is 5 high where the file's is 1, so the height tells which
  // of the two was used.
  const packed = btoa(String.fromCharCode(...(await glbOf({ geometry: box(1, 5, 1) }))));
  files.set('pack.json', new TextEncoder().encode(JSON.stringify({ 'toys/a': packed })));
  const heights = async () => {
    const library = await ModelLibrary.load(table, ['toys/a', 'toys/b']);
    return ['toys/a', 'toys/b'].map((id) => Math.round(library.get(id).size.h));
  };
  DEPLOY.modelPack = 'pack.json';
  // `toys/a` comes from the pack, 5 × 10 m high, and `toys/b` from its file.
  expect(await heights()).toEqual([50, 10]);
  DEPLOY.modelPack = 'missing.json';
  // A pack that can't be read does not fail the load; both models come from their files.
  expect(await heights()).toEqual([10, 10]);
});

test('takes the measures from the file, unless they were taken for other settings', async () => {
  const plain = await glbOf({ geometry: box(1, 0.3, 0.5) });
  const measured = await storeMeasures(plain, modelSettings(table, 'toys/a'));
  // Each call replaces the file at the same address and loads a new library, so no earlier model
  // is reused.
  const loaded = async (file: Uint8Array, models = table) => {
    files.set('models/toy-box/a.glb', file);
    return (await ModelLibrary.load(models, ['toys/a'])).get('toys/a');
  };
  const [expected, found] = [await loaded(plain), await loaded(measured)];
  expect(found.size).toEqual(expected.size);
  expect(found.tris).toBe(12);
  expect(found.parts[0]?.position).toEqual(expected.parts[0]?.position);
  expect(found.footprint).toEqual([{ x0: -5, x1: 5, z0: -2.5, z1: 2.5, ranges: [[0, 3]] }]);

  // `solid` holds x0, x1, z0, z1, bottom and top of a box. These values don't fit the geometry, so
  // finding them in the footprint proves that it was read and not computed.
  const lie = editGlb(measured, (description) => {
    const { measures } = description.extras as { measures: { solid: number[] } };
    measures.solid = [0, 1, 0, 1, 0, 9];
  });
  expect((await loaded(lie)).footprint).toEqual([{ x0: 0, x1: 1, z0: 0, z1: 1, ranges: [[0, 9]] }]);
  // Another `minHeight` makes the stored measures invalid. The box is 3 m high, so 0.5 instead of
  // the default changes nothing in the computed footprint, and it must equal the one of the plain
  // file.
  const others = { ...table, overrides: { 'toys/a': { minHeight: 0.5 } } };
  expect((await loaded(lie, others)).footprint).toEqual(expected.footprint);
});
