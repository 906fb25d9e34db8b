import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EditorDocument } from '#content/documents/editorDocument.ts';
import type { MapData, MapDocument, MapObject, MapObjectType } from '#content/documents/mapDocument.ts';
import { envelope, newMap } from '#content/documents/newDocument.ts';
import type { TerrainGrid } from '#content/documents/terrainGrid.ts';
import { setAssetFiles } from '#content/packages/assetTable.ts';
import { PACKAGE_ISSUES, readInstalledPackages } from '#content/packages/installedPackages.ts';
import { V } from '#core/vector.ts';
import { Box3, Group, type Mesh } from '#scene/three.ts';
import type { BuiltMap } from '../builtMap.ts';
import { buildMap } from '../mapCatalogue.ts';
import { documentMapDefinition } from './documentMapDefinition.ts';

/** The header of an 8 by 8 image: passes validation but can't be decoded. */
const IMAGE = {
  mime: 'image/png',
  data: btoa(`\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x08\0\0\0\x08`),
} as const;

let made = 0;
const object = (type: MapObjectType, more: Partial<MapObject> = {}): MapObject => ({
  id: `${type}-${++made}`,
  type,
  position: [0, 1, 0],
  size: [2, 2, 4],
  yaw: 0,
  color: 0xffffff,
  ...more,
});

/** A 16 by 16 m map with 1 m between samples, changed through editor commands. */
function edited(
  objects: MapObject[],
  data: Partial<MapData> = {},
  head: Partial<MapDocument> = {},
): MapDocument {
  const empty = newMap({ size: 16 });
  const compatibility = { apis: { world: 1, staticMeshes: 1, texturedMeshes: 1 } };
  const document: MapDocument = { ...empty, compatibility, ...head, data: { ...empty.data, ...data } };
  const editor = new EditorDocument(document, { authorize: () => true });
  for (const spawned of objects) editor.execute({ action: 'spawn', object: spawned });
  return editor.snapshot();
}
const ground = (change: Partial<TerrainGrid>): { terrain: TerrainGrid } => ({
  terrain: { ...newMap({ size: 16 }).data.terrain, ...change },
});
/** Flat terrain with a few raised samples. */
const heights = (raised: Record<number, number>): number[] =>
  Object.assign(new Array<number>(17 * 17).fill(0), raised);

const build = (document: MapDocument, scene?: Group): Promise<BuiltMap> =>
  buildMap(documentMapDefinition(document), scene);

beforeEach(() => {
  vi.stubGlobal(
    'createImageBitmap',
    vi.fn(async () => ({ width: 8, height: 8, close() {} })),
  );
});
afterEach(() => {
  vi.unstubAllGlobals();
  setAssetFiles(new Map(), new Map());
});

describe('a document becomes a definition', () => {
  const terrainSentence =
    'Map terrain must cover its declared bounds and fit the initial terrain sample limit.';
  const navigationSentence =
    'Map navigation exceeds this initial loader limit; use a smaller map or coarser navigation grid.';
  it.each<[string, unknown, string]>([
    [
      'no map',
      envelope(
        'bundle',
        'b',
        'B',
        {
          setup: envelope(
            'setup',
            's',
            'S',
            {
              map: { key: 'map:m', version: '1.0.0' },
              mode: { key: 'mode:m', version: '1.0.0' },
            },
            {
              dependencies: [
                { key: 'map:m', version: '1.0.0' },
                { key: 'mode:m', version: '1.0.0' },
              ],
            },
          ),
        },
        { dependencies: [{ key: 'map:m', version: '1.0.0' }] },
      ),
      'Expected a map document',
    ],
    ['ground beside its bounds', edited([], ground({ origin: [-7.998, 0, -8] })), terrainSentence],
    ['a navigation cell beyond the format', edited([], { navCell: 0.2 }), navigationSentence],
    [
      'an object beyond all numbers',
      edited([object('block', { position: [1e300, 0, 0] })]),
      'within 1000 km',
    ],
    [
      'what needs a newer program',
      edited([], {}, { compatibility: { apis: { world: 9 } } }),
      'requires world API 9',
    ],
    [
      'what is not installed',
      edited([], {}, { dependencies: [{ key: 'assets:a', version: '1.0.0' }] }),
      'requires assets:a',
    ],
  ])('except %s', (_, document, sentence) => {
    expect(() => documentMapDefinition(document)).toThrow(sentence);
  });

  it('that holds a copy of its own', () => {
    const document = edited([], ground({ origin: [-7.9995, 0, -8] }));
    const definition = documentMapDefinition(document);
    Object.assign(document.data.spawn, { 0: 99 });
    expect(definition).toMatchObject({ id: 'untitled', navCell: 1, start: 'world' });
    expect(definition.mapDocument.data.spawn[0]).toBe(0);
  });

  it.each([
    [16, undefined, 1],
    [128, 0.25, 0.25],
    [512, undefined, 1],
    [2048, 2, 4],
    [8192, undefined, 16],
  ])('whose navigation grid fits the limit for a map of %d m with cells of %s', (size, navCell, cell) => {
    const document = newMap({ size });
    if (navCell) document.data.navCell = navCell;
    expect(documentMapDefinition(document).navCell).toBe(cell);
  });

  it('however many samples and metres its author gave it', () => {
    const document = newMap({ size: 1023 });
    Object.assign(document.data.terrain, {
      width: 1024,
      depth: 1024,
      cell: 1,
      heights: new Array(1024 ** 2).fill(0),
    });
    const { navCell = 0 } = documentMapDefinition(document);
    expect(Math.ceil(1023 / navCell) ** 2).toBeLessThanOrEqual(512 ** 2);
    expect(navCell).toBeLessThan(2.01);
  });
});

describe('a built map', () => {
  it('has the ground that is drawn, in triangles', async () => {
    const land = ground({ origin: [-8, 10, -8], heights: heights({ 0: 2, 18: 4 }) });
    const map = await build(edited([], { ...land, ocean: false }));
    expect(map.heightAt(-8, -8)).toBe(12);
    expect(map.heightAt(-50, -50)).toBe(12);
    expect(map.heightAt(-7, -7)).toBe(14);
    // The quad is split along the other diagonal, where both triangles are at 0.
    expect(map.heightAt(-7.5, -7.5)).toBe(10);
    expect(map.heightAt(-7.25, -7.25)).toBe(12);
    const triangles = map.terrainTriangles?.();
    expect(triangles?.indices).toHaveLength(16 * 16 * 6);
    expect([...(triangles?.vertices.subarray(0, 9) ?? [])]).toEqual([-8, 12, -8, -8, 10, -7, -7, 10, -8]);
    expect(map.terrainTriangles?.()).toBe(triangles);
  });

  it.each([
    [{}, 1, 1],
    [{ walkable: false }, 1, 0],
    [{ solid: false }, 0, 0],
  ])(
    'has a block with properties %j stand in the way %d and carry feet %d times',
    async (properties, solids, platforms) => {
      const map = await build(edited([object('block', { properties, yaw: Math.PI / 2 })]));
      expect(map.stats).toMatchObject({ solids, platforms });
      for (const { rect, minY, maxY } of map.solidsAt(0, 0)) {
        expect([minY, maxY, rect.contains(1.9, 0), rect.contains(0, 1.9)]).toEqual([0, 2, true, false]);
      }
      for (const { top } of map.platformsAt(0, 0)) expect(top).toBe(2);
    },
  );

  it('finds a block of kilometres wherever people can get, and lists it nowhere else', async () => {
    const map = await build(edited([object('block', { size: [10_000, 2, 10_000] })]));
    for (const at of [-8, 8]) {
      expect(map.solidsAt(at, at)).not.toEqual([]);
      expect(map.platformsAt(-at, at)).not.toEqual([]);
    }
    expect(map.solidIndex.cells.size).toBeLessThan(5000);
  });

  it('has its waters, its sea and the land beside it', async () => {
    const flooded: Partial<MapData> = {
      ...ground({ heights: heights({ 0: -2 }) }),
      water: [
        { x: 0, z: 0, width: 4, depth: 4, level: 1 },
        { x: 2, z: 0, width: 4, depth: 2, level: 3 },
      ],
    };
    const map = await build(edited([], flooded));
    expect([-2, 0, 4, 5].map((x) => map.waterHeightAt?.(x, 0))).toEqual([1, 3, 3, undefined]);
    expect([map.regionAt(-8, -8), map.regionAt(0, 0), map.ocean]).toEqual(['sea', 'world', true]);
    // The nearest shore, also of a lake.
    expect(map.nearestLand(-8, -8)).toEqual(new V(-6, 0, -8));
    expect(map.nearestLand(0, 0)?.length()).toBeCloseTo(4);
    expect(map.nearestLand(8, 8)).toBeUndefined();
    expect(map.nearestLand(-60, -60), 'from far out').toEqual(new V(0, 0, 0));
    const house = object('block', { position: [-5, 3, -7], size: [4, 6, 4] });
    const built = await build(edited([house], flooded));
    expect(built.nearestLand(-8, -8)?.x, 'beside a house').toBeLessThan(-7);
    const inland = await build(edited([], { ...flooded, ocean: false }));
    expect([inland.regionAt(-8, -8), inland.nearestLand(-8, -8), inland.ocean]).toEqual([
      'world',
      undefined,
      false,
    ]);
  });

  it('has the places that its author named, whatever they are called', async () => {
    const named = (type: MapObjectType, name: string) => object(type, { properties: { name } });
    const door = object('door', { size: [1, 2, 0.1] });
    const map = await build(
      edited([
        named('point', ' gate '),
        named('point', 'toString'),
        named('zone', 'yard'),
        object('spawn'),
        door,
      ]),
    );
    expect(map.places('gate')).toEqual([new V(0, 1, 0)]);
    expect(map.places('toString')).toHaveLength(1);
    expect(map.places('valueOf')).toEqual([]);
    expect(map.zones).toEqual([{ name: 'yard', position: { x: 0, y: 1, z: 0 }, size: [2, 2, 4], yaw: 0 }]);
    expect(map.doorDefinitions).toEqual([door]);
    expect([map.spawnPoints, map.places('world'), map.interest]).toEqual(Array(3).fill([new V(0, 1, 0)]));
    expect(map.startSpot()).toBe(map.spawnPoints[0]);
  });

  it('starts people at its own spot when it has no other', async () => {
    const map = await build(edited([], { spawn: [3, 1, 2] }));
    expect([map.spawnPoints, map.places('world')]).toEqual(Array(2).fill([new V(3, 1, 2)]));
  });

  it('has the footprints of installed models', async () => {
    const footprint = [
      {
        x0: -1,
        x1: 0,
        z0: -1,
        z1: 1,
        ranges: [
          [0, 1],
          [2, 3],
        ],
      },
      { x0: 0, x1: 1, z0: -1, z1: 1, ranges: [[0, 3]] },
    ] as const;
    const creator = { label: 'Shelf', size: [2, 3, 2], offset: [0, 0, 0], footprint } as const;
    setAssetFiles(new Map([['a:shelf', { type: 'model', url: 'shelf.glb', creator }]]), new Map());
    const shelf = object('prop', {
      asset: 'a:shelf',
      position: [4, 3, 0],
      size: [4, 6, 2],
      yaw: Math.PI / 2,
    });
    const map = await build(edited([shelf]));
    expect(map.stats).toMatchObject({ solids: 3, platforms: 3 });
    const [low] = map.solidsAt(4, 1);
    expect([low?.minY, low?.maxY]).toEqual([0, 2]);
    expect([low?.rect.contains(4, 1.9), low?.rect.contains(4, -0.1)]).toEqual([true, false]);
  });
});

const floor = { positions: [-0.5, 0, 0.5, 0.5, 0, 0.5, 0.5, 0, -0.5] };
const textured = (type: MapObjectType = 'mesh'): MapObject =>
  object(type, {
    geometry: {
      ...floor,
      uv: [0, 0, 1, 0, 1, 1],
      groups: [{ start: 0, count: 3, material: 'brick' }],
    },
  });
const withPicture: Partial<MapData> = {
  images: { brick: IMAGE },
  materials: { brick: { color: 0xffffff, texture: 'brick' } },
};

describe('a rendered map', () => {
  it('has the same collision as a headless one, and adds its nodes in order', async () => {
    const water = [{ x: 1, z: 0, width: 4, depth: 4, level: 1 }];
    const document = edited([object('block'), textured(), textured()], { ...withPicture, water });
    const scene = new Group();
    const [unseen, drawn] = [await build(document), await build(document, scene)];
    expect(drawn.chunks.map(({ name }) => name)).toEqual([
      'authoring-terrain',
      'authoring-water',
      'authoring-mesh',
      'authoring-mesh',
      '',
    ]);
    for (const chunk of drawn.chunks) expect(scene.getObjectById(chunk.id)).toBe(chunk);
    expect(drawn.chunks.at(-1)?.userData).toEqual({ structuralShadow: true });
    expect([unseen.chunks, unseen.materialLibrary]).toEqual([[], undefined]);
    expect({ ...unseen.stats, meshes: 5 }).toEqual(drawn.stats);
    for (const map of [unseen, drawn]) expect(map.staticMeshes?.heights(0.5, 0.5)).toEqual([1]);
    const [first, second] = drawn.chunks.slice(2) as Mesh[];
    expect(first?.material).toEqual(second?.material);
    expect(createImageBitmap).toHaveBeenCalledTimes(1);
  });

  it.each([
    ['missing', () => new Response(null, { status: 404 }), 'Could not load model: assetpacks/a/shelf.glb'],
    ['damaged', () => new Response('glTF'), 'assetpacks/a/shelf.glb: '],
  ])('draws where a prop is solid when its model is %s, and reports the file', async (_, answer, problem) => {
    vi.stubGlobal('fetch', async () => answer());
    const pack = { type: 'assets', id: 'a', version: '1.0.0', entry: 'a.js', folder: 'a', requires: [] };
    await readInstalledPackages({ catalog: async () => [{ ...pack, directory: 'assetpacks' }] }, () => {});
    const footprint = [{ x0: -1, x1: 0, z0: -1, z1: 1, ranges: [[0, 1] as const] }];
    const creator = { label: 'Shelf', size: [2, 3, 2], offset: [0, 0, 0], footprint } as const;
    const shelf = { type: 'model', url: 'assetpacks/a/shelf.glb', package: 'a', creator };
    setAssetFiles(new Map([['a:shelf', shelf]]), new Map());
    const prop = object('prop', { asset: 'a:shelf', position: [4, 3, 0], size: [2, 3, 2], yaw: Math.PI / 2 });
    const [unseen, drawn] = [await build(edited([prop])), await build(edited([prop]), new Group())];
    const [solid] = drawn.solidsAt(4, 0.5);
    expect(solid).toMatchObject({ minY: 1.5, maxY: 2.5 });
    expect(unseen.solidsAt(4, 0.5)).toEqual([solid]);
    const { min, max } = new Box3().setFromObject(drawn.chunks.at(-1) as Mesh);
    expect([...min, ...max]).toEqual([3, 1.5, 0, 5, 2.5, 1].map((value) => expect.closeTo(value)));
    expect(PACKAGE_ISSUES).toEqual([
      expect.stringContaining(`assets:a (assetpacks/a): Asset a:shelf: ${problem}`),
    ]);
  });

  it('shows a block where the installed version of a pack has no such model', async () => {
    const pack = { type: 'assets', id: 'a', version: '1.1.0', entry: 'a.js', folder: 'a', requires: [] };
    await readInstalledPackages({ catalog: async () => [{ ...pack, directory: 'assetpacks' }] }, () => {});
    const bench = object('prop', { asset: 'a:bench', position: [4, 3, 0], size: [2, 3, 2] });
    for (const scene of [undefined, new Group()]) {
      const map = await build(edited([bench]), scene);
      expect(map.solidsAt(4, 0.5)).toMatchObject([{ minY: 1.5, maxY: 4.5 }]);
    }
    expect(PACKAGE_ISSUES).toEqual([expect.stringContaining('Asset a:bench: ')]);
  });

  it.each<[string, MapObject, string]>([
    ['an undecodable image', textured(), 'Map texture failed to decode'],
    [
      'a model that is not installed',
      object('prop', { asset: 'absent:b' }),
      'Missing or unsupported Creator model: absent:b',
    ],
  ])('leaves nothing behind when it fails for %s', async (_, last, sentence) => {
    vi.mocked(createImageBitmap).mockRejectedValue(new Error('not an image'));
    const scene = new Group();
    await expect(build(edited([object('block'), last], withPicture), scene)).rejects.toThrow(sentence);
    expect(scene.children).toEqual([]);
  });
});

it('has no static meshes when none of them is solid', async () => {
  const ghost = object('mesh', { geometry: floor, properties: { solid: false } });
  expect((await build(edited([ghost]))).staticMeshes).toBeUndefined();
});
