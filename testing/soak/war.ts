// An hour of the bundled war with full armies, without a window.
import { setTimeout } from 'node:timers/promises';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { REPRODUCIBLE_PATHS, startWar } from '../bench/warRound.ts';
import { type Counts, Growth } from './growth.ts';

const TICK_RATE = 20;
const FULL_ARMIES = { soldiers: 32, civilians: 60 };
const MINUTES_A_SAMPLE = 5;

/**
 * Simulates the minutes as fast as the machine allows and takes a sample after every five.
 * Problems from the start of the war, an early end and growth are gathered into one error, after
 * the world is disposed of.
 */
export async function soakWar(minutes: number, seed: number): Promise<void> {
  const { world, problems } = await startWar(seed, FULL_ARMIES, REPRODUCIBLE_PATHS);
  // Beyond what a player can choose: no side wins, and no time runs out.
  Object.assign((world.mode as GameMode).settings, { points: Infinity, minutes: Infinity });
  const growth = new Growth();
  let deaths = 0;
  // Weak references, so that this record doesn't itself keep the dead in memory.
  const dead = new Set<WeakRef<Character>>();
  world.events.on('died', ({ character }) => {
    deaths++;
    dead.add(new WeakRef(character));
  });
  for (let minute = MINUTES_A_SAMPLE; minute <= minutes; minute += MINUTES_A_SAMPLE) {
    const cpu = process.cpuUsage();
    // 5 × 60 × 20 = 6000 steps of 0.05 s. Minutes beyond a multiple of five aren't simulated.
    for (let ticks = MINUTES_A_SAMPLE * 60 * TICK_RATE; ticks > 0; ticks--) world.simulate(1 / TICK_RATE);
    // The difference from `cpu` in microseconds, taken before the forced collections below so that
    // they don't count: 3,000,000 make 0.5 ms a tick.
    const { user } = process.cpuUsage(cpu);
    let nodes = 0;
    world.scene.traverse(() => nodes++);
    // Must come before `held` is counted: until a collection, the weak references still find
    // characters that nothing else refers to.
    const megabytes = await heapMegabytes();
    const counts: Counts = {
      megabytes,
      // Removed characters that something still refers to.
      held: [...dead].filter((reference) => reference.deref()?.removed).length,
      cpuMsPerTick: user / 1000 / (MINUTES_A_SAMPLE * 60 * TICK_RATE),
      bodies: world.physics?.rw.bodies.len() ?? 0,
      colliders: world.physics?.rw.colliders.len() ?? 0,
      nodes,
      characters: world.characters.length,
      vehicles: world.vehicles.length,
      corpses: world.corpses.all().length,
    };
    growth.add(`${minute} min, ${deaths} deaths`, counts);
  }
  if (world.result) problems.push(`The round ended after ${world.time} s`);
  world.dispose();
  problems.push(...growth.problems({ megabytes: 1.1, bodies: 1.2, colliders: 1.2, nodes: 1.2 }));
  if (problems.length > 0) throw new Error(problems.join('\n'));
}

async function heapMegabytes(): Promise<number> {
  // Array buffers are freed in the background after a collection.
  for (let n = 0; n < 3; n++) {
    // Node provides `gc` only when started with `--expose-gc`. Without it, this just waits, and
    // the figure includes garbage.
    globalThis.gc?.();
    await setTimeout(200);
  }
  // `heapUsed` doesn't include the contents of array buffers.
  const { heapUsed, arrayBuffers } = process.memoryUsage();
  return (heapUsed + arrayBuffers) / 2 ** 20;
}
