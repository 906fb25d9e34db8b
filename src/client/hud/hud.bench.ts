// The HUD's time per frame in a round of War in the city: the player turns and fires among 20 teammates and 20 enemies.
import { report, summary } from '#testing/bench/measure.ts';
import { openGame } from '#testing/browser/openGame.ts';

const WARM_UP_SECONDS = 4;
const MEASURED_SECONDS = 4;

const game = await openGame({ map: 'city', mode: 'war', size: [1920, 1080] });
try {
  await game.play();
  await game.evaluate(({ world, game: { hud }, player, spawn, equip }) => {
    const { x, z } = world.map.objectiveSites[2]?.pos ?? player.pos;
    player.placeOnGround(world.openSpot(x - 6, z + 12));
    const fighters = Array.from({ length: 40 }, (_, n) => {
      const fighter = spawn(x - 20 + n, z - 4 * (n % 5));
      equip(fighter, 'rifle');
      return Object.assign(
        fighter,
        { name: `Soldier ${n}`, scriptDamageProtected: true },
        n % 2 === 0 && { team: player.team },
      );
    });
    const totals = { script: [] as number[], layout: [] as number[] };
    const update = hud.update.bind(hud);
    hud.update = (camera) => {
      Object.assign(player, { yaw: 0.4 * Math.sin(world.time), health: 60 + 30 * Math.sin(world.time) });
      for (const shooter of [player, ...fighters])
        if (!shooter.attack() && !shooter.item.ammo) shooter.reload();
      const start = performance.now();
      update(camera, world.status());
      const written = performance.now();
      document.body.getBoundingClientRect();
      totals.script.push(written - start);
      totals.layout.push(performance.now() - written);
    };
    Object.assign(player, { scriptDamageProtected: true });
    Object.assign(globalThis, { totals });
  });
  await game.step(WARM_UP_SECONDS);
  await game.page.evaluate('Object.assign(totals, { script: [], layout: [] })');
  await game.step(MEASURED_SECONDS);
  const { script, layout } = await game.page.evaluate<{ script: number[]; layout: number[] }>('totals');
  // The page's clock ticks in steps of 0.1 ms, which the mean resolves; the median is less affected by other load.
  // The limits leave room for what one virtual machine varies: 0.50 to 0.66 ms for the script. Half of that is for the
  // names and markers, which move in every frame; the rest is spread over all readouts.
  report(
    'HUD frame in a fight, with the status: mean',
    script.reduce((sum, ms) => sum + ms) / script.length,
    'ms',
    0.8,
  );
  report('  median', summary(script).median, 'ms');
  report("  the browser's style and layout pass after it: median", summary(layout).median, 'ms', 0.8);
} finally {
  await game.close();
}
