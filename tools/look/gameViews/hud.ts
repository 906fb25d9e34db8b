// The HUD in the situations that change it.
import { SHOWCASE } from '#client/hud/testing/showcaseMode.ts';
import type { Game } from '#testing/browser/openGame.ts';
import { screenViewsWithTouch } from '../screenView.ts';

/** A round of War in progress: the player is hurt, and captures the third point with two teammates. */
async function battle(game: Game): Promise<void> {
  await game.play();
  await game.evaluate(({ world, player, spawn, equip, V }) => {
    const { places, sides } = world.mode as unknown as {
      places: { pos: InstanceType<typeof V> }[];
      sides: { id: string; points: number }[];
    };
    sides.forEach((side, n) => {
      side.points = 184 - 57 * n;
      Object.assign(places[3 * n + 1] ?? {}, { owner: side.id, side: side.id, progress: 1 });
    });
    const place = places[2] ?? places[0];
    if (!place) return;
    Object.assign(place, { side: player.team, progress: 0.6 });
    const { x, z } = place.pos;
    player.placeOnGround(world.openSpot(x - 6, z + 10));
    Object.assign(player, { yaw: -0.35, pitch: 0.12, health: 64, stamina: 45 });
    for (const [n, name] of ['Ada', 'Ben'].entries()) {
      const mate = Object.assign(spawn(x - 7 + 7 * n, z + 3 - n), { name, team: player.team });
      equip(mate, 'rifle');
    }
  });
  await game.step(0.5);
}

async function drive(game: Game, type: string): Promise<void> {
  await game.play();
  await game.evaluate(({ world, player, V }, type) => {
    world.addVehicle(type, player.team, player.teamColor, new V(0, 0.3, 20), Math.PI);
    world.vehicles.at(-1)?.enter(player);
  }, type);
  await game.step(0.5);
}

async function showcase(game: Game, shown: object, screen?: string): Promise<void> {
  await game.play();
  await game.evaluate(
    ({ world }, { shown, screen }) => {
      Object.assign(world.mode ?? {}, { shown });
      if (screen) world.openScreen(world.viewer, screen);
    },
    { shown, screen },
  );
  await game.step();
}

export default [
  ...screenViewsWithTouch({ 'hud-battle': battle }, { map: 'city', mode: 'war' }),
  ...screenViewsWithTouch(
    {
      async 'hud-respawn'(game) {
        await game.play();
        await game.evaluate(({ player }) => void player.damage(1000));
        await game.step(1.5);
        await game.page.keyboard.press('Enter');
        await game.step(0.2);
      },
      async 'hud-class-dialog'(game) {
        await game.play();
        await game.step();
        await game.page.keyboard.press('Escape');
        await game.page.getByRole('button', { name: 'Change class' }).click();
      },
    },
    { mode: 'war' },
  ),
  ...screenViewsWithTouch({
    'hud-jet': (game) => drive(game, 'jet'),
    'hud-tank': (game) => drive(game, 'tank'),
    async 'hud-prompt'(game) {
      await game.play();
      await game.evaluate(({ world, player, equip, V }) => {
        for (const item of ['rifle', 'glock', 'knife', 'healTool']) equip(player, item);
        Object.assign(player, { yaw: 0, pitch: 0, health: 22 });
        world.addVehicle('tank', player.team, player.teamColor, new V(2.5, 0.3, -3), 0);
      });
      await game.step(0.3);
    },
  }),
  ...screenViewsWithTouch(
    {
      'hud-kit': (game) => showcase(game, { name: 'Rifle  $1200' }, 'showcase.shop'),
      'hud-choice': (game) =>
        showcase(game, {
          cursor: true,
          choice: { token: 'a', title: 'Pick a side', labels: ['North', 'South'] },
        }),
    },
    SHOWCASE,
  ),
];
