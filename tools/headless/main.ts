// The headless host: plays rounds on the built application without a window, driven by text commands.
import { createReadStream } from 'node:fs';
import { createInterface } from 'node:readline/promises';
import { settingProblems } from '#content/definitions/session/sessionSettings.ts';
import { Guard } from '#core/guard.ts';
import { createWorld } from '#game/createWorld.ts';
import { installedContent } from '#game/installedContent.ts';
import { loadContent } from '#game/loadContent.node.ts';
import { worldIssues } from '#game/packages/packageIssues.ts';
import { MAPS } from '#simulation/map/mapCatalogue.ts';
import { HELP } from './parseLine.ts';
import { runLines } from './runLines.ts';
import { TextRound } from './textRound.ts';

export interface HeadlessOptions {
  readonly map?: string;
  readonly mode?: string;
  /** Mode settings by field id, as typed. */
  readonly settings: Readonly<Record<string, string>>;
  /** Path of a command script; defaults to stdin. */
  readonly script?: string;
}

const BOOLEANS = new Map([
  ['true', true],
  ['false', false],
]);

/** Runs the commands and returns the exit code. `root` is a built application folder. */
export async function main(root: string, { map, mode, settings, script }: HeadlessOptions): Promise<number> {
  const print = (text: string): void => console.log(text);
  const guard = new Guard((problem) => print(`Problem: ${problem}`));
  // Package code can reject promises that no hook returns.
  process.on('unhandledRejection', (failure) => guard.report('A promise', failure));
  const report = (issue: string): void => print(`Issue: ${issue}`);
  await loadContent(root, { onProgress: print, onIssue: report });
  // Fields convert numbers themselves, but take no text for a boolean.
  const values = Object.fromEntries(
    Object.entries(settings).map(([id, text]) => [id, BOOLEANS.get(text) ?? text]),
  );
  let round: TextRound | undefined;
  try {
    if (map !== undefined) installedContent('map', map, MAPS);
    const world = await createWorld(map, { onProgress: print, guard });
    for (const issue of worldIssues(world.packages)) report(issue);
    round = new TextRound(world, { mode, settings: values, print });
    round.start();
    const Mode = world.modes[world.modeId ?? ''];
    if (Mode) for (const problem of settingProblems(Mode, values)) report(problem);
  } catch (failure) {
    guard.log('The round could not start', failure);
    round?.dispose();
    return 1;
  }
  // Package code can throw in its own timers.
  process.on('uncaughtException', (failure) => guard.report('A callback', failure));
  const input = script === undefined ? process.stdin : createReadStream(script);
  const isLive = script === undefined && process.stdin.isTTY;
  if (isLive) print(HELP);
  const lines = createInterface({ input, crlfDelay: Number.POSITIVE_INFINITY });
  try {
    await runLines(round, lines, { isLive });
    return 0;
  } catch (failure) {
    guard.log('The commands could not be read', failure);
    return 1;
  } finally {
    lines.close();
    round.dispose();
  }
}
