import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { MapDefinition } from './mapDefinition.ts';
import type { MapRecord } from './mapRecord.ts';
import { addPlaces } from './places.ts';

const dock = new V(9, 0, 0);
const home = new V(1, 0, 0);

const built = (definition: Partial<MapDefinition> = {}, record: Partial<MapRecord> = {}) =>
  addPlaces(
    {
      layout: {
        blocks: [
          { name: 'homes', cx: 0, cz: 0, bi: 0, bj: 0 },
          { name: 'port', cx: 10, cz: 0, bi: 1, bj: 0 },
          { name: 'homes', cx: 20, cz: 0, bi: 2, bj: 0 },
        ],
      },
      anchors: new Map([
        ['homes', [home]],
        ['port', [dock]],
        ['pier', [dock, home]],
      ]),
      interest: [dock],
      spawnPoints: [new V(0, 1, 0), new V(10, 1, 1), new V(10, 1, -1)],
      benches: [],
      ...record,
    } as MapRecord,
    {
      id: 'm',
      label: 'M',
      blocks: {
        H: { name: 'homes', tags: ['home'] },
        P: { name: 'port', tags: ['work', 'home'] },
        Q: { name: 'quarry', tags: ['work'] },
        '~': { name: 'sea', tags: ['home'] },
      },
      ...definition,
    },
  );

test('finds districts, their spots and those of a tag', () => {
  const map = built();
  expect(map.districts).toEqual(['homes', 'port']);
  expect(map.districtsTagged('home')).toEqual(['homes', 'port']);
  expect(map.districtsTagged('work')).toEqual(['port']);
  expect(map.tagged('home')).toEqual([home, dock]);
  expect(map.places('port')[0]).toBe(dock);
  expect(map.places('constructor')).toEqual([]);
});

test('tells what a mode would miss', () => {
  const bases = [{ districts: ['quarry'] }, { districts: ['port', 'quarry'] }, { districts: ['homes'] }];
  const map = built({ bases });
  expect(map.bases).toEqual(bases.slice(1));
  const needs = [
    'bases',
    'tag:home',
    'tag:leisure',
    'spawnPoints',
    'benches',
    'zones',
    'pier',
    'homes',
    'toString',
  ];
  expect(map.missing(needs)).toEqual(['tag:leisure', 'benches', 'zones', 'toString']);
  expect(map.missing()).toEqual([]);
  expect(built({ bases: bases.slice(0, 2) }).has('bases')).toBe(false);
  // The map's arrays are read at query time.
  map.benches.push({ x: 0, y: 0, z: 0, heading: 0 });
  expect(map.has('benches')).toBe(true);
});

test('puts objectives on the nearest start, the earlier of two', () => {
  const map = built({
    objectives: [
      { id: 'a', block: [1, 0] },
      { id: 'b', block: [9, 9] },
      { id: 'c', block: [9, 9], pos: { x: 1, z: 0 } },
      { id: 'd' },
    ],
  });
  expect(map.objectiveSites.map(({ id, pos }) => [id, pos.x, pos.z])).toEqual([
    ['a', 10, 1],
    ['c', 0, 0],
  ]);
  expect(map.objectiveSites[0]?.pos).not.toBe(map.spawnPoints[1]);
  expect(built({ objectives: [{ block: [1, 0] }] }, { spawnPoints: [] }).objectiveSites).toEqual([]);
});

test('starts at its start anchor, else a point of interest, else a spawn point', () => {
  expect(built({ start: 'pier' }).startSpot()).toBe(dock);
  expect(built({ start: 'moon' }).startSpot()).toBe(dock);
  const map = built({}, { interest: [] });
  expect(map.startSpot()).toBe(map.spawnPoints[0]);
  map.spawnPoints.length = 0;
  expect(map.startSpot()).toBeUndefined();
});
