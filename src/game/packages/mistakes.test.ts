// What a modder reads after a typical mistake. All rows are installed side by side and played one after another, as in
// the headless host.
import { expect, onTestFinished, test, vi } from 'vitest';
import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { INSTALLED_ADDONS } from '#content/packages/installedAddons.ts';
import { isPackageAvailable, PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import type { Guard } from '#core/guard.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import type { PackageFiles } from '#testing/testContent.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { createWorld } from '../createWorld.ts';
import { MODES } from '../modes/modeCatalogue.ts';
import type { World } from '../world/world.ts';
import { packageIssues } from './packageIssues.ts';
import { DEFINITION_MISTAKES } from './testing/mistakes/definitions.ts';
import { ITEM_MISTAKES } from './testing/mistakes/items.ts';
import { LOADING_MISTAKES } from './testing/mistakes/loading.ts';
import { MAP_MISTAKES } from './testing/mistakes/maps.ts';
import type { Mistake, Mistakes } from './testing/mistakes/mistake.ts';
import { MODE_MISTAKES } from './testing/mistakes/modes.ts';

const MISTAKES: Mistakes = {
  ...LOADING_MISTAKES,
  ...MODE_MISTAKES,
  ...MAP_MISTAKES,
  ...ITEM_MISTAKES,
  ...DEFINITION_MISTAKES,
};

const STEP_SECONDS = 1 / 30;

test('every mistake is reported once, in words that lead to it', async () => {
  const rows = Object.entries(MISTAKES);
  const files = Object.assign({}, ...rows.map(([, row]) => row.files)) as PackageFiles;
  // Called by the script that never finishes loading.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('passTime', () => vi.runAllTimers() && vi.useRealTimers());
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  const { world, problems } = await createTestWorld({ files });
  problems.length = 0;
  const printed = new Map<string, string[]>(rows.map(([mistake]) => [mistake, []]));
  const unassigned: string[] = [];
  for (const listed of packageIssues(world.packages)) {
    const issue = listed.replaceAll('\\', '/').replace(/\S*\/zembrick-content-\w+\//, '');
    const [mistake = ''] = rows.find(([, row]) => foldersOf(row).some((name) => mentions(issue, name))) ?? [];
    (printed.get(mistake) ?? unassigned).push(issue);
  }

  for (const [mistake, row] of rows) {
    const known = PACKAGE_ISSUES.length;
    for (const mode of foldersOf(row, 'gamemodes')) if (world.modes[mode]) playMode(world, mode);
    for (const map of foldersOf(row, 'maps')) if (MAPS[map]) await openMap(world.guard, map);
    const found = [...PACKAGE_ISSUES.slice(known), ...(row.play?.(world) ?? []), ...problems.splice(0)];
    printed.get(mistake)?.push(...found);
  }
  expect({ ...Object.fromEntries(printed), unassigned }).toEqual({
    ...Object.fromEntries(rows.map(([mistake, { says }]) => [mistake, says])),
    unassigned: [],
  });
  const offered = [...INSTALLED_ADDONS, ...Object.values(MODES), ...Object.values(MAPS)];
  expect(offered.filter((content) => !isPackageAvailable(content?.packageManifest))).toEqual([]);
  expect([assetFile('attic:chair')?.package, assetFile('roleless-pack:chair')]).toEqual(['attic', undefined]);
  expect(CHARACTER_MODELS).not.toHaveProperty('rolelessCook');
});

/** The names of the row's package folders, in one package root or in all. */
const foldersOf = ({ files }: Mistake, root?: string): string[] => {
  const paths = Object.keys(files).map((path) => path.split('/'));
  return [...new Set(paths.flatMap(([top, name = '']) => (top === (root ?? top) ? [name] : [])))];
};

const mentions = (text: string, name: string): boolean =>
  new RegExp(`(?<![\\w-])${name}(?![\\w-])`).test(text);

/** Starts a round as the headless host does, and lets it run for a moment. */
function playMode(world: World, mode: string): void {
  const { guard } = world;
  try {
    world.reset({ mode });
    world.state = 'play';
  } catch (failure) {
    guard.log('The round could not start', failure);
    return;
  }
  for (let step = 0; step < 3; step++) {
    guard.run('The step of the world', () => world.simulate(STEP_SECONDS), undefined);
  }
}

/** Creates a world on the map, and reports why that fails. */
async function openMap(guard: Guard, map: string): Promise<void> {
  try {
    const world = await createWorld(map, { guard });
    onTestFinished(() => world.dispose());
  } catch (failure) {
    guard.log('The round could not start', failure);
  }
}
