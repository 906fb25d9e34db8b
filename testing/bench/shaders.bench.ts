// Shader programs linked while the city starts and while it is played, and the page's longest task meanwhile.
import { build } from '../../tools/build.mjs';
import { openGame } from '../browser/openGame.ts';
import { report } from './measure.ts';

/** Runs in the page. */
function instrument(): void {
  const counters = { linked: 0, longestTask: 0 };
  Object.assign(globalThis, { counters });
  const gl = WebGL2RenderingContext.prototype;
  const { linkProgram } = gl;
  gl.linkProgram = function (program) {
    counters.linked++;
    linkProgram.call(this, program);
  };
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries())
      counters.longestTask = Math.max(counters.longestTask, duration);
  }).observe({ type: 'longtask' });
}

await build();
const game = await openGame({
  map: 'city',
  mode: 'war',
  draw: true,
  beforeLoad: instrument,
  preferences: { graphicsPreset: 'medium' },
});
try {
  const read = () => game.page.evaluate<{ linked: number; longestTask: number }>('counters');
  const atStart = await read();
  report('programs linked at start', atStart.linked, '', 37);
  report('longest task at start, drawing in software', atStart.longestTask, 'ms');

  await game.play();
  await game.page.mouse.down();
  await game.step(0.3);
  await game.page.mouse.up();
  await game.evaluate(({ world, player, stage, services }) => {
    const light = { type: 'point', color: 0xffffff, intensity: 1, range: 8, on: true };
    world.objectDefinitions.define('bench', 'bench.lamp', {
      label: 'Lamp',
      color: 0,
      size: [0.3, 0.5, 0.3],
      components: { light },
    });
    const ahead = player.pos.clone().addScaledVector(stage.camera.getWorldDirection(player.pos.clone()), 4);
    services.objects.create('bench.lamp', { position: ahead.toArray() });
    world.daylight.hour = 23;
  });
  await game.step(0.5);
  await game.screenshot(undefined, { from: [0, -1.5, 400], to: [0, -1.5, 0] });
  report(
    'programs linked by a shot, a placed lamp, the night and a dive',
    (await read()).linked - atStart.linked,
    '',
    0,
  );
} finally {
  await game.close();
}
