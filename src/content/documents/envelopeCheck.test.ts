import { describe, expect, it } from 'vitest';
import { contentReadiness } from './contentReadiness.ts';
import { parseDocument, serializeDocument } from './documentText.ts';
import { validateEnvelope } from './envelopeCheck.ts';
import type { ContentEnvelope, MapDocument, MapObject } from './mapDocument.ts';
import { envelope, newMap } from './newDocument.ts';

const block: MapObject = { id: 'a', type: 'block', position: [0, 0, 0], size: [1, 1, 1], yaw: 0, color: 1 };
const triangle = [0, 0, 0, 0.501, 0, 0, 0, 0.5, 0];
const png = (width: number, height: number): string => {
  const bytes = new Uint8Array(27);
  bytes.set([137, 80, 78, 71]);
  new DataView(bytes.buffer).setUint32(16, width);
  new DataView(bytes.buffer).setUint32(20, height);
  return btoa(String.fromCharCode(...bytes));
};

/** A valid map that uses every feature; each case corrupts one thing. */
function rich(): MapDocument {
  const map = newMap({ size: 8 });
  const apis = ['lighting', 'mapPlaces', 'staticMeshes', 'texturedMeshes', 'modelDoors', 'meshDoors'];
  map.compatibility = { apis: Object.fromEntries(apis.map((api) => [api, 1])) };
  Object.assign(map.data, {
    images: { brick: { mime: 'image/png', data: png(2048, 1) } },
    materials: { wall: { color: 0xff, texture: 'brick', roughness: 1 } },
    water: [{ x: 0, z: 0, width: 8192, depth: 1, level: 0 }],
    groups: [{ id: 'g', members: ['a', 'm'] }],
    ocean: false,
  });
  map.data.objects.push(
    { ...block },
    { ...block, id: 'p', type: 'point', properties: { name: 'x'.repeat(64) } },
    {
      ...block,
      id: 'm',
      type: 'mesh',
      geometry: { positions: triangle, groups: [{ start: 0, count: 3, material: 'wall' }] },
    },
    { ...block, id: 'd', type: 'door', asset: 'city:door', assetYaw: -Math.PI },
  );
  return map;
}

type Corrupt = (map: MapDocument & { data: Record<string, unknown> }) => void;

describe('validateEnvelope', () => {
  it('accepts a map that uses everything', () => {
    expect(() => validateEnvelope(rich())).not.toThrow();
  });

  const set =
    (index: number, change: object): Corrupt =>
    (map) =>
      Object.assign(map.data.objects[index] as object, change);
  it.each<[string, Corrupt]>([
    ['Invalid Zembrick content header', (map) => Object.assign(map, { id: '-x' })],
    [
      'Unsupported content format 2; this runtime supports 1. Keep',
      (map) => Object.assign(map, { formatVersion: 2 }),
    ],
    ['Expected a stable major.minor.patch version', (map) => Object.assign(map, { version: '01.0.0' })],
    ['Unsafe content key', (map) => Object.assign(map.data, { markers: JSON.parse('{"__proto__": 1}') })],
    [
      'Named places require mapPlaces version 1',
      (map) => Object.assign(map.compatibility.apis ?? {}, { mapPlaces: 2 }),
    ],
    [
      'Model doors require modelDoors API 1',
      (map) => delete (map.compatibility.apis as Record<string, number>).modelDoors,
    ],
    ['Duplicate object id a', set(1, { id: 'a' })],
    ['A place marker needs a name of 1 to 64 characters', set(1, { properties: { name: 'x'.repeat(65) } })],
    ['Invalid object transform', set(0, { size: [1, 1, 10_000.5] })],
    ['Invalid object color', set(0, { color: 0x1000000 })],
    ['Prop needs a package asset ID', set(0, { type: 'prop', asset: 'lamp' })],
    ['Choose one door appearance', set(3, { model: 'city.door' })],
    ['Invalid door model scale', set(3, { modelScale: 1 })],
    ['Door asset rotation must be a quarter turn', set(3, { assetYaw: Math.PI / 4 })],
    ['Door dimensions exceed the supported panel size', set(3, { size: [1, 1, 2.01] })],
    [
      'Invalid normalized static mesh triangles',
      set(2, { geometry: { positions: [0.5011, ...triangle.slice(1)] } }),
    ],
    ['Invalid mesh UV coordinates', set(2, { geometry: { positions: triangle, uv: [0, 0, 1, 1] } })],
    [
      'Mesh groups must cover all triangles',
      set(2, {
        geometry: {
          positions: [...triangle, ...triangle],
          groups: [{ start: 0, count: 3, material: 'wall' }],
        },
      }),
    ],
    [
      'Mesh references missing map material',
      set(2, {
        geometry: { positions: triangle, groups: [{ start: 0, count: 3, material: 'constructor' }] },
      }),
    ],
    [
      'Invalid embedded PNG image',
      (map) => Object.assign(map.data.images?.brick as object, { data: 'ab=c' }),
    ],
    [
      'Invalid PNG header',
      (map) => Object.assign(map.data.images?.brick as object, { data: btoa('x'.repeat(27)) }),
    ],
    [
      'PNG dimensions exceed 2048',
      (map) => Object.assign(map.data.images?.brick as object, { data: png(1, 2049) }),
    ],
    [
      'Invalid map material reference',
      (map) => Object.assign(map.data.materials?.wall as object, { texture: 'toString' }),
    ],
    [
      'Invalid map material scalar',
      (map) => Object.assign(map.data.materials?.wall as object, { roughness: 1.2 }),
    ],
    [
      'Group g references unknown object z',
      (map) => Object.assign(map.data, { groups: [{ id: 'g', members: ['a', 'z'] }] }),
    ],
    [
      'A group cannot contain itself',
      (map) =>
        Object.assign(map.data, {
          groups: [
            { id: 'g', members: ['a', 'h'] },
            { id: 'h', members: ['m', 'g'] },
          ],
        }),
    ],
    ['Invalid map bounds', (map) => Object.assign(map.data.bounds, { minX: 4 })],
    ['Invalid terrain height grid', (map) => map.data.terrain.heights.pop()],
    ['Invalid terrain paint grid', (map) => Object.assign(map.data.terrain, { paint: ['sand'] })],
    [
      'Invalid water regions',
      (map) => Object.assign(map.data, { water: new Array(129).fill(map.data.water?.[0]) }),
    ],
  ])('says "%s"', (message, corrupt) => {
    const map = rich();
    corrupt(map as MapDocument & { data: Record<string, unknown> });
    expect(() => validateEnvelope(map)).toThrow(message);
  });

  // A quadratic walk of each group's parents would run into the test's timeout.
  it('refuses hostile documents', () => {
    const deep = newMap();
    deep.data.markers = JSON.parse(`${'{"a":'.repeat(100_000)}1${'}'.repeat(100_000)}`);
    const chain = newMap();
    chain.data.objects.push(...Array.from({ length: 20_001 }, (_, n) => ({ ...block, id: `o${n}` })));
    chain.data.groups = Array.from({ length: 20_000 }, (_, n) => ({
      id: `g${n}`,
      members: [`o${n}`, n === 19_999 ? 'g0' : `g${n + 1}`],
    }));
    expect(() => validateEnvelope(deep)).toThrow('Content nesting is too deep');
    expect(() => validateEnvelope(chain)).toThrow('A group cannot contain itself');
  });
});

describe('the text form', () => {
  it('keeps unknown members, writes number arrays on one line and round-trips', () => {
    const map = rich();
    Object.assign(map, { later: { a: [], b: {}, c: [1.5, -0, 1e21], d: ['ü\n', null] } });
    const text = serializeDocument(map);
    expect(serializeDocument(parseDocument(text))).toBe(text);
    expect(text).toContain(
      '\n  "later": {\n    "a": [],\n    "b": {},\n    "c": [1.5,0,1e+21],\n    "d": [\n      "ü\\n",\n      null\n    ]\n  }\n}\n',
    );
  });
});

describe('contentReadiness', () => {
  const map = { key: 'map:city', version: '1.0.0' };
  const mode = { key: 'mode:war', version: '1.0.0' };
  const sha256 = 'a'.repeat(64);
  const packages = [map, mode].map((entry) => ({ ...entry, sha256 }));
  const environment = { engineVersion: '0.1.8', apis: { world: [1] }, packages };
  const setup = () => envelope('setup', 's', 'Setup', { map, mode }, { dependencies: [map, mode] });

  it('asks a setup for exact packages', () => {
    const loose = {
      ...setup(),
      dependencies: [{ key: map.key, range: { min: '1.0.0' } }, mode],
    } as ContentEnvelope;
    expect(() => validateEnvelope(loose)).toThrow('Setup map must be declared as an exact dependency');
    expect(contentReadiness(setup(), environment)).toEqual({ ok: true, issues: [] });
  });

  it('reports what a bundle leaves open', () => {
    const bundle = envelope(
      'bundle',
      'b',
      'Bundle',
      { setup: setup() },
      { dependencies: [{ ...map, sha256 }] },
    );
    expect(contentReadiness(bundle, environment).issues).toEqual([
      { code: 'unlocked-dependency', message: 'Bundle omits setup dependency mode:war.' },
    ]);
    expect(contentReadiness({ ...bundle, magic: 'X' }, environment).issues[0]?.code).toBe('format');
  });

  it('reports malformed dependencies', () => {
    const dependencies = [map, mode, null] as unknown as ContentEnvelope['dependencies'];
    const bundle = envelope(
      'bundle',
      'b',
      'Bundle',
      { setup: { ...setup(), dependencies } },
      { dependencies },
    );
    expect(contentReadiness(bundle, environment).issues.map(({ code }) => code)).toEqual([
      'invalid',
      'invalid',
    ]);
  });
});
