// Finds what a workshop's test room leaves behind.
import type { Page } from 'playwright-core';
import type { Footprint } from '#studio/shared/testRoom/footprint.ts';

/** What to do in each workshop's test room, between entering and leaving. */
const VISITS = {
  weapon: ['shoot'],
  npc: ['kill-test', 'reset-test'],
  vehicle: ['enter-test'],
  object: ['impact'],
};

export type Workshop = keyof typeof VISITS;

/** The part of `__weaponWorkshop` and its like that is used here. */
interface Handle {
  readonly actions: Record<string, () => unknown>;
  readonly runtime?: object;
  readonly world?: object;
  footprint(): Footprint;
}

export interface Leaks {
  /** Each count after the last visit, less the same after the first, which fills the caches. */
  readonly growth: Record<string, number>;
  /** The ids of preview packages that are still registered. */
  readonly previewIds: string[];
}

export const NO_LEAKS: Leaks = {
  growth: { geometries: 0, textures: 0, programs: 0, nodes: 0, rows: 0 },
  previewIds: [],
};

/** Runs in the page, so it has no closure. */
async function visitRoom([name, steps]: readonly [string, string[]]): Promise<Footprint> {
  const handle: Handle = Reflect.get(globalThis, name);
  for (const step of ['test', ...steps, 'stop']) {
    const action = handle.actions[step];
    if (!action) throw new Error(`No action ${step}`);
    if (step !== 'test' && !handle.runtime && !handle.world) throw new Error('The test room is not running');
    await action();
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  }
  return handle.footprint();
}

/** Enters, uses and leaves a workshop's test room `visits` times. */
export async function workshopLeaks(page: Page, workshop: Workshop, visits: number): Promise<Leaks> {
  const visit = () => page.evaluate(visitRoom, [`__${workshop}Workshop`, VISITS[workshop]] as const);
  const first = await visit();
  let last = first;
  for (let count = 1; count < visits; count++) last = await visit();
  const before: Record<string, number> = first.counts;
  return {
    growth: Object.fromEntries(
      Object.entries(last.counts).map(([key, count]) => [key, count - (before[key] ?? 0)]),
    ),
    previewIds: last.ids.filter((id) => id.includes('-preview-')),
  };
}
