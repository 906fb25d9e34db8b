// The HUD in the situations that change it.
import { SHOWCASE } from '#client/hud/testing/showcaseMode.ts';
import type { Game } from '#testing/browser/openGame.ts';
import { screenViewsWithTouch } from '../screenView.ts';

/** A fight for the third capture point in a round of War: the player is hurt, and everybody fires. */
async function battle(game: Game): Promise<void> {
  // The scene is set up in stages, each followed by a step: people and places, then an explosion,
  // then shots. The later stages are short-lived, so the picture has to follow soon after them.
  await game.play();
  const fighters = await game.evaluate(({ world, player, services: { actors, vehicles }, V }) => {
    const { places, sides } = world.mode as unknown as {
      places: { pos: InstanceType<typeof V> }[];
      sides: { id: string; color: number; points: number }[];
    };
    // The first side gets 184 points and place 1, the second 127 points and place 4. If a place
    // does not exist, the values go into an object that is thrown away.
    sides.forEach((side, n) => {
      side.points = 184 - 57 * n;
      Object.assign(places[3 * n + 1] ?? {}, { owner: side.id, side: side.id, progress: 1 });
    });
    // The third place is the contested one; a map with fewer falls back to its first.
    const place = places[2] ?? places[0];
    const enemies = sides.find(({ id }) => id !== player.team);
    if (!place || !enemies) throw new Error('Nothing to fight for');
    // Shows the player's side with the capture 60 percent done.
    Object.assign(place, { side: player.team, progress: 0.6 });
    const { x, z } = place.pos;
    // `openSpot` picks the position near the wanted one, here and for the soldiers.
    player.placeOnGround(world.openSpot(x - 6, z + 10));
    Object.assign(player, { yaw: -0.35, pitch: 0.04, health: 64, stamina: 45 });

    // `at` is an offset in x and z from the contested place, so the fight moves with it.
    const soldiers = [
      {
        name: 'Ada',
        side: sides.find(({ id }) => id === player.team),
        kit: 'gunner',
        at: [-9, 3],
        yaw: -0.6,
      },
      {
        name: 'Ben',
        side: sides.find(({ id }) => id === player.team),
        kit: 'rifleman',
        at: [0, 4],
        yaw: -0.2,
      },
      { name: 'Vik', side: enemies, kit: 'rifleman', at: [-6, -5], yaw: 2.8 },
      { name: 'Una', side: enemies, kit: 'engineer', at: [4, -3], yaw: 2.6 },
    ] as const;
    const tank = { x: x - 13, y: world.groundHeight(x - 13, z - 8), z: z - 8 };
    vehicles.create('tank', { team: enemies.id, at: tank, heading: 0.5 });
    // Returns ids, because the characters themselves live in the page and cannot be passed to
    // Node. The shots below look them up again.
    return soldiers.map(({ name, side, kit, at: [dx, dz], yaw }) => {
      const soldier = actors.create({ name, team: side?.id, shirt: side?.color });
      soldier.placeOnGround(world.openSpot(x + dx, z + dz));
      soldier.yaw = yaw;
      actors.equipRole(soldier, kit);
      return soldier.id;
    });
  });
  await game.step(0.5);
  // The explosion lies 15 m from the player along the line of sight, so it is in the picture.
  await game.evaluate(({ world, player, V }) =>
    world.effects.explosion(player.lookDir(new V()).multiplyScalar(15).add(player.pos), 6),
  );
  await game.step(0.25);
  // The player and the four soldiers attack, each at a point 30 m straight ahead of the eyes.
  // Other characters in the world are left out.
  await game.evaluate(({ world, player, V }, fighters) => {
    for (const character of [player, ...world.characters.filter(({ id }) => fighters.includes(id))])
      character.attackAt(character.lookDir(new V()).multiplyScalar(30).add(character.eyeWorld(new V())));
  }, fighters);
  await game.step();
}

/**
 * Seats the player in a new vehicle, the last in the list once it has been added.
 */
async function drive(game: Game, type: string): Promise<void> {
  await game.play();
  await game.evaluate(({ world, player, V }, type) => {
    world.addVehicle(type, player.team, player.teamColor, new V(0, 0.3, 20), Math.PI);
    world.vehicles.at(-1)?.enter(player);
  }, type);
  await game.step(0.5);
}

/**
 * Puts `shown` into the running mode, then opens `screen` if one is given. Both cross into the
 * page, so they must be plain data.
 */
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

/**
 * The views are grouped by the options their game opens with, since map and mode are settled
 * before a script runs.
 */
export default [
  ...screenViewsWithTouch(
    { 'hud-battle': battle },
    { map: 'city', mode: 'war', preferences: { graphicsPreset: 'high' } },
  ),
  ...screenViewsWithTouch(
    {
      async 'hud-respawn'(game) {
        await game.play();
        // `void` drops the result, so nothing has to be sent back from the page.
        await game.evaluate(({ player }) => void player.damage(1000));
        await game.step(1.5);
        // Enter comes 1.5 seconds after death, and the picture shortly after that.
        await game.page.keyboard.press('Enter');
        await game.step(0.2);
      },
      async 'hud-class-dialog'(game) {
        await game.play();
        await game.step();
        // The button for the dialog is in what Escape opens, so the key has to come first.
        await game.page.keyboard.press('Escape');
        await game.page.getByRole('button', { name: 'Change side or class' }).click();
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
        // Several items are equipped in turn so that the HUD has more than one to show.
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
