// The HUD's time per frame in a round of War in the city: the player turns and fires among 20 teammates and 20 enemies.
import { report } from '#testing/bench/measure.ts';
import { openGame } from '#testing/browser/openGame.ts';

const WARM_UP_SECONDS = 5;
const MEASURED_SECONDS = 10;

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
    const totals = { frames: 0, script: 0, layout: 0 };
    const update = hud.update.bind(hud);
    hud.update = (camera) => {
      Object.assign(player, { yaw: 0.4 * Math.sin(world.time), health: 60 + 30 * Math.sin(world.time) });
      for (const shooter of [player, ...fighters])
        if (!shooter.attack() && !shooter.item.ammo) shooter.reload();
      const start = performance.now();
      update(camera, world.status());
      const written = performance.now();
      document.body.getBoundingClientRect();
      totals.frames++;
      totals.script += written - start;
      totals.layout += performance.now() - written;
    };
    Object.assign(player, { scriptDamageProtected: true });
    Object.assign(globalThis, { totals });
  });
  await game.step(WARM_UP_SECONDS);
  await game.page.evaluate('Object.assign(totals, { frames: 0, script: 0, layout: 0 })');
  await game.step(MEASURED_SECONDS);
  // Means, because the page's clock is coarser than one sample.
  const { frames, script, layout } = await game.page.evaluate<{
    frames: number;
    script: number;
    layout: number;
  }>('totals');
  report('HUD frame in a fight, with the status', script / frames, 'ms', 0.3);
  report("  the browser's style and layout pass after it", layout / frames, 'ms');
} finally {
  await game.close();
}
