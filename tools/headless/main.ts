// The headless host: plays rounds on the built application without a window, driven by text commands.

import { createReadStream } from 'node:fs';
import { createInterface } from 'node:readline/promises';
import { contentRoots, installedFolder } from '#content/packages/contentRoots.node.ts';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
import { announcingLoads } from '#content/packages/packageSource.ts';
import { Guard } from '#core/guard.ts';
import { createWorld } from '#game/createWorld.ts';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import { readAssetsFrom } from '#scene/modelFiles/assetFiles.node.ts';
import { loadMaps } from '#simulation/map/mapCatalogue.ts';
import { HELP } from './help.ts';
import { runLines } from './runLines.ts';
import { TextRound } from './textRound.ts';

export interface HeadlessOptions {
  readonly map?: string;
  readonly mode?: string;
  /** Mode settings by field id. */
  readonly settings: Readonly<Record<string, string>>;
  /** Path of a command script; defaults to stdin. */
  readonly script?: string;
}

/** Runs the commands and returns the exit code. `root` is a built application folder. */
export async function main(root: string, { map, mode, settings, script }: HeadlessOptions): Promise<number> {
  const print = (text: string): void => console.log(text);
  const guard = new Guard((problem) => print(`Problem: ${problem}`));
  // Package code can reject promises that no hook returns.
  process.on('unhandledRejection', (failure) => guard.report('A promise', failure));
  const paths = contentRoots(installedFolder(root));
  readAssetsFrom(root, [installedFolder(root)]);
  await loadInstalledPackages(announcingLoads(packagesOnDisk(root, { paths }), print), () => {});
  await loadMaps();
  await loadModes();
  const world = await createWorld(map, { onProgress: print, guard });
  const issues = new Set([...PACKAGE_ISSUES, ...((world.packages as { issues?: string[] }).issues ?? [])]);
  for (const issue of issues) print(`Issue: ${issue}`);

  const round = new TextRound(world, { mode, settings, print });
  try {
    if (map !== undefined && world.map.def.id !== map) throw new Error(`The map "${map}" is not available`);
    round.start();
  } catch (failure) {
    guard.log('The round could not start', failure);
    round.dispose();
    return 1;
  }
  const input = script === undefined ? process.stdin : createReadStream(script);
  const isLive = script === undefined && process.stdin.isTTY;
  if (isLive) print(HELP);
  const lines = createInterface({ input, crlfDelay: Number.POSITIVE_INFINITY });
  try {
    await runLines(round, lines, { isLive });
    return 0;
  } finally {
    lines.close();
    round.dispose();
  }
}
