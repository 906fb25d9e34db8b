/*
 * Checks how a placed box finds its centre and how creator models are listed, looked up and turned
 * into solid boxes. The placement tests pass plain values, while the model tests first fill the
 * shared asset table, which is emptied after each test.
 */
import { afterEach, expect, it } from 'vitest';
import { type AssetFile, setAssetFiles } from '#content/packages/assetTable.ts';
import { creatorAsset, creatorAssets, modelSize, solidBoxes } from './creatorProps.ts';
import { placementSnap, surfacePlacement } from './placement.ts';

// An undefined step means that the call must throw. Bypass turns a valid setting into 0 but does
// not excuse an invalid one, as the "near" row shows.
it.each<[Parameters<typeof placementSnap>, number | undefined]>([
  [[], 0.1],
  [['auto', { recommended: 0.5 }], 0.5],
  [['0'], 0],
  [['1'], 1],
  [[100], 100],
  [['1', { bypass: true }], 0],
  [[''], undefined],
  [[' '], undefined],
  [['101'], undefined],
  [['-1'], undefined],
  [['near', { bypass: true }], undefined],
  [['auto', { recommended: NaN }], undefined],
])('the snap of %j is %j', (settings, step) => {
  if (step === undefined) {
    expect(() => placementSnap(...settings)).toThrow('Placement snap must be Auto or 0–100 meters');
  } else expect(placementSnap(...settings)).toBe(step);
});

// The centre lies half the box's extent plus 0.01 from the surface: 0.5 + 0.01 = 0.51 on the
// ground, even with a normal of length 2. Steps of 0.5 move x from 0.3 to 0.5 and z from 0.8 to 1,
// but leave the height alone. At the wall, the quarter turn brings the depth of 1 to face it, not
// the width of 2.
it.each<[string, Parameters<typeof surfacePlacement>, number[]]>([
  [
    'freely on the ground',
    [
      [0.3, 0, 0.8],
      [0, 2, 0],
      [1, 1, 1],
    ],
    [0.3, 0.51, 0.8],
  ],
  ['in steps along the ground', [[0.3, 0, 0.8], [0, 1, 0], [1, 1, 1], 0, 0.5], [0.5, 0.51, 1]],
  ['off a wall by half its turned depth', [[0, 3, 0], [1, 0, 0], [2, 1, 1], Math.PI / 2], [0.51, 3, 0]],
])('a box rests %s', (_, surface, centre) => {
  // A missing expected axis becomes NaN, which fails the comparison.
  surfacePlacement(...surface).forEach((value, axis) => {
    expect(value).toBeCloseTo(centre[axis] ?? NaN, 9);
  });
});

it('keeps its distance from a slope when it snaps along it', () => {
  const normal = [0.6, 0.8, 0];
  const away = (step: number): number => {
    const [x, y] = surfacePlacement([1.37, 2.11, 0.4], normal, [1, 2, 1], 0.3, step);
    // The normal has length one, so this dot product is the distance along it; z drops out because
    // its component is 0.
    return x * 0.6 + y * 0.8;
  };
  expect(away(0.5)).toBeCloseTo(away(0), 8);
});

it('refuses what is no surface', () => {
  expect(() => surfacePlacement([0, 0, 0], [0, 0, 0], [1, 1, 1])).toThrow('Placement needs a surface normal');
  expect(() => surfacePlacement([0, 0, 0], [0, 1, 0], [1, 0, 1])).toThrow('Invalid surface placement');
  expect(() => surfacePlacement([0, 0], [0, 1, 0], [1, 1, 1])).toThrow('Invalid surface placement');
});

const creator = { label: 'Cone', size: [1, 2, 1], offset: [0, 0, 0], footprint: [] } as const;
/**
 * The overrides come last, so an explicit undefined removes the creator record.
 */
const asset = (more: object = {}): AssetFile => ({ type: 'model', url: 'cone.glb', creator, ...more });

afterEach(() => setAssetFiles(new Map(), new Map()));

it('lists the models that can be placed, and tells which can’t', () => {
  const broken: [string, object][] = [
    ['a:sound', { type: 'sound' }],
    ['a:plain', { creator: undefined }],
    ['a:flat', { creator: { ...creator, size: [1, 0, 1] } }],
    ['a:lost', { creator: { ...creator, offset: [0, 0] } }],
    ['a:hollow', { creator: { ...creator, footprint: [{ x0: 0 }] } }],
    ['a:steep', { creator: { ...creator, slope: [0, Number.NaN] } }],
  ];
  const rows: [string, AssetFile][] = broken.map(([id, more]) => [id, asset(more)]);
  setAssetFiles(new Map([['a:cone', asset()], ...rows]), new Map());
  // Listing drops only the sound and the entry without a creator record. The other malformed
  // models still appear and are refused on lookup.
  expect(creatorAssets().map(({ id }) => id)).toEqual(['a:cone', 'a:flat', 'a:lost', 'a:hollow', 'a:steep']);
  expect(creatorAsset('a:cone').creator.label).toBe('Cone');
  // "constructor" is a name that plain objects inherit, so a lookup must not mistake it for an
  // entry.
  for (const id of [...broken.map(([name]) => name), 'constructor']) {
    expect(() => creatorAsset(id)).toThrow(`Missing or unsupported Creator model: ${id}`);
  }
  setAssetFiles(new Map([['a:cone', asset({ creator: { ...creator, snap: 101 } })]]), new Map());
  expect(() => creatorAsset('a:cone')).toThrow('Placement snap must be Auto or 0–100 meters');
});

it.each([
  ['as it is', 0, { x: 1, z: 0, width: 2, depth: 6 }],
  ['to the left', Math.PI / 2, { x: 0, z: -1, width: 6, depth: 2 }],
  ['round', Math.PI, { x: -1, z: 0, width: 2, depth: 6 }],
])('a footprint follows a model that is scaled and turned %s', (_, assetYaw, expected) => {
  // Scaled to 4 by 6, this half spans x from 0 to 2, hence centre 1 and width 2. A quarter turn
  // moves that centre to z = -1 and swaps width and depth. Height scales from 2 to 8, so the range
  // 0 to 1 becomes 0 to 4.
  const footprint = [{ x0: 0, x1: 0.5, z0: -0.5, z1: 0.5, ranges: [[0, 1]] }];
  setAssetFiles(new Map([['a:half', asset({ creator: { ...creator, footprint } })]]), new Map());
  // The box is 4 m wide and 6 m deep around the model before its turn.
  const size = modelSize({ size: [4, 8, 6], assetYaw });
  const [box] = solidBoxes({ asset: 'a:half', size, assetYaw });
  expect(box).toMatchObject({ low: 0, high: 4 });
  for (const [name, metres] of Object.entries(expected)) {
    expect(box?.[name as keyof typeof expected], name).toBeCloseTo(metres);
  }
});
