import { reasonOf } from '#core/reasonOf.ts';
import { readLine } from './readLine.ts';
import type { TextRound } from './textRound.ts';

/** Seconds. */
const STEP = 1 / 30;
/** Steps until others who wait for this process get a turn. */
const AT_ONCE = 300;

/** At a terminal time passes by itself; in a script it passes in its "wait" lines, as fast as the machine can. */
export async function runLines(
  round: TextRound,
  lines: AsyncIterable<string>,
  { isLive }: { readonly isLive: boolean },
): Promise<void> {
  const clock = isLive ? setInterval(() => round.step(STEP), STEP * 1000) : undefined;
  try {
    for await (const text of lines) {
      try {
        const line = readLine(text);
        if (line.kind === 'quit') return;
        if (line.kind === 'wait') await (isLive || pass(round, line.seconds));
        else if (line.kind !== 'nothing') round.run(line);
      } catch (failure) {
        round.print(`? ${reasonOf(failure)}`);
      }
    }
  } finally {
    clearInterval(clock);
  }
}

/** Lets time pass, until the round is over. */
async function pass(round: TextRound, seconds: number): Promise<void> {
  const steps = Math.round(seconds / STEP);
  for (let step = 1; step <= steps && round.isPlaying; step++) {
    round.step(STEP);
    if (step % AT_ONCE === 0) await new Promise((resolve) => setImmediate(resolve));
  }
}
