// The headless host: plays rounds on the built application without a window, driven by text commands.
import { createReadStream } from 'node:fs';
import { createInterface } from 'node:readline/promises';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { packagesOnDisk } from '#content/packages/packageSource.node.ts';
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

/** Runs the commands. `root` is a built application folder. */
export async function main(root: string, { map, mode, settings, script }: HeadlessOptions): Promise<void> {
  const print = (text: string): void => console.log(text);
  const printProblem = (problem: string, failure: unknown): void => {
    const [, where = ''] = (failure instanceof Error && failure.stack?.split('\n')) || [];
    print(`Problem: ${problem}${where && ` (${where.trim()})`}`);
  };
  readAssetsFrom(root);
  await loadInstalledPackages(packagesOnDisk(root), () => {});
  await loadMaps();
  await loadModes();
  const world = await createWorld(map, { onProgress: print, guard: new Guard(printProblem) });
  const issues = new Set([...PACKAGE_ISSUES, ...((world.packages as { issues?: string[] }).issues ?? [])]);
  for (const issue of issues) print(`Issue: ${issue}`);

  const round = new TextRound(world, { mode, settings, print });
  const input = script === undefined ? process.stdin : createReadStream(script);
  const isLive = script === undefined && process.stdin.isTTY;
  if (isLive) print(HELP);
  const lines = createInterface({ input, crlfDelay: Number.POSITIVE_INFINITY });
  try {
    round.start();
    await runLines(round, lines, { isLive });
  } finally {
    lines.close();
    round.dispose();
  }
}
