// Plays an unattended round of the bundled war in the city, and records what happened.
import { resolve } from 'node:path';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { Guard } from '#core/guard.ts';
import { createWorld } from '#game/createWorld.ts';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import type { World } from '#game/world/world.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { loadMaps } from '#simulation/map/mapCatalogue.ts';
import { type ContentOptions, installContent } from '../testContent.ts';

/**
 * The `pathBudgetNodes` that keep a seed's round the same on any machine. A step may then take several times as long as in
 * the game, which limits path searches by time, so what measures steps must do without.
 */
export const REPRODUCIBLE_PATHS = 4000;

export interface WarRound {
  readonly world: World;
  /** Everything that the guard logged. */
  readonly problems: string[];
}

export const startWar = (
  seed: number,
  settings: Record<string, number> = {},
  pathBudgetNodes?: number,
): Promise<WarRound> => startRound(seed, { map: 'city', mode: 'war', settings }, pathBudgetNodes);

/** Starts a round of any content on a dedicated world. */
export async function startRound(
  seed: number,
  options: ContentOptions,
  pathBudgetNodes?: number,
): Promise<WarRound> {
  const content = installContent(options);
  process.once('exit', content.remove);
  readAssetsFrom(resolve(import.meta.dirname, '../../dist'), [content.folder]);
  await loadInstalledPackages(packagesOnDisk(content.folder));
  await loadMaps();
  await loadModes();
  const problems: string[] = [];
  const world = await createWorld(content.map, {
    seed,
    pathBudgetNodes,
    guard: new Guard((problem) => problems.push(problem)),
  });
  world.dedicated = true;
  world.reset({ mode: content.mode, settings: options.settings });
  world.state = 'play';
  return { world, problems };
}
