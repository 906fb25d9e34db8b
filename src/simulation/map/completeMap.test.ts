import { expect, it, test } from 'vitest';
import { OrientedRect } from '#core/orientedRect.ts';
import { SpatialHash } from '#core/spatialHash.ts';
import { V } from '#core/vector.ts';
import { completeMap } from './completeMap.ts';

const rect = { cx: 20, cz: 0, ux: 0, uz: 2, halfLen: 3, halfWid: 1 };
const wall = { rect, minY: 0, maxY: 2 };
const outline = (fields: object = {}) => ({
  heightAt: (x: number) => (x < 0 ? -1 : 1),
  bounds: { minX: -40, maxX: 40, minZ: 0, maxZ: 40 },
  layout: { blocks: [{ name: 'yard', cx: 0, cz: 0 }] },
  anchors: { yard: [{ x: 1, y: 1, z: 1, heading: 2 }] },
  interest: [],
  spawnPoints: [{ x: 5, y: 1, z: 5 }],
  ...fields,
});

/** Buckets like the game's own, with no method but these. */
class OtherHash {
  size = 8;
  cells = new Map<number, object[]>();
  key = (i: number, j: number) => i * 1000 + j;
  insert(item: object, minX: number, minZ: number, maxX: number, maxZ: number) {
    for (let i = Math.floor(minX / 8); i <= Math.floor(maxX / 8); i++)
      for (let j = Math.floor(minZ / 8); j <= Math.floor(maxZ / 8); j++)
        this.cells.set(this.key(i, j), [...this.at(i * 8, j * 8), item]);
  }
  remove() {}
  at = (x: number, z: number) => this.cells.get(this.key(Math.floor(x / 8), Math.floor(z / 8))) ?? [];
}

test.each([
  ['a list', () => [wall]],
  [
    'a spatial hash of another class',
    () => {
      const hash = new OtherHash();
      hash.insert(wall, 16, -8, 24, 8);
      return hash;
    },
  ],
  ['a table of cells', () => ({ cells: { a: [wall], b: [wall] } })],
])('indexes the solids of %s', (_, solidIndex) => {
  const map = completeMap('yard', outline({ solidIndex: solidIndex() }));
  const found = map.solidIndex.within(15, -5, 25, 5);
  expect(found).toEqual([{ ...wall, effect: 'stone', rect: new OrientedRect(20, 0, 0, 1, 3, 1) }]);
  expect(map.solidsAt(20, 0)).toEqual(found);
  // Doors and objects add themselves to the index later.
  map.solidIndex.insert({ ...found[0]!, minY: 5 }, -20, -20, -20, -20);
  expect(map.solidsAt(-20, -20)).toHaveLength(1);
});

it('makes what the game needs of plain data, and leaves a complete map as it is', () => {
  const map = completeMap('yard', outline({ colliderIndex: [{ x: 0, z: 9, r: 1, top: 3 }] }));
  expect(map).toMatchObject({ center: { x: 0, z: 20 }, lamps: [], boatSpots: [] });
  expect(map.anchors.get('yard')?.[0]).toBeInstanceOf(V);
  expect(map.anchors.get('yard')?.[0]).toMatchObject({ x: 1, heading: 2 });
  expect(map.collidersAt(0, 9)).toMatchObject([{ top: 3, effect: 'wood' }]);
  expect([map.regionAt(-5, 0), map.regionAt(5, 0)]).toEqual(['sea', 'world']);
  expect(map.nearestLand(-5, 0)).toBe(map.spawnPoints[0]);
  const { solidIndex, spawnPoints } = map;
  const again = completeMap('yard', map);
  expect(again.solidIndex).toBe(solidIndex);
  expect(again.spawnPoints[0]).toBe(spawnPoints[0]);
});

it('keeps `this` of the methods that it calls apart from the map', () => {
  const methods = {
    level: 3,
    heightAt() {
      return this.level;
    },
    waterHeightAt() {
      return this.level + 1;
    },
    nearestLand() {
      return { x: this.level };
    },
    regionAt() {
      return `level ${this.level}`;
    },
  };
  const { heightAt, waterHeightAt, nearestLand, regionAt } = completeMap('yard', outline(methods));
  expect([heightAt(0, 0), waterHeightAt?.(0, 0)]).toEqual([3, 4]);
  expect(nearestLand(0, 0)).toEqual({ x: 3 });
  expect(regionAt(0, 0)).toBe('level 3');
});

test.each([
  [undefined, '"build" must return the map'],
  [{ heightAt: 2 }, 'the "heightAt" that "build" returns must be a function (x, z) that'],
  [{ heightAt: () => {} }, 'the "heightAt" that "build" returns must be a function (x, z) that'],
  [
    { bounds: { minX: 5, maxX: 5, minZ: 0, maxZ: 1 } },
    'the "bounds" that "build" returns must be { minX, maxX',
  ],
  [{ layout: undefined }, 'the "layout" that'],
  [{ spawnPoints: [{ x: 1, z: 1 }] }, 'the "spawnPoints" that "build" returns must be a list of points'],
  [{ interest: [[1, 2, 3]] }, 'the "interest" that'],
  [{ anchors: { yard: { x: 1, y: 1, z: 1 } } }, 'the "anchors" that'],
  [
    { solidIndex: [{ minY: 0, maxY: 2 }] },
    'the "solidIndex" that "build" returns must be a list of { rect: {',
  ],
  [{ platformIndex: new SpatialHash().at }, 'the "platformIndex" that'],
  [{ lamps: {} }, 'the "lamps" that "build" returns must be a list'],
])('names the map and what is wrong with %j', (fields, problem) => {
  expect(() => completeMap('yard', fields && outline(fields))).toThrow(`Map yard: ${problem}`);
});
