// A real world for Node tests, created the way every host creates one.
import { resolve } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { Guard } from '#core/guard.ts';
import { createWorld } from '#game/createWorld.ts';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import type { World, WorldOptions } from '#game/world/world.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { loadMaps, MAPS } from '#simulation/map/mapCatalogue.ts';
import { type ContentOptions, installContent } from './testContent.ts';

const STEP_SECONDS = 1 / 60;
const PATH_BUDGET_NODES = 4000;

/** The seed and the path budget have fixed defaults, so that a test runs the same way every time. */
export interface TestWorldOptions extends ContentOptions, Pick<WorldOptions, 'seed' | 'pathBudgetNodes'> {}

export interface TestGame {
  readonly world: World;
  /** The local participant's character at the start of the round. */
  readonly player: Character;
  /** Package issues and failures caught by the guard. Any left here fail the test: `splice(0)` the expected ones. */
  readonly problems: string[];
  /** Simulates `seconds` at 60 Hz; one step by default. */
  step(seconds?: number): void;
}

/** Starts a round, with packages and physics. Call it in a test or `beforeEach`: it is disposed when the test ends. */
export async function createTestWorld(options: TestWorldOptions = {}): Promise<TestGame> {
  const content = installContent(options);
  onTestFinished(content.remove);
  onTestFinished(readAssetsFrom(resolve(import.meta.dirname, '../dist'), [content.folder]));
  await loadInstalledPackages(packagesOnDisk(content.folder), () => {});
  await loadMaps();
  await loadModes();
  const unavailable = (id: string) => new Error([`"${id}" is not available`, ...PACKAGE_ISSUES].join('\n'));
  if (!MAPS[content.map]) throw unavailable(content.map);

  const problems: string[] = [];
  const { seed = 1, pathBudgetNodes = PATH_BUDGET_NODES } = options;
  const guard = new Guard((problem) => problems.push(problem));
  const world = await createWorld(content.map, { guard, seed, pathBudgetNodes });
  problems.push(...PACKAGE_ISSUES);
  onTestFinished(() => {
    world.dispose();
    expect(problems).toEqual([]);
  });
  if (!world.modes[content.mode]) throw unavailable(content.mode);
  world.reset({ mode: content.mode, settings: options.settings });
  world.state = 'play';
  const { player } = world;
  return {
    world,
    problems,
    get player() {
      if (!player) throw new Error('The mode gave the local participant no character');
      return player;
    },
    step(seconds = STEP_SECONDS) {
      for (let n = Math.round(seconds / STEP_SECONDS); n > 0; n--) world.simulate(STEP_SECONDS);
    },
  };
}
