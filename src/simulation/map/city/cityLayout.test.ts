import { describe, expect, it } from 'vitest';
import type { CityMapDefinition } from '../mapDefinition.ts';
import { validateCityDefinition } from './cityDefinition.ts';
import { buildLayout } from './cityLayout.ts';
import { smallTown } from './testing/stubs.ts';

const layoutOf = (layout: string[], changes: Partial<CityMapDefinition> = {}) =>
  buildLayout(smallTown({ layout, ...changes }));
const sides = ({ blocks }: ReturnType<typeof buildLayout>, bi: number, bj: number) =>
  blocks.find((block) => block.bi === bi && block.bj === bj)?.side;

describe('the lattice of three by three blocks', () => {
  const town = layoutOf(['CSS', 'CHB', '~~~']);

  it('is centred on the world and has a region for every cell', () => {
    expect(town.P).toBe(4);
    expect(town.edge).toMatchObject({ ti0: -2, tj0: -2, nT: 13, mT: 13 });
    expect(town.bounds).toEqual({ minX: -136, maxX: 136, minZ: -136, maxZ: 152 });
    expect(town.grid).toMatchObject({ w: 136, h: 144, originX: -136, originZ: -136 });
    expect(town.grid.names).toEqual(['sea', 'road', 'edge', 'shops', 'homes', 'port', 'shore']);
    expect(town.blocks[0]).toMatchObject({ x0: -88, x1: -40, z0: -88, z1: -40, name: 'shops' });
  });

  it('lets blocks reach down to the water and ends their streets there', () => {
    expect(sides(town, 1, 1)).toEqual({ n: 'road', e: 'road', s: 'sea', w: 'road' });
    expect(town.blocks.find(({ ch }) => ch === 'H')).toMatchObject({ z0: -24, z1: 40 });
    expect(town.grid.nameAt(0, 39)).toBe('port');
    expect(town.grid.nameAt(0, 41)).toBe('sea');
    const lastOfStreet = town.roads.filter(({ ti }) => ti === 4).at(-1);
    expect(lastOfStreet?.conn).toEqual({ n: true, e: false, s: false, w: false });
  });

  it('runs a ring road along the closed land', () => {
    const corner = town.roads[0];
    expect(corner).toMatchObject({ ti: 0, tj: 0, conn: { n: false, e: true, s: true, w: false } });
    expect(corner?.near).toEqual(['C']);
    expect(town.tileAt(-1, 3).kind).toBe('edge');
    expect(town.tileAt(-1, 10).kind).toBe('sea');
    expect(town.tileAt(-50, 3).kind).toBe('sea');
    expect(town.tileAt(0, -50).kind).toBe('edge');
  });
});

it('joins neighbouring blocks of a merging letter, their crossing included', () => {
  const town = layoutOf(['SSC', 'SSC', '~~~'], { mergeSame: ['S'] });
  expect(sides(town, 0, 0)).toEqual({ n: 'road', e: 'merge', s: 'merge', w: 'road' });
  expect(town.tileAt(4, 4)).toMatchObject({ kind: 'block', block: { ch: 'S' } });
  expect(town.blocks[0]).toMatchObject({ x1: -32, z1: -32 });
  expect(town.tileAt(8, 4).kind).toBe('road');
});

it('takes missing letters for sea and "#" for closed land', () => {
  const town = layoutOf(['CS', 'C#C', '~~~']);
  expect(sides(town, 1, 0)?.e).toBe('sea');
  expect(town.tileAt(13, 2).kind).toBe('edge');
  expect(town.tileAt(6, 6).kind).toBe('edge');
  expect(town.tileAt(4, 6).kind).toBe('road');
});

it.each([
  [{ layout: ['CXC'] }, 'MAP.layout uses "X" but MAP.blocks has no entry for it'],
  [
    { layout: ['CXC'], blocks: Object.create({ X: {} }) },
    'MAP.layout uses "C" but MAP.blocks has no entry for it',
  ],
  [{ seed: undefined }, 'MAP.seed must be a number'],
  [{ road: {} }, 'MAP.road and MAP.edge need a ground colour'],
  [{ layout: [] }, 'MAP.layout needs at least one row of blocks'],
  [{ layout: ['~#~'] }, 'MAP.layout has no block of land'],
  [{ cell: 3 }, 'MAP.tile (16 m) must be a whole multiple of MAP.cell (3 m)'],
])('refuses %j', (changes, sentence) => {
  const MAP = smallTown(changes as Partial<CityMapDefinition>);
  expect(() => {
    validateCityDefinition(MAP);
    buildLayout(MAP);
  }).toThrow(sentence);
});
