// Top-down paths across the city for characters and tanks, over the blocked navigation cells.
import { MODELS } from '#content/stock/models.ts';
import type { Bounds } from '#core/bounds.ts';
import { mulberry32 } from '#core/random.ts';
import type { BuiltMap } from '#simulation/map/builtMap.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { addPlaces } from '#simulation/map/places.ts';
import { NavGrid, type NavSettings } from '#simulation/navigation/navGrid.ts';
import { PathService } from '#simulation/navigation/pathService.ts';
import { CITY, cityLibrary } from '#testing/browser/cityAssets.ts';
import { drawPlan, fillDots } from '../plan.ts';
import type { View } from '../view.ts';

/**
 * Draws a plan of the city, tints blocked cells and lays a number of routes between random places
 * over it. The sheets share one built map, but each makes its own navigation grid, because
 * characters and tanks differ in their settings. Routes are first queued with `PathService` and
 * painted by their callbacks, after which the number of failures is reported.
 */
const COLORS = ['#e6194b', '#ffe119', '#4363d8', '#f58231', '#911eb4', '#46f0f0', '#f032e6', '#bcf60c'];
const CLOSED = 'rgba(120, 0, 0, 0.28)';

/**
 * Holds the promise rather than the map, so a sheet that starts while the city is still being
 * built waits for the same build.
 */
let city: Promise<BuiltMap> | undefined;
async function build(): Promise<BuiltMap> {
  return addPlaces(
    await createCityMap(undefined, CITY, MODELS, undefined, { library: await cityLibrary() }),
    CITY,
  );
}

async function drawPaths(
  canvas: HTMLCanvasElement,
  settings: Partial<NavSettings>,
  count: number,
  area?: Bounds,
): Promise<void> {
  city ??= build();
  const map = await city;
  const nav = new NavGrid(map, settings);
  const context = drawPlan(canvas, map, area);
  const { minX, maxX, minZ, maxZ } = area ?? map.bounds;
  context.fillStyle = CLOSED;
  for (let k = 0; k < nav.w * nav.h; k++) {
    // Blocked cells whose ground is at zero or below stay untinted.
    if (nav.blocked[k] && (nav.ground[k] ?? 0) > 0) {
      // `cx` and `cz` give the middle of a cell, so half a cell is taken off to reach its corner.
      context.fillRect(nav.cx(k) - nav.cell / 2, nav.cz(k) - nav.cell / 2, nav.cell, nav.cell);
    }
  }

  // A fixed seed picks the same pairs on each run, as long as the spots and their order stay the
  // same.
  const random = mulberry32(11);
  const spots = [...map.spawnPoints, ...map.interest].filter(
    ({ x, z }) => x > minX && x < maxX && z > minZ && z < maxZ,
  );
  // Gives undefined when no spot lies inside the area; the loop then skips that route.
  const pick = () => spots[Math.floor(random() * spots.length)];
  // Without a time limit, the single `update` below can work through the whole queue. The count of
  // lost routes is read right after it and relies on that.
  const paths = new PathService(nav, { budgetMs: Infinity });
  let lost = 0;
  for (let n = 0; n < count; n++) {
    const [from, to] = [pick(), pick()];
    if (!from || !to) continue;
    const options = { fromY: from.y, toY: to.y };
    paths.request(
      ...([from.x, from.z, to.x, to.z] as const),
      (route) => {
        // A failed route draws no line, only a black dot at its start; a found one starts with a
        // white dot.
        if (!route) lost++;
        const color = COLORS[n % COLORS.length] ?? '';
        context.strokeStyle = color;
        // Widths follow the extent of the plan, so lines look alike at each zoom: an area 150 wide
        // gets lines of 0.3.
        context.lineWidth = (maxX - minX) / 500;
        context.lineJoin = 'round';
        context.beginPath();
        context.moveTo(from.x, from.z);
        for (const { x, z } of route ?? []) context.lineTo(x, z);
        context.stroke();
        fillDots(context, route ?? [], (maxX - minX) / 350, color);
        fillDots(context, [from], (maxX - minX) / 160, route ? '#ffffff' : '#000000');
      },
      options,
    );
  }
  paths.update();
  if (lost > 0) console.warn(`${lost} of ${count} found no path`);
}

const views: View[] = [
  { name: 'paths-characters', size: [1600, 1450], draw: (canvas) => drawPaths(canvas, {}, 24) },
  {
    name: 'paths-characters-near',
    size: [1500, 1200],
    draw: (canvas) => drawPaths(canvas, {}, 16, { minX: -110, maxX: 40, minZ: -60, maxZ: 60 }),
  },
  {
    name: 'paths-tanks',
    size: [1600, 1450],
    draw: (canvas) => drawPaths(canvas, { cell: 2, clearance: 2.4, bodyLow: 0.6, bodyHigh: 2.6 }, 16),
  },
];
export default views;
