// Compiling the largest project, and what a running program adds to a step.
import { blockBuilders } from '#content/projects/logic/blockBuilders.ts';
import { compileLogicProject } from '#game/logic/compiler/compileProject.ts';
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { report, time } from '#testing/bench/measure.ts';
import { startRound } from '#testing/bench/warRound.ts';
import { exported, projectOf } from '#testing/logicProjects.ts';

const { block } = blockBuilders();
const STEPS = 200;

const stack = () => [
  block('player_left'),
  ...Array.from({ length: 49 }, () => block('wait', { SECONDS: 1 })),
  block('if', { TEST: true }),
];
const large = projectOf([
  ...Array.from({ length: 39 }, stack),
  ...Array.from({ length: 61 }, () => [block('player_left')]),
]);
report('compiling 4,000 blocks', time(() => compileLogicProject(large)).median, 'ms', 50);

const zones = Array.from({ length: 64 }, (_, n) => ({
  type: 'zone',
  properties: { name: `z${n}` },
  position: [(n % 8) * 10 - 35, 1, (n >> 3) * 10 - 35],
  size: [8, 4, 8],
}));
const watcher = projectOf([[block('zone_enter', { NAME: 'z0' })]]);
const { world } = await startRound(1, { files: exported(watcher), mapData: { objects: zones as never } });
for (const {
  position: [x = 0, , z = 0],
} of zones)
  world.addCharacter({ team: 'neutral', shirt: 0 }).placeOnGround({ x, y: 0, z });
const { logic } = world.system('my-logic.logic') as { logic: LogicRuntime };
const polls = time(() => {
  for (let n = 0; n < STEPS; n++) logic.update();
});
report('zone events for 64 characters and 64 zones, a step', polls.median / STEPS, 'ms', 0.2);
world.dispose();

const [bare, idle] = [await startRound(1, {}), await startRound(1, { files: exported(large) })];
const stepTime = ({ world }: typeof bare): number =>
  time(
    () => {
      for (let n = 0; n < STEPS; n++) world.simulate(1 / 60);
    },
    { warmUp: 30 },
  ).median / STEPS;
// The first measurement of each only warms up the code that both run.
const [, , without = 0, withProgram = 0] = [bare, idle, bare, idle].map(stepTime);
report('a step without a program', 1000 * without, 'µs');
report('a step with a program whose events do not fire', 1000 * withProgram, 'µs');
bare.world.dispose();
idle.world.dispose();
