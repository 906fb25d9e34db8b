/*
 * Runs single district builders on tiny towns and checks what they leave behind. `build` supplies
 * level ground at height 1, stub models and no scene, then returns the kit with its colliders and
 * solids. Most tests read those results, while two spy on `Kit.prototype.place` because they need
 * the position and yaw of each model.
 */
import { expect, it, vi } from 'vitest';
import { MODELS } from '#content/stock/models.ts';
import { mulberry32 } from '#core/random.ts';
import { Kit } from '../../kit.ts';
import type { CityBlockDefinition } from '../../mapDefinition.ts';
import { buildLayout } from '../cityLayout.ts';
import { smallTown, stubLibrary } from '../testing/stubs.ts';
import { DISTRICTS } from './districts.ts';

/** Builds only a town's districts, without streets or edge. */
function build(
  layout: string[],
  definition: Partial<CityBlockDefinition> & { builder: keyof typeof DISTRICTS },
  seed?: number,
) {
  // The seed is spread in only when given, so that otherwise the default of `smallTown` applies.
  // The 'o' blocks shape the surroundings but are not built.
  const MAP = smallTown({
    ...(seed !== undefined && { seed }),
    layout,
    blocks: { X: { name: 'here', ...definition }, o: { name: 'other', builder: 'park' } },
    mergeSame: 'X',
  });
  const town = buildLayout(MAP);
  const kit = new Kit(undefined, town.grid, { heightAt: () => 1 }, stubLibrary());
  const context = { rng: mulberry32(MAP.seed), sets: MODELS.sets, MAP, layout: town };
  for (const block of town.blocks) if (block.ch === 'X') DISTRICTS[definition.builder](kit, block, context);
  // An item can be listed in several cells of an index, so the set reduces it to one entry.
  const posts = [...new Set([...kit.colliderIndex.cells.values()].flat())];
  const solids = [...new Set([...kit.solidIndex.cells.values()].flat())];
  return { kit, town, posts, solids };
}

// In the row of three, the first two blocks merge to the east and put a fountain on their east
// edge, at -32 and 32. The last merges only to the west and adds none.
it.each([
  ['alone, at its middle', ['X'], [0]],
  ['merged to the south, each at its own middle', ['X', 'X'], [0, 0]],
  ['three in a row, on the two lines between them', ['XXX'], [-32, 32]],
])('gives plazas their fountains: %s', (_, layout, expected) => {
  const { posts } = build(layout, { builder: 'plaza' });
  expect(posts.filter(({ r }) => r === 5).map(({ x }) => x)).toEqual(expected);
});

it.each([
  ['a port by the sea', ['X', '~'], { builder: 'harbor' }, 2],
  ['a port with three docks', ['X', '~'], { builder: 'harbor', docks: 3 }, 3],
  ['a port without docks', ['X', '~'], { builder: 'harbor', docks: 0 }, 0],
  ['a port inland', ['X', 'o'], { builder: 'harbor' }, 0],
  ['a beach without a dock', ['X', '~'], { builder: 'beach' }, 0],
  ['a beach with a dock', ['X', '~'], { builder: 'beach', docks: 1 }, 1],
] as const)('builds the jetties of %s', (_, layout, definition, jetties) => {
  const { kit } = build([...layout], definition);
  // Each jetty leaves one 'pier' anchor, one platform and two boat spots, so three independent
  // counts must agree.
  expect(kit.anchors.get('pier') ?? []).toHaveLength(jetties);
  expect(kit.platforms).toHaveLength(jetties);
  expect(kit.boatSpots).toHaveLength(jetties * 2);
});

it('lines every street with buildings and leaves sides without one open', () => {
  const { kit, solids } = build(['X~'], { builder: 'downtown' });
  const tall = solids.filter(({ maxY }) => maxY > 8).map(({ rect }) => rect);
  const [block] = buildLayout(smallTown({ layout: ['S~'] })).blocks;
  if (!block) throw new Error('no block');
  expect(block.side).toMatchObject({ e: 'sea', w: 'road' });
  expect(tall.some(({ cx }) => cx < block.x0 + 12)).toBe(true);
  // The row on the west side fits between those in the north and the south.
  for (const a of tall) {
    // Two rectangles are apart if they are separated along at least one axis; touching edges are
    // allowed.
    for (const b of tall) {
      const apart =
        Math.abs(a.cx - b.cx) >= a.halfWid + b.halfWid || Math.abs(a.cz - b.cz) >= a.halfLen + b.halfLen;
      expect(a === b || apart).toBe(true);
    }
  }
  // One anchor per building front, plus the one in the middle of the block.
  expect(kit.anchors.get('here')?.length).toBe(tall.length + 1);
});

// Dividing fences are recognised by shape: lower than 3 m, thin from north to south, and centred
// exactly on the block's middle line.
it('fences the gardens between two rows of houses', () => {
  const middleFences = (layout: string[]) => {
    const { solids, town } = build(layout, { builder: 'suburb' });
    const block = town.blocks.find(({ ch }) => ch === 'X');
    return solids.filter(({ rect, maxY }) => maxY < 3 && rect.cz === block?.cz && rect.halfLen < 0.1).length;
  };
  expect(middleFences(['o', 'X', 'o'])).toBeGreaterThan(20);
  // With houses on one side only, no dividing fence is needed.
  expect(middleFences(['X', '~'])).toBe(0);
});

it('leads every driveway to the garage, whichever way the house faces', () => {
  const place = vi.spyOn(Kit.prototype, 'place');
  build(['o', 'X', 'o'], { builder: 'suburb' });
  const placed = place.mock.calls.map(([id, x, z, yaw = 0]) => ({ id, x, z, yaw }));
  // Restored before the assertions, so a failing one cannot leave the spy in place for later
  // tests.
  place.mockRestore();
  const driveways = placed.filter(({ id }) => id.includes('driveway'));
  // Relies on the suburb placing all its houses first, one per driveway and in the same order.
  const houses = placed.slice(0, driveways.length);
  expect(new Set(houses.map(({ yaw }) => yaw))).toEqual(new Set([0, Math.PI]));
  // Houses are 10 m wide here, with the garage on the right as seen from the door.
  driveways.forEach(({ x }, n) => {
    const { x: middle = 0, yaw = 0 } = houses[n] ?? {};
    // The cosine is 1 for yaw 0 and -1 for yaw π, so an offset of -2.8 on a turned house also
    // comes out as 2.8.
    expect((x - middle) * Math.cos(yaw)).toBeCloseTo(2.8);
  });
});

it('keeps the surfaces of two paths apart where they cross, to prevent flicker', () => {
  const place = vi.spyOn(Kit.prototype, 'place');
  build(['X'], { builder: 'park' });
  // Pieces placed without a `y` count as lying at 1, the ground height in these tests.
  const paths = place.mock.calls.flatMap(([id, x, z, yaw = 0, { y = 1 } = {}]) =>
    id.includes('path') ? { x, y, z, yaw } : [],
  );
  place.mockRestore();
  // Pieces are 4 m long and 1.6 m wide here.
  const crossings = paths
    .filter(({ yaw }) => yaw === 0)
    .flatMap((a) =>
      paths
        .filter((b) => b.yaw !== 0 && Math.abs(a.x - b.x) < 2.8 && Math.abs(a.z - b.z) < 2.8)
        .map((b) => Math.abs(a.y - b.y)),
    );
  // Pieces overlap when their centres are less than (4 + 1.6) / 2 = 2.8 m apart on both axes. Two
  // pieces of each path do so around the middle, which makes 2 × 2 pairs.
  expect(crossings).toHaveLength(4);
  // Slightly below the rise of 0.01 m, to allow for floating-point rounding.
  expect(Math.min(...crossings)).toBeGreaterThan(0.009);
});

it('keeps the middle of a factory yard free for those who start there', () => {
  // The tank and containers land elsewhere with each seed, so a single seed would prove little.
  for (let seed = 1; seed <= 40; seed++) {
    const { solids, town } = build(['X'], { builder: 'industrial' }, seed);
    const { cx = NaN, cz = NaN } = town.blocks[0] ?? {};
    expect(solids.filter(({ rect }) => rect.contains(cx, cz, 0.5))).toEqual([]);
  }
});
