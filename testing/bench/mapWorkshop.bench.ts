// Editing a map of 2,000 objects in the real page, without the GPU's work; picking in 180,000 triangles; leaks.
import type { MapDocument, MapObject } from '#content/documents/mapDocument.ts';
import { mulberry32 } from '#core/random.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { build } from '../../tools/build.mjs';
import { openMap, pointAt } from '../browser/mapControls.ts';
import { openStudioShell } from '../browser/openStudioShell.ts';
import { report, summary } from './measure.ts';

const RUNS = 9;
/** Each takes more than a second. */
const NEW_WORLD_RUNS = 3;
const LEAK_CYCLES = 20;
const random = mulberry32(1);

function mapOf(count: number, object: (n: number) => Partial<MapObject>): MapDocument {
  const map = blankMap();
  map.compatibility = { apis: { world: 1, terrainAuthoring: 1, staticMeshes: 1, mapPlaces: 1 } };
  map.data.objects = Array.from({ length: count }, (_, n) => ({
    id: `object-${n}`,
    type: 'block',
    size: [1, 1, 1],
    yaw: 0,
    color: 0xa5afb8,
    position: [random() * 60 - 30, 2.5, -random() * 30],
    ...object(n),
  }));
  return map;
}

await build();
const studio = await openStudioShell({ workspace: 'map' });
const { page } = studio;
page.setDefaultTimeout(300_000);

async function measure(
  name: string,
  limitMs: number | undefined,
  run: (n: number) => Promise<number>,
  runs = RUNS,
): Promise<void> {
  const times: number[] = [];
  for (let n = 0; n < runs; n++) times.push(await run(n));
  report(name, summary(times).median, 'ms', limitMs);
}

async function editing(): Promise<void> {
  await openMap(
    studio,
    mapOf(2000, (n) => (n % 100 === 1 ? { type: 'door', size: [1, 2, 0.1] } : {})),
  );
  await page.evaluate(() => void __studio.actions.manipulate?.());
  await measure('2,000 objects: move one, until its frame is drawn', 50, (n) =>
    page.evaluate(async (n) => {
      __studio.select(`object-${n * 200}`);
      await new Promise(requestAnimationFrame);
      const start = performance.now();
      await __studio.moveSelectionTo([n, 9, 0]);
      __studio.world?.stage.render();
      return performance.now() - start;
    }, n),
  );
  await page.evaluate(() => void __studio.actions.terrain?.());
  await measure('2,000 objects: finish a terrain stroke, until its frame is drawn', 250, async () => {
    await pointAt(page, [4, 2, 5]);
    await page.mouse.down();
    const time = await page.evaluate(async () => {
      const { document } = __studio.editor;
      const start = performance.now();
      dispatchEvent(new MouseEvent('mouseup'));
      while (__studio.editor.document === document || __studio.editor.busy)
        await new Promise((next) => setTimeout(next));
      __studio.world?.stage.render();
      return performance.now() - start;
    });
    await page.mouse.up();
    return time;
  });
  await measure(
    '2,000 objects: a new world',
    undefined,
    () =>
      page.evaluate(async () => {
        await __studio.actions.play?.();
        const start = performance.now();
        await __studio.actions.stop?.();
        return performance.now() - start;
      }),
    NEW_WORLD_RUNS,
  );
}

async function picking(): Promise<void> {
  const geometry = () => ({
    positions: Array.from({ length: 600 * 9 }, () => Math.round((random() - 0.5) * 1e4) / 1e4),
  });
  await openMap(
    studio,
    mapOf(300, () => ({ type: 'mesh', size: [8, 8, 8], geometry: geometry() })),
  );
  const { time, hits } = await page.evaluate(() => {
    const { world } = __studio;
    const sweep = () =>
      Array.from({ length: 200 }, (_, n) => {
        world?.stage.camera.position.set(n * 0.3 - 30, 12, 10);
        world?.stage.camera.lookAt(0, 2, -15);
        return __studio.picked();
      });
    // The first sweep builds the meshes' BVHs.
    sweep();
    const start = performance.now();
    const hits = sweep().filter(Boolean).length;
    return { time: (performance.now() - start) / 200, hits };
  });
  report(`pick in 180,000 triangles (${hits} of 200 rays hit)`, time, 'ms', 1);
}

async function objectList(): Promise<void> {
  await openMap(
    studio,
    mapOf(100_000, (n) => ({ type: 'point', properties: { name: `Point ${n}` } })),
  );
  await page.evaluate(() => void (document.querySelector('#objects') ?? __studio.actions.panels?.()));
  await page.evaluate(() => void __studio.refresh());
  await measure('100,000 rows: scroll the object list and select a row', 16, (n) =>
    page.evaluate(async (n) => {
      const list = document.querySelector('#objects .virtual-list');
      if (!list) throw new Error('The object list is not shown');
      const { selected } = __studio;
      const start = performance.now();
      list.scrollTop = (list.scrollHeight * (n + 1)) / 10;
      list.dispatchEvent(new Event('scroll'));
      // The list renders its new rows in a microtask.
      await Promise.resolve();
      list.querySelector('button')?.click();
      // The selection changes a few microtasks later, once typed properties are applied.
      for (let n = 0; n < 100 && __studio.selected === selected; n++) await Promise.resolve();
      list.getBoundingClientRect();
      const time = performance.now() - start;
      if (Number(__studio.selected?.split('-')[1]) < 9000 * (n + 1))
        throw new Error('The list did not scroll');
      return time;
    }, n),
  );
}

async function leaks(): Promise<void> {
  await openMap(
    studio,
    mapOf(20, (n) => ({ type: (['block', 'door', 'spawn'] as const)[n % 3] })),
  );
  await page.locator('#test-mode').selectOption('sandbox', { force: true });
  const session = await page.context().newCDPSession(page);
  async function countsAfter(cycles: number): Promise<Record<string, number>> {
    const memory = await page.evaluate(async (cycles) => {
      for (let n = 0; n < cycles; n++) {
        for (const name of ['play', 'stop']) {
          await __studio.actions[name]?.();
          for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
        }
      }
      return { ...__studio.world?.stage.renderer.info.memory };
    }, cycles);
    await session.send('HeapProfiler.collectGarbage');
    const { jsEventListeners: listeners, nodes } = await session.send('Memory.getDOMCounters');
    const { usedSize } = await session.send('Runtime.getHeapUsage');
    return { ...memory, listeners, nodes, heapMB: usedSize / 2 ** 20 };
  }
  const before = await countsAfter(3);
  const after = await countsAfter(LEAK_CYCLES);
  for (const [name, count] of Object.entries(after)) {
    const limit = name === 'heapMB' ? 5 : 0;
    report(`left by ${LEAK_CYCLES} playtests and rebuilds: ${name}`, count - (before[name] ?? 0), '', limit);
  }
}

try {
  await leaks();
  await picking();
  await objectList();
  // Last, because it leaves unsaved changes, and opening another map would ask about them.
  await editing();
} finally {
  await studio.close();
}
