import { beforeEach, expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

let round: ServiceRound;
let map: ModeServices['map'];

beforeEach(() => {
  const built = kitMap(() => {}, {
    benches: [{ x: 1, y: 0, z: 1, heading: 0 }],
    zones: [{ name: 'pond', position: { x: 0, y: 0, z: 0 }, size: [2, 2, 2], yaw: 0 }],
    anchors: new Map([['pier', [Object.assign(new V(4, 0, 0), { heading: 1 })]]]),
    spawnPoints: [new V(5, 0, 5)],
    layout: { blocks: ['north', 'south'].map((name) => ({ name, cx: 0, cz: 0 })) },
  });
  const blocks = { n: { name: 'north', tags: ['home'] }, s: { name: 'south' } };
  const bases = [{ districts: ['north'], color: 3 }, { districts: ['gone'] }];
  const objectives = [{ pos: { x: 0, z: 0 }, reward: { cash: 5 } }];
  addPlaces(built, { id: 'test', label: 'Test', start: 'pier', blocks, bases, objectives });
  round = new ServiceRound(built);
  map = round.game.map;
});

test('a mode can query the map', () => {
  expect(map.districts).toEqual(['north', 'south']);
  expect(map.bases).toEqual([{ districts: ['north'], color: 3 }]);
  expect(map.start()).toEqual(Object.assign(new V(4, 0, 0), { heading: 1 }));
  expect(map.places('pier')).toHaveLength(1);
  expect([map.places('constructor'), map.roads, map.fixtures]).toEqual([[], [], {}]);
  expect([map.regionAt(0, 0), map.heightAt(0, 0), map.districtsTagged('home')]).toEqual([
    'world',
    0,
    ['north'],
  ]);
});

test.each([
  ['bases', false],
  ['pier', true],
  ['benches', true],
  ['lamps', false],
  // The district exists but has no spots.
  ['tag:home', false],
  ['constructor', false],
])('whether the map has "%s": %s', (feature, has) => {
  expect(map.has(feature)).toBe(has);
});

test('names and coordinates are checked', () => {
  for (const feature of ['', 'x'.repeat(129), 5]) {
    expect(() => map.has(feature as string)).toThrow('Expected a map feature name');
  }
  for (const ask of [map.heightAt, map.regionAt]) {
    expect(() => ask(0, Number.NaN)).toThrow('Map coordinates must be finite numbers');
  }
});

test('returns copies that a mode can mutate', () => {
  const ask = () => [
    map.bases,
    map.districts,
    map.interest,
    map.benches,
    map.roads,
    map.fixtures,
    map.zones(),
    map.objectiveSites,
    map.spawnPoints,
    map.center,
    map.places('pier'),
    map.start(),
  ];
  const before = JSON.stringify(ask());
  const spoil = (value: unknown): void => {
    if (typeof value !== 'object' || value === null) return;
    for (const member of Object.values(value)) spoil(member);
    for (const key of Object.keys(value)) (value as Record<string, unknown>)[key] = -1;
  };
  spoil(ask());
  expect(JSON.stringify(ask())).toBe(before);
});
