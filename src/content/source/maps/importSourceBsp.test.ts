/*
 * Builds small BSP files in memory, imports them and checks the resulting document, the report and
 * the messages of refusal; the entity text parser is also called directly. The default map is one
 * floor with a player start. `build`, `importData` and `withBrush` change it through the builder's
 * options, while `patched` overwrites an integer in the finished bytes. Input is in map units with
 * Z up and expected values are in metres with Y up, so a map point (x, y, z) is expected as 0.0254
 * × (x, z, −y).
 */
import { expect, test } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { V } from '#core/vector.ts';
import {
  type BspOptions,
  brush,
  bspFile,
  type Entity,
  floorFace,
  PLAYER_START,
} from '#testing/source/bspFile.ts';
import { courtyardMap } from '#testing/source/courtyardMap.ts';
import { fuzz } from '#testing/source/fuzz.ts';
import { entityData } from './bspEntities.ts';
import { importSourceBsp } from './importSourceBsp.ts';

const FLOOR = floorFace([0, 0, 0], 128, 'abc');
const build = (options: Partial<BspOptions> = {}) => bspFile({ world: [FLOOR], ...options });
const importData = (options?: Partial<BspOptions>) => importSourceBsp(build(options)).document.data;
/**
 * The world is model 0, so the first entry of `models` is the one that an entity places as `*1`.
 * `entity` is spread last and could replace that reference.
 */
const withBrush = (entity: Entity): Partial<BspOptions> => ({
  models: [brush([0, 0, 0], [100, 10, 50], 'wood')],
  entities: [PLAYER_START, { model: '*1', ...entity }],
});

test('a floor becomes an upward-facing mesh in metres, above a fallback terrain', () => {
  // Copying into a new Uint8Array gives a buffer that holds the file and nothing else; a Node
  // Buffer may be a view into a larger shared pool. This also covers ArrayBuffer input and version
  // 19.
  const { document, report } = importSourceBsp(new Uint8Array(build({ version: 19 })).buffer);
  const { objects, terrain, ...data } = document.data;
  expect(objects[0]).toEqual<MapObject>({
    id: 'bsp-mesh-0',
    type: 'mesh',
    label: 'abc',
    yaw: 0,
    color: 0x9c968e,
    position: [1.6256, 0, -1.6256],
    size: [3.2512, 0.01, 3.2512],
    geometry: {
      // Counter-clockwise from above.
      positions: [-0.5, 0, 0.5, 0.5, 0, -0.5, -0.5, 0, -0.5, -0.5, 0, 0.5, 0.5, 0, 0.5, 0.5, 0, -0.5],
      uv: [0, 1, 1, 2, 0, 2, 0, 1, 1, 1, 1, 2],
      groups: [{ start: 0, count: 6, material: 'abc' }],
    },
    properties: { solid: true, walkable: true, sourceMaterial: 'abc' },
  });
  expect(objects[1]).toMatchObject({ id: 'bsp-spawn-0', type: 'spawn', label: 'Source player spawn 1' });
  // In Z the floor spans −3.2512 to 0. Its low side is rounded down to −4 and moved out by one
  // cell to −8; four points then make three cells, which end at 4.
  expect(terrain).toMatchObject({ width: 4, depth: 4, cell: 4, origin: [-4, -16, -8] });
  expect(data).toMatchObject({ bounds: { minX: -4, maxX: 8, minZ: -8, maxZ: 4 }, navCell: 1, ocean: false });
  expect(data.importReport).toBe(report);
});

test('world faces are grouped by material and cell, and a large map gets a coarser navigation grid', () => {
  const { objects, navCell, terrain } = importData({
    world: [
      FLOOR,
      floorFace([1190, 0, 0], 128, 'abc'),
      floorFace([1200, 0, 0], 128, 'abc'),
      floorFace([0, 0, -1200], 128, 'other'),
      floorFace([78_000, 39_000, 0], 128, 'abc'),
    ],
  });
  // Each floor has two triangles, so 12 indices are two floors in one group and each 6 is a floor
  // by itself. The undefined entry is the spawn, which has no geometry.
  expect(objects.map(({ geometry }) => geometry?.groups?.[0]?.count)).toEqual([12, 6, 6, 6, undefined]);
  // The floor at −1200 units lies at −30.48 m, which rounds down to −31, and 8 m below that is
  // −39. The terrain spans 1996 by 1004 m; divided by 200,000 cells that is about 10 m² each, so
  // the cell side of 3.17 m is rounded up to 4.
  expect([navCell, terrain.origin[1]]).toEqual([4, -39]);
});

test('corners along the edges of a face leave no triangle without an area', () => {
  // The corners that neighbours add lie up to a quarter inch off the edge.
  const edge = [0, 16, 64, 100].map((x, n) => [x, n % 2 && 0.2, 0] as const);
  // Ten corners: two edges with four points each, of which every second one is dented inwards by
  // 0.2 units, and the two plain corners on the far side. 0.2 units are 0.00508 m, below the
  // minimum height in `triangulate`.
  const square = [
    ...edge.map(([x, y]) => [y, x, 0] as const),
    ...edge.map(([x, y]) => [x, 128 - y, 0] as const),
    [128, 128, 0] as const,
    [128, 0, 0] as const,
  ];
  const { positions = [] } =
    importData({ world: [{ points: square, material: 'abc' }] }).objects[0]?.geometry ?? {};
  const corners = Array.from({ length: positions.length / 3 }, (_, n) => new V().fromArray(positions, n * 3));
  // Half the Y component of the cross product is the signed area seen from above. A triangle that
  // faces down would be negative, so the minimum below checks the winding as well as the size.
  const upwardAreas = Array.from({ length: corners.length / 3 }, (_, n) => {
    const [a = new V(), b = a, c = a] = corners.slice(n * 3);
    return b.clone().sub(a).cross(c.clone().sub(a)).y / 2;
  });
  expect(upwardAreas).toHaveLength(square.length - 2);
  expect(Math.min(...upwardAreas)).toBeGreaterThan(0.005);
  // The geometry is normalised, so the full square has area 1. The dents remove 25.6 of 16,384
  // square units, which leaves about 0.998, within the tolerance of 0.005.
  expect(upwardAreas.reduce((sum, area) => sum + area)).toBeCloseTo(1, 2);
});

test('a brush entity is turned and moved, and keeps its unturned texture coordinates', () => {
  const still = importData(withBrush({ classname: 'func_illusionary' })).objects[1];
  const entity = { classname: 'func_brush', origin: '64 0 0', angles: '0 90 0', targetname: 'bar' };
  const turned = importData(withBrush({ ...entity, spawnflags: 'x' })).objects[1];
  expect(still).toMatchObject({ label: 'func_illusionary 1', properties: { solid: false } });
  // A quarter turn maps (x, y) to (−y, x), so the brush of 100 by 10 units covers x from −10 to 0,
  // and from 54 to 64 after the move. The centre is 59 × 0.0254 = 1.4986, and the sizes in X and Z
  // have changed places.
  expect(turned).toMatchObject({
    label: 'bar 1',
    position: [1.4986, 0.635, -1.27],
    size: [0.254, 1.27, 2.54],
  });
  // The turn is already part of the mesh, so the entity's own origin and yaw survive only here.
  // The spawnflags `x` are not a number and become 0.
  expect(turned?.properties?.sourceEntity).toEqual({
    classname: 'func_brush',
    model: '*1',
    targetname: 'bar',
    origin: [1.6256, 0, 0],
    yaw: Math.PI / 2,
    spawnflags: 0,
  });
  expect(turned?.geometry?.uv).toEqual(still?.geometry?.uv);
});

test('the report counts what was left out', () => {
  const { report, document } = importSourceBsp(courtyardMap());
  expect(report).toMatchObject({
    version: 20,
    triangles: 278,
    spawnCount: 1,
    meshObjects: document.data.objects.length,
    skippedFaces: 7,
    skippedDisplacements: 1,
  });
  // Joining the entries checks their order too, which a comparison of objects would ignore.
  expect(Object.entries(report.unsupportedEntities).join(' ')).toBe(
    'func_door_rotating,1 prop_door_rotating,1 trigger_once,1',
  );
  // The default sort compares character codes, so upper case comes before lower case.
  expect(report.materials.slice(0, 2)).toEqual(['BRICK/BRICKWALL014A', 'concrete/concretefloor001a']);
  expect(report.materials.join()).not.toMatch(/nature|TOOLS/);
  expect(report.warnings.at(-1)).toBe('1 displacement faces were omitted; terrain may have holes.');
  expect(document.data.markers?.sourceDoors).toEqual([
    { position: [0, 1.3716, -3.2766], yaw: 0, model: 'models/props_c17/door01_left.mdl', name: '' },
  ]);
});

test('empty names and names that are special in JavaScript do not break the import', () => {
  const { importReport } = importData({
    world: ['__proto__', ''].map((material) => ({ ...FLOOR, material })),
    entities: [PLAYER_START, { classname: 'constructor' }, { classname: 'toString' }, { model: 'x' }],
  });
  expect(importReport.materials).toEqual(['materials/__proto__', 'unnamed']);
  // `constructor` is a reserved key and is not counted. `toString` is counted from 1, which would
  // fail if the lookup could find the inherited method of a plain object.
  expect(Object.entries(importReport.unsupportedEntities).join(' ')).toBe('(no class),1 toString,1');
});

test('text is decoded as Windows-1252', () => {
  // The bytes 0x84, 0x80 and 0x93 tell the encodings apart: they are control characters in
  // Latin-1, but quotation marks and the euro sign in Windows-1252.
  const options = withBrush({ classname: 'func_brush', targetname: '\x84\xfc\x80\x93' });
  expect(importData(options).objects[1]?.label).toBe('„ü€“ 1');
});

test('entity text: escapes, bare words, quoted braces and repeated keys', () => {
  // `String.raw` hands the backslashes to the parser untouched. The second `a` replaces the first;
  // `\"` and `\\` lose their backslash, while `\n` stays as two characters.
  const [entity] = entityData(String.raw`{ "a" "1" a "x\"y\\z\n" "{" "}" "empty" "" }`);
  expect([...(entity ?? [])].flat()).toEqual(['a', 'x"y\\z\\n', '{', '}', 'empty', '']);
});

/** The default map with one int32 replaced: in the header, or in a lump. */
function patched(offset: number, value: number, lump?: number): Buffer {
  // The directory starts at byte 8 with 16 bytes for each lump, and the first integer of an entry
  // is the lump's position in the file. Without `lump`, `offset` counts from the start of the
  // file.
  const file = build();
  file.writeInt32LE(value, offset + (lump === undefined ? 0 : file.readInt32LE(8 + lump * 16)));
  return file;
}

/**
 * 1002 corners give 1000 triangles, so 180 such faces reach exactly 180,000 and the floor added
 * after them crosses the limit.
 */
const circle = Array.from({ length: 1002 }, (_, n) => [Math.cos(n), Math.sin(n), 0] as const);

// Each file is built by a function, so the large ones exist only while their own case runs.
// Several sit just past a limit, such as 1035 bytes or 50,001 entities.
test.each<[string, () => Buffer]>([
  ['BSP must be between 1036 bytes and 128 MiB', () => build().subarray(0, 1035)],
  ['Not a Source VBSP file', () => patched(0, 30)],
  ['Unsupported Source BSP version 21; supported: 19 and 20', () => build({ version: 21 })],
  ['BSP lump 35 is outside the file', () => patched(8 + 35 * 16, 1e6)],
  ['Compressed BSP lump 7 is not supported', () => patched(8 + 7 * 16 + 12, 1)],
  ['Invalid BSP lump 3 record size', () => patched(8 + 3 * 16 + 4, 13)],
  ['BSP has no usable geometry or too many faces', () => build({ world: [] })],
  ['BSP entity data exceeds 4 MiB', () => build({ entities: ' '.repeat(2 ** 22 + 1) })],
  ['Invalid BSP entity block', () => build({ entities: '{ } a' })],
  ['Unclosed BSP entity', () => build({ entities: '{ a b' })],
  ['Invalid BSP entity data', () => build({ entities: '{ a }' })],
  ['Unsafe BSP entity key', () => build({ entities: '{ __proto__ b }' })],
  ['Too many BSP entities', () => build({ entities: '{}'.repeat(50_001) })],
  ['Invalid BSP model faces', () => patched(44, 2, 14)],
  ['Invalid BSP entity vector', () => build(withBrush({ origin: '1 2' }))],
  ['Brush entities with pitch/roll require a newer importer', () => build(withBrush({ angles: '15 0 0' }))],
  ['Invalid BSP face edges', () => patched(4, 1, 7)],
  ['Invalid BSP geometry reference', () => patched(0, -99, 13)],
  ['Invalid BSP material string', () => patched(0, 4, 44)],
  ['BSP material name too long', () => build({ world: [{ ...FLOOR, material: 'a'.repeat(1025) }] })],
  ['Invalid BSP coordinate', () => patched(0, 0x7fc00000, 3)],
  [
    'BSP exceeds 180000 imported triangles',
    () => build({ world: [...Array(180).fill({ ...FLOOR, points: circle }), FLOOR] }),
  ],
  ['BSP has no supported visible faces', () => build({ world: [{ ...FLOOR, flags: 0x80 }] })],
  ['BSP has no supported player spawn', () => build({ entities: [{ classname: 'info_player_teamspawn' }] })],
  [
    'BSP footprint exceeds Studio navigation limits',
    () => build({ world: [floorFace([0, 0, 0], 1e5, 'a')] }),
  ],
])('refuses with "%s"', (message, file) => {
  // A string given to `toThrow` needs to match only a part of the message, so the table can hold
  // shortened sentences.
  expect(() => importSourceBsp(file())).toThrow(message);
});

test('models that share their faces cannot multiply the work', () => {
  const models = Array.from({ length: 200 }, () => []);
  const entities = [PLAYER_START, ...models.map((_, n) => ({ model: `*${n + 1}` }))];
  const file = build({ world: [FLOOR, ...Array(999).fill({ ...FLOOR, flags: 4 })], models, entities });
  const lump = file.readInt32LE(8 + 14 * 16);
  // One 64-bit little-endian write sets two fields: the low half makes the first face 0, the high
  // half makes the face count 1000. Each range is valid by itself, as the world has 1000 faces, so
  // only the running sum over the models can refuse the file. The loop starts at 1 to leave the
  // world alone.
  for (let n = 1; n <= models.length; n++) file.writeBigUInt64LE(1000n << 32n, lump + n * 48 + 40);
  expect(() => importSourceBsp(file)).toThrow('Invalid BSP model faces');
});

test('damaged copies import or are refused with a sentence', async () => {
  // This class passes the filter for invisible brushes, so the undamaged file also goes through
  // the placement of a moved and turned model.
  const file = build(withBrush({ classname: 'func_door_rotating', origin: '1 2 3', angles: '0 45 0' }));
  expect(await fuzz(file, 4000, (copy) => importSourceBsp(copy))).toBeGreaterThan(1000);
});
