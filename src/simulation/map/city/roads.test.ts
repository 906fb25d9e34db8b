/*
 * Checks which road piece and yaw belong to each connection mask, then what stands along the
 * streets of a small town. The town is built once, and its tests only read the shared layout, kit
 * and list of placed models. buildRoads has to run before them, because it writes each tile's
 * piece and fills the kit's lamps and benches.
 */
import { describe, expect, it } from 'vitest';
import { MODELS } from '#content/stock/models.ts';
import { Kit } from '../kit.ts';
import { buildLayout } from './cityLayout.ts';
import { buildRoads, piece } from './roads.ts';
import { smallTown, stubLibrary } from './testing/stubs.ts';

const turn = Math.PI / 2;

it('turns a piece so that it meets its neighbours', () => {
  // The position in the list is the mask, with n = 1, e = 2, s = 4 and w = 8. Mask 6 gives 'bend
  // 1': the bend joins w and s at yaw 0, and one turn takes them to s and e. Mask 0 matches no
  // piece and falls back to the square.
  const masks = Array.from({ length: 16 }, (_, mask) => {
    const { name, yaw } = piece(mask);
    return `${name} ${yaw / turn}`;
  });
  expect(masks).toEqual([
    'square 0',
    'end 1',
    'end 0',
    'bend 2',
    'end 3',
    'straight 1',
    'bend 1',
    'tee 1',
    'end 2',
    'bend 3',
    'straight 0',
    'tee 2',
    'bend 0',
    'tee 3',
    'tee 0',
    'cross 0',
  ]);
});

describe('the streets of a town', () => {
  const layout = buildLayout(smallTown({ layout: ['SCS', 'SCS', 'SSS'] }));
  const kit = new Kit(undefined, layout.grid, { heightAt: () => 2 }, stubLibrary());
  const placed: { id: string; x: number; z: number }[] = [];
  // Bound before it is replaced, so that the recording wrapper calls the real method and not
  // itself.
  const place = kit.place.bind(kit);
  kit.place = (id, x, z, yaw, options) => {
    placed.push({ id, x, z });
    return place(id, x, z, yaw, options);
  };
  buildRoads(kit, layout, MODELS);
  const tileAt = (ti: number, tj: number) => layout.roads.find((tile) => tile.ti === ti && tile.tj === tj);

  it('have crosswalks and traffic lights only beside busy blocks', () => {
    const crossing = tileAt(4, 4);
    const quiet = tileAt(12, 4);
    expect([crossing?.piece, quiet?.piece]).toEqual(['cross', 'tee']);
    const modelAt = (tile = crossing) => placed.find(({ x, z }) => x === tile?.x && z === tile?.z)?.id;
    expect([modelAt(), modelAt(quiet)]).toEqual([MODELS.roads.crossWalk, MODELS.roads.tee]);
    const lights = placed.filter(({ id }) => id === MODELS.sets.trafficLight[0]);
    // Of the busy letters, this layout contains only C. Each busy junction gets two lights.
    const busy = layout.roads.filter(
      ({ near, piece: name }) => near.includes('C') && /cross|tee/.test(name ?? ''),
    );
    expect(lights).toHaveLength(busy.length * 2);
  });

  it('are lit once a straight tile, from the side across from its bench', () => {
    const straights = layout.roads.filter(({ piece: name }) => name === 'straight');
    expect(kit.lamps).toHaveLength(straights.length);
    for (const { x, z } of kit.lamps) {
      const near = straights.some((tile) => Math.hypot(tile.x - x, tile.z - z) < 5.1);
      expect(near).toBe(true);
    }
    // Repeats the rule of buildRoads: a bench needs a busy straight tile in every third row.
    const busyRows = straights.filter(({ near, tj }) => near.includes('C') && tj % 3 === 0);
    expect(kit.benches).toHaveLength(busyRows.length);
    for (const bench of kit.benches) {
      const tile = busyRows.find(({ x, z }) => Math.hypot(x - bench.x, z - bench.z) < 8);
      const lamp = kit.lamps.find(({ x, z }) => tile && Math.hypot(x - tile.x, z - tile.z) < 5.1);
      // A seated character faces the lamp across the road.
      const [dx, dz] = [(lamp?.x ?? 0) - bench.x, (lamp?.z ?? 0) - bench.z];
      // The heading points along (sin, cos), so a positive dot product means that the lamp is in
      // front of the bench.
      expect(dx * Math.sin(bench.heading) + dz * Math.cos(bench.heading)).toBeGreaterThan(0);
    }
  });
});
