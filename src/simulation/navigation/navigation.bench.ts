// Navigation grids and pathfinding on the whole city, compared with ngraph.path on the same graph.
import createGraph from 'ngraph.graph';
import { aStar, nba } from 'ngraph.path';
import { mulberry32 } from '#core/random.ts';
import { builtCity } from '#testing/bench/city.ts';
import { report, summary } from '#testing/bench/measure.ts';
import { buildNavGrid, NavGrid, type NavPoint, type NavSettings } from './navGrid.ts';
import { PathSearch } from './pathSearch.ts';
import { PathService } from './pathService.ts';

const TANK: Partial<NavSettings> = { cell: 2, clearance: 2.4, bodyLow: 0.6, bodyHigh: 2.6 };
/** Its grid is built during the game. */
const BEAR: Partial<NavSettings> = { clearance: 0.95, bodyLow: 0.1, bodyHigh: 1.65, maxStep: 0.65 };
const BUDGETS = { people: 2.5, tanks: 1 };

const map = await builtCity();
const start = performance.now();
const grids = { people: new NavGrid(map), tanks: new NavGrid(map, TANK) };
report('both navigation grids of the city', performance.now() - start, 'ms', 1500);

/** The shortest time that each slice took: its own, without pauses for garbage collection or other programs. */
const slices: number[] = [];
for (let build = 0; build < 3; build++) {
  const work = buildNavGrid(map, BEAR);
  for (let slice = 0, isDone = false; !isDone; slice++) {
    const before = performance.now();
    isDone = work.next().done === true;
    slices[slice] = Math.min(slices[slice] ?? Infinity, performance.now() - before);
  }
}
report("a bear's grid, its longest slice", Math.max(...slices), 'ms', 10);
report(
  '  all slices',
  slices.reduce((sum, slice) => sum + slice),
  'ms',
  750,
);

const random = mulberry32(7);
const walkers = (['people', 'tanks'] as const).map((body) => {
  const nav = grids[body];
  const spots = map.interest.flatMap(({ x, y, z }) => nav.nearestOpen(x, z, 8, y) ?? []);
  const pick = () => spots[Math.floor(random() * spots.length)] as NavPoint;
  const pairs = Array.from({ length: 150 }, () => [pick(), pick()] as const);
  return { body, nav, pairs };
});
for (const { body, nav, pairs } of walkers) {
  console.log(`  ${body}: ${nav.nodeCount} nodes`);
  measureSteps(nav, pairs, BUDGETS[body]);
}
// Last, since collecting the library's large graphs would interrupt the steps.
for (const { body, nav, pairs } of walkers) {
  console.log(`  ${body}:`);
  measureSearches(nav, pairs);
}

measureUnreachableGoal();

/** The wait that the city's largest enclosure, the strip behind its fence, causes for the requests behind it. */
function measureUnreachableGoal(): void {
  const paths = new PathService(new NavGrid(map));
  paths.request(map.center.x, map.center.z, -329.5, -265.5, () => {});
  let steps = 0;
  for (; paths.pending > 0; steps++) paths.update();
  if (paths.stats.failed !== 1) throw new Error('The goal is reachable');
  report('an unreachable goal is refused after', steps / 60, 's', 2);
}

type Pairs = readonly (readonly [NavPoint, NavPoint])[];

/** All requests are queued at once. The first round also computes the grid's edges; later rounds hit the cache. */
function measureSteps(nav: NavGrid, pairs: Pairs, budgetMs: number): void {
  const paths = new PathService(nav, { budgetMs });
  for (const round of ['the first paths', 'later paths']) {
    const steps: number[] = [];
    for (const [from, to] of pairs) {
      paths.request(from.x, from.z, to.x, to.z, () => {}, { fromY: from.y, toY: to.y });
    }
    while (paths.pending > 0) {
      const before = performance.now();
      paths.update();
      steps.push(performance.now() - before);
    }
    const sorted = steps.toSorted((a, b) => a - b);
    report(`    ${pairs.length} paths, ${round}`, steps.length, 'steps');
    report('      a step, median', summary(steps).median, 'ms', budgetMs);
    report('      a step, p95', sorted[Math.floor(steps.length * 0.95)] ?? 0, 'ms', budgetMs);
  }
}

/** Only the graph search, without smoothing, alternating between the implementations. */
function measureSearches(nav: NavGrid, pairs: Pairs): void {
  const graph = createGraph<{ x: number; z: number }, number>();
  const isPassable = (k: number): boolean => !nav.blocked[k] || nav.narrow.has(k);
  for (let k = 0; k < nav.nodeCount; k++) {
    if (isPassable(k)) graph.addNode(k, { x: nav.cx(k) / nav.cell, z: nav.cz(k) / nav.cell });
  }
  for (let k = 0; k < nav.nodeCount; k++) {
    if (!isPassable(k)) continue;
    const { to, cost, count } = nav.neighbors(k);
    for (let edge = 0; edge < count; edge++) graph.addLink(k, to[edge] ?? 0, cost[edge]);
  }
  const options: Parameters<typeof aStar<{ x: number; z: number }, number>>[1] = {
    oriented: true,
    distance: (_from, _to, link) => link.data,
    heuristic: (from, to) => {
      const columns = Math.abs(from.data.x - to.data.x);
      const rows = Math.abs(from.data.z - to.data.z);
      return 10 * Math.max(columns, rows) + 4 * Math.min(columns, rows);
    },
  };

  const search = new PathSearch(nav.nodeCount);
  const finders = {
    ours: (from: NavPoint, to: NavPoint): number => {
      const work = search.find(nav, nav.point(from.k), nav.point(to.k), 1, Infinity);
      let step = work.next();
      while (!step.done) step = work.next();
      return step.value ? (search.g[to.k] ?? 0) : -1;
    },
    'ngraph.path A*': library(aStar(graph, options)),
    'ngraph.path NBA*': library(nba(graph, options)),
  };
  function library(finder: ReturnType<typeof aStar>) {
    return (from: NavPoint, to: NavPoint): number => {
      // ngraph.path lists nodes from the goal to the start.
      const chain = finder.find(from.k, to.k).map(({ id }) => Number(id));
      let cost = chain.length > 0 ? 0 : -1;
      for (let at = 1; at < chain.length; at++) {
        const [next, before] = [chain[at - 1] ?? 0, chain[at] ?? 0];
        cost += graph.getLink(before, next)?.data ?? Number.NaN;
      }
      return cost;
    };
  }

  const times = new Map<string, number>();
  let excessCost = 0;
  for (const [from, to] of pairs.slice(0, 60)) {
    let cheapest = Infinity;
    for (const [name, find] of Object.entries(finders).reverse()) {
      const before = performance.now();
      const cost = find(from, to);
      times.set(name, (times.get(name) ?? 0) + performance.now() - before);
      if (name === 'ours') excessCost = Math.max(excessCost, cost - cheapest);
      else cheapest = Math.min(cheapest, cost);
    }
  }
  const perSecond = (name: string) => 60 / ((times.get(name) ?? 0) / 1000);
  for (const name of Object.keys(finders)) report(`    searches: ${name}`, perSecond(name), '/s');
  const best = Math.max(perSecond('ngraph.path A*'), perSecond('ngraph.path NBA*'));
  report('      best ngraph.path rate relative to ours', best / perSecond('ours'), '×', 1 / 3);
  report('      maximum excess cost of our paths', excessCost / 10, 'm', 0.01);
}
