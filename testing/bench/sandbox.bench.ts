// A full sandbox: four players at their spawn limit, each aiming at one of their things with the gravity tool.
import { V } from '#core/vector.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import type { SandboxHooks } from '#game/sandbox/tools/sandboxHooks.ts';
import { report, time } from './measure.ts';
import { startRound } from './warRound.ts';

const STEP_SECONDS = 1 / 60;
const entries = [...spawnRegistry.list('Props'), ...spawnRegistry.list('Objects', 'Breakable')];

const { world, problems } = await startRound(1, { map: 'flat', mode: 'sandbox' });
const players = [-48, -24, 0, 24].map((x) => {
  const participant = world.join();
  participant.character?.placeOnGround({ x, y: 0, z: 0 });
  Object.assign(participant.character ?? {}, { yaw: 0, pitch: -0.3 });
  for (let n = 0; n < 200; n++) {
    const point = new V(x + 2 * (n % 10), 0, -4 - 2 * Math.floor(n / 10));
    (world.mode as SandboxHooks).spawn(participant, entries[n % entries.length]?.id ?? '', point, {});
  }
  world.commandFrom(participant, 'free.mode', ['manipulate']);
  return participant;
});
const options = { warmUp: 300, runs: 300 };
report('a step with 800 spawns at rest', time(() => world.simulate(STEP_SECONDS), options).median, 'ms', 2);
report("one player's status", time(() => void world.status(players[3]), options).median, 'ms', 0.15);
if (problems.length > 0) throw new Error(problems.join('\n'));
world.dispose();
