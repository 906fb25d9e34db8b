import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import type { Kit } from '../map/kit.ts';
import { kitMap } from '../testing/kitMap.ts';
import { NavGrid } from './navGrid.ts';
import { PathSearch } from './pathSearch.ts';
import { PathService } from './pathService.ts';
import { isShortcut, type Waypoint } from './smoothPath.ts';

/** Hills with a maze of walls, low decks and posts on them. */
function rubble(seed: number): NavGrid {
  const random = mulberry32(seed);
  const place = (): [number, number] => [random() * 60 - 30, random() * 60 - 30];
  const heightAt = (x: number, z: number): number => Math.sin(x / 5) + Math.cos(z / 7) + 2;
  const build = (kit: Kit): void => {
    for (let n = 0; n < 60; n++) kit.solid(...place(), 0.5 + random() * 14, 0.3, random() * 3, 0, 6);
    for (let n = 0; n < 8; n++) kit.platform(...place(), 6, 9, random() * 3, 2 + random() * 2);
    for (let n = 0; n < 30; n++) kit.circle(...place(), 0.4, 6);
  };
  return new NavGrid(kitMap(build, { size: 32, heightAt }));
}

/** Reference costs from one node to all others, computed without a heuristic or a heap. */
function plainCosts(nav: NavGrid, start: number): Map<number, number> {
  const costs = new Map([[start, 0]]);
  const waiting = new Set([start]);
  for (const k of waiting) {
    waiting.delete(k);
    const { to, cost, count } = nav.neighbors(k);
    for (let edge = 0; edge < count; edge++) {
      const next = to[edge] ?? 0;
      const total = (costs.get(k) ?? 0) + (cost[edge] ?? 0);
      if (total >= (costs.get(next) ?? Infinity)) continue;
      costs.set(next, total);
      waiting.add(next);
    }
  }
  return costs;
}

function ask(
  paths: PathService,
  [sx, sz]: number[],
  [gx, gz]: number[],
): { results: (Waypoint[] | undefined)[] } {
  const results: (Waypoint[] | undefined)[] = [];
  paths.request(sx!, sz!, gx!, gz!, (route) => results.push(route));
  return { results };
}

describe('a search', () => {
  test('finds paths as short as a reference search does, and none where that finds none', () => {
    for (const seed of [1, 2, 3]) {
      const nav = rubble(seed);
      const search = new PathSearch(nav.nodeCount);
      const open = Array.from(nav.blocked.keys()).filter((k) => !nav.blocked[k]);
      const random = mulberry32(seed);
      const pick = (): number => open[Math.floor(random() * open.length)] as number;
      const start = pick();
      const costs = plainCosts(nav, start);
      let found = 0;
      for (let n = 0; n < 60; n++) {
        const goal = pick();
        const chain = [...search.find(nav, nav.point(start), nav.point(goal), 1, Infinity)];
        expect(chain.every((pause) => pause === undefined)).toBe(true);
        const reached = search.closed[goal] === search.run;
        expect(reached).toBe(costs.has(goal));
        if (!reached) continue;
        found++;
        expect(search.g[goal]).toBeCloseTo(costs.get(goal)!, 1);
      }
      expect(found).toBeGreaterThan(20);
    }
  });

  test('gives the same paths at once and in slices', () => {
    const nav = rubble(4);
    const corners = [
      [-25, -25],
      [25, 25],
      [-25, 25],
      [25, -25],
      [0, 0],
    ];
    const [whole, sliced] = [Infinity, 0].map((budgetMs) => {
      const paths = new PathService(nav, { budgetMs });
      const routes = corners.flatMap((from) => corners.map((to) => ask(paths, from, to)));
      let steps = 0;
      for (; paths.pending > 0; steps++) paths.update();
      return { routes, steps };
    });
    expect(whole!.steps).toBe(1);
    expect(sliced!.steps).toBeGreaterThan(500);
    expect(sliced!.routes).toEqual(whole!.routes);
    expect(whole!.routes.filter(({ results: [route] }) => route && route.length > 2).length).toBeGreaterThan(
      4,
    );

    // A budget in nodes takes the place of the clock.
    const [hurried, relaxed] = [0, Infinity].map((budgetMs) => {
      const paths = new PathService(nav, { budgetMs, budgetNodes: 200 });
      const routes = corners.flatMap((from) => corners.map((to) => ask(paths, from, to)));
      let steps = 0;
      for (; paths.pending > 0; steps++) paths.update();
      expect(steps).toBeGreaterThanOrEqual(paths.stats.expanded / 200);
      return { routes, steps };
    });
    expect(hurried!.steps).toBe(relaxed!.steps);
    expect(hurried!.routes).toEqual(whole!.routes);
  });

  test('has as much time in a few long steps as in many short ones', () => {
    let now = 0;
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 0.01));
    onTestFinished(() => clock.mockRestore());
    const paths = new PathService(rubble(4));
    ask(paths, [-25, -25], [25, 25]);
    const [short, long] = [1 / 60, 1 / 20].map((dt) => {
      const start = now;
      paths.update(dt);
      return now - start;
    });
    expect(long! / short!).toBeCloseTo(3, 1);
  });
});

describe('paths', () => {
  // A wall across the map with a gap at its east end, and a closed room.
  const nav = new NavGrid(
    kitMap((kit) => {
      kit.solid(-3, 0, 26, 0.3, 0, 0, 3);
      for (const [x, z, w, d] of [
        [0, 6, 8, 0.3],
        [0, 12, 8, 0.3],
        [-4, 9, 0.3, 6],
        [4, 9, 0.3, 6],
      ] as const) {
        kit.solid(x, z, w, d, 0, 0, 3);
      }
    }),
  );
  const service = (settings = {}) => new PathService(nav, { budgetMs: Infinity, ...settings });

  test('go straight where they can, and around corners where not', () => {
    const paths = service();
    const straight = ask(paths, [-10, -5], [10.2, -5.3]);
    const around = ask(paths, [-10, -5], [-10, 3]);
    expect(straight.results).toEqual([]);
    paths.update();
    expect(straight.results).toEqual([[{ x: 10.2, y: 0, z: -5.3 }]]);
    const [route] = around.results;
    expect(route!.length).toBeLessThan(6);
    expect(route!.at(-1)).toEqual({ x: -10, y: 0, z: 3 });
    let at = { x: -10, y: 0, z: -5 };
    for (const next of route!) {
      expect(nav.clear(at.x, at.z, next.x, next.z, at.y, next.y)).toBe(true);
      at = next;
    }
    expect(paths.stats).toMatchObject({ searches: 2, failed: 0 });
  });

  test('lead a vehicle straight through an alley and up a hill, but not along a drop', () => {
    const vehicle = { cell: 2, clearance: 2.4, bodyLow: 0.6, bodyHigh: 2.6, footing: 0.25 };
    const map = kitMap(
      (kit) => {
        for (const x of [-3, 3]) kit.solid(x, 0, 0.3, 30, 0, 0, 3);
      },
      { heightAt: (x) => (x > 10 ? -4 : 0) },
    );
    const grid = new NavGrid(map, vehicle);
    const from = (x: number) => isShortcut(grid, { x, y: 0, z: -12 }, { x, y: 0, z: 12 });
    expect([0, 7, 9].map(from)).toEqual([true, true, false]);
    const hill = new NavGrid(
      kitMap(() => {}, { heightAt: (x) => Math.min(0.6 * x, 3) }),
      vehicle,
    );
    expect(isShortcut(hill, { x: -10, y: -6, z: 0 }, { x: 10, y: 3, z: 0 })).toBe(true);
  });

  test.each([
    ['beside a doorway', { x: 1.9, y: 0, z: -0.5 }],
    ['behind a fence', { x: 10, y: 0, z: -0.6 }],
  ])('lead somebody who touches a wall %s around it', (_, from) => {
    const map = kitMap((kit) => {
      kit.solid(-6.5, 0, 10, 0.3, 0, 0, 3);
      kit.solid(7.5, 0, 12, 0.3, 0, 0, 3);
      kit.solid(2.4, -1.7, 2, 0.8, 0, 0, 1);
      kit.solid(10, -1.3, 5, 0.3, 0, 0, 3);
    });
    const paths = new PathService(new NavGrid(map), { budgetMs: Infinity });
    const { results } = ask(paths, [from.x, from.z], [from.x, 8]);
    paths.update();
    const walker = new NavGrid(map, { clearance: 0.4 });
    const route = [from, ...(results[0] ?? [])];
    expect(route.at(-1)).toMatchObject({ x: from.x, z: 8 });
    expect(route.slice(1).filter((to, n) => !walker.squeezes(route[n]!, to))).toEqual([]);
  });

  test('are hardly longer than the shortest, and take fewer nodes to find', () => {
    const random = mulberry32(5);
    const grid = rubble(5);
    const pairs = Array.from({ length: 40 }, () =>
      [0, 1].map(() => [random() * 60 - 30, random() * 60 - 30]),
    );
    const [usual, shortest] = [{}, { weight: 1 }].map((settings) => {
      const paths = new PathService(grid, { budgetMs: Infinity, ...settings });
      const routes = pairs.map(([from, to]) => ask(paths, from!, to!));
      paths.update();
      const lengths = routes.flatMap(({ results: [route = []] }) =>
        route.slice(1).map(({ x, z }, n) => Math.hypot(x - route[n]!.x, z - route[n]!.z)),
      );
      return { length: lengths.reduce((sum, length) => sum + length), expanded: paths.stats.expanded };
    });
    expect(usual!.length / shortest!.length).toBeLessThan(1.05);
    expect(usual!.expanded / shortest!.expanded).toBeLessThan(0.8);
  });

  test('fail for an unreachable goal, and immediately without open ground', () => {
    const paths = service();
    const room = ask(paths, [-10, -5], [0, 9]);
    paths.update();
    expect(room.results).toEqual([undefined]);
    expect(paths.stats).toMatchObject({ searches: 1, failed: 1 });
    const away = ask(paths, [-10, -5], [90, 0]);
    paths.update();
    expect(away.results).toEqual([undefined]);
    expect(paths.stats).toMatchObject({ searches: 2, failed: 1 });
    const hasty = service({ maxExpand: 10 });
    const long = ask(hasty, [-10, -5], [-10, 3]);
    hasty.update();
    expect(long.results).toEqual([undefined]);
    expect(hasty.stats).toEqual({ searches: 1, failed: 1, expanded: 11 });
  });

  test('are delivered in order, unless they were cancelled', () => {
    const paths = service();
    const answered: number[] = [];
    const [first, , third] = [0, 1, 2, 3].map((n) =>
      paths.request(-10, -5, -10, 3 + n, () => {
        answered.push(n);
        if (n === 1) third?.cancel();
      }),
    );
    first?.cancel();
    expect(paths.pending).toBe(4);
    paths.update();
    expect(answered).toEqual([1, 3]);
    expect(paths.stats.searches).toBe(2);
  });

  test('are dropped when the service is cleared, also the one in progress', () => {
    const paths = new PathService(nav, { budgetMs: 0 });
    const dropped = [ask(paths, [-10, -5], [-10, 3]), ask(paths, [-10, -5], [-10, 3])];
    for (let step = 0; step < 5; step++) paths.update();
    expect(paths.pending).toBe(2);
    paths.clear();
    expect(paths.pending).toBe(0);
    const later = ask(paths, [-10, -5], [-10, 3]);
    while (paths.pending > 0) paths.update();
    expect(dropped).toEqual([{ results: [] }, { results: [] }]);
    expect(later.results[0]?.length).toBeGreaterThan(1);
  });
});
