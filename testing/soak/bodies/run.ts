// One short run, which its seed determines.
import { mulberry32 } from '#core/random.ts';
import { type Arena, keepNear, resetArena } from './arena.ts';
import { isStuck, looksStuck, SECONDS, WAYS_OUT } from './escape.ts';
import { Recorder } from './recorder.ts';
import { randomScript } from './script.ts';
import { randomStart } from './start.ts';

const FRAME_RATES = [30, 60, 144];
const VIEWS = ['first', 'third'];

/**
 * Every choice draws from one random stream, so adding, removing or reordering a draw changes what
 * a seed plays from there on.
 */
export function runSeed(arena: Arena, seed: number): Recorder {
  const random = mulberry32(seed);
  const pick = <Value>(values: readonly Value[]): Value =>
    values[Math.floor(random() * values.length)] as Value;
  const character = resetArena(arena, seed);
  const { world } = arena;
  const dt = 1 / pick(FRAME_RATES);
  world.view.id = pick(VIEWS);
  const isRiding = randomStart(world, character, random);
  keepNear(arena, character.pos);

  const recorder = new Recorder(world, character, dt);
  for (const segment of randomScript(random, isRiding)) recorder.play(segment);
  // `length` stays at the script's end while the ways out append frames, so each test asks about
  // the same moment with more frames behind it. Once one way helps, the others are skipped.
  if (looksStuck(recorder.frames)) {
    const { length } = recorder.frames;
    for (const way of WAYS_OUT) if (isStuck(recorder.frames, length - 1)) recorder.play(way);
    // The finding carries the index of the last frame played, after all the ways out.
    if (isStuck(recorder.frames, length - 1))
      recorder.report('finds no way out', 's', SECONDS * WAYS_OUT.length);
  }
  return recorder;
}
