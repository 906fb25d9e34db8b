// What the first browser test pays before its first assertion: launching the browser, loading the game and entering play.
import { build } from '../../tools/build.mjs';
import { openGame } from '../browser/openGame.ts';
import { report, summary } from './measure.ts';

const RUNS = 3;

await build();
for (const draw of [false, true]) {
  const times: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const start = performance.now();
    const game = await openGame({ draw });
    await game.play();
    times.push(performance.now() - start);
    await game.close();
  }
  report(
    `open the flat map and enter play, ${draw ? 'with' : 'without'} drawing`,
    summary(times).median,
    'ms',
  );
}
