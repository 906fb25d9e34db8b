import { reasonOf } from '#core/reasonOf.ts';
import { parseLine } from './parseLine.ts';
import type { TextRound } from './textRound.ts';

const STEP_SECONDS = 1 / 30;
/** Steps between yields to the event loop. */
const STEPS_PER_YIELD = 300;

/** Interactive sessions run in real time; scripts advance time only in "wait" lines, as fast as possible. */
export async function runLines(
  round: TextRound,
  lines: AsyncIterable<string>,
  { isLive }: { readonly isLive: boolean },
): Promise<void> {
  const clock = isLive ? setInterval(() => round.step(STEP_SECONDS), STEP_SECONDS * 1000) : undefined;
  try {
    for await (const text of lines) {
      try {
        const line = parseLine(text);
        if (line.kind === 'quit') return;
        if (line.kind === 'wait') await (isLive || advance(round, line.seconds));
        else if (line.kind !== 'nothing') round.run(line);
      } catch (failure) {
        round.print(`? ${reasonOf(failure)}`);
      }
    }
  } finally {
    clearInterval(clock);
  }
}

/** Simulates `seconds`, or until the round ends. */
async function advance(round: TextRound, seconds: number): Promise<void> {
  const steps = Math.round(seconds / STEP_SECONDS);
  for (let step = 1; step <= steps && round.isPlaying; step++) {
    round.step(STEP_SECONDS);
    if (step % STEPS_PER_YIELD === 0) await new Promise((resolve) => setImmediate(resolve));
  }
}
