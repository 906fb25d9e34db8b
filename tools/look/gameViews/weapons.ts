// Attacks frame by frame, driven by real input. Each sheet has a row per camera.
import type { FreeCamera } from '#testing/browser/gamePage.ts';
import type { Game } from '#testing/browser/openGame.ts';
import { gameView } from '../gameView.ts';

const SIDE: FreeCamera = { from: [3.2, 1.6, -2], to: [0, 1.2, -1], fov: 50 };

/**
 * The game steps between press and release, so that the simulation sees the button down; without
 * it both could fall between two steps.
 */
const click = (game: Game) =>
  game.page.mouse
    .down()
    .then(() => game.step())
    .then(() => game.page.mouse.up());

/**
 * The mouse moves before each of the six steps and once more right before the click, so the shot
 * falls in the middle of a turn instead of after it.
 */
async function clickWhileTurning(game: Game): Promise<void> {
  for (let step = 0; step < 6; step++) {
    await game.moveMouse(60, 0);
    await game.step();
  }
  await game.moveMouse(60, 0);
  await click(game);
}

/**
 * Fires first because every row starts with a full magazine, which would leave nothing to reload.
 * The half second lets the shot finish.
 */
async function reload(game: Game): Promise<void> {
  await click(game);
  await game.step(0.5);
  await game.hold('KeyR');
}

interface Series {
  readonly item: string;
  /** Seconds after the action at which pictures are taken. */
  readonly times: readonly number[];
  /**
   * Time 0 is when this resolves, so the steps that it takes itself, such as the half second in
   * `reload`, are not part of `times`.
   */
  readonly action?: (game: Game) => Promise<void>;
  /** Radians. */
  readonly pitch?: number;
  /** The id of what is on the gun's muzzle. */
  readonly attachment?: string;
  /** The camera of the third row. */
  readonly observer?: FreeCamera;
}

/**
 * Builds one sheet: a column for each time and a row for each of the three cameras. The action is
 * performed anew for every row.
 */
const series = (
  name: string,
  { item, times, action = click, pitch = 0, attachment, observer = SIDE }: Series,
) =>
  gameView(
    `weapons-${name}`,
    {
      columns: times.length,
      size: [480, 300],
      mapData: { objects: [{ type: 'block', position: [0, 2, -16], size: [16, 4, 1] }] },
    },
    async (game, capture) => {
      // Clothes and bystander are set up once and serve all three rows; what the action uses up or
      // changes is reset inside the loop.
      await game.evaluate(({ player, spawn }) => {
        for (const id of ['tshirt', 'jeans', 'sneakers', 'daypack']) player.carry(id, 1);
        spawn(-2, -12, Math.PI).scriptDamageProtected = true;
      });
      for (const camera of ['first person', 'third person', 'observer']) {
        await game.evaluate(
          ({ world, player, equip }, { item, pitch, attachment }) => {
            // Smoke left by the row before would otherwise drift through this one.
            world.smoke.clear();
            equip(player, item);
            // The attachment must be in the inventory before it can be looked up and moved to the
            // muzzle of the first weapon there.
            if (attachment) player.inv.addNew(attachment);
            const silencer = player.inv.first(({ id }) => id === attachment);
            const [gun] = Object.values(player.inv.weapons);
            if (silencer && gun) player.inv.insert(gun, 'muzzle', silencer);
            const { def } = player.item;
            if (def.kind === 'gun') {
              // Refills what the last row fired, and adds spare ammunition for the reload.
              player.item.ammo = def.magazine;
              player.carry(def.ammo, 1);
            }
            // The turning series leaves the player facing elsewhere, so the direction is put back
            // for each row.
            Object.assign(player, { yaw: 0, pitch, scriptDamageProtected: true });
          },
          { item, pitch, attachment },
        );
        // Six seconds let the newly equipped item come up and the motion of the last row end
        // before the action.
        await game.step(6);
        await action(game);
        let elapsed = 0;
        for (const time of times) {
          // Steps only the difference: times of 0, 0.033, 0.067 and 0.2 give no step, then 0.033,
          // 0.034 and 0.133 s. The times must therefore ascend.
          if (time > elapsed) await game.step(time - elapsed);
          elapsed = time;
          await capture(`${camera}, ${time} s`, camera === 'observer' ? observer : undefined);
        }
        // One cycle after the first row leads to third person. The observer row needs no other,
        // since it passes a camera of its own.
        if (camera === 'first person') await game.evaluate(({ world }) => world.view.cycle());
      }
    },
  );

const WIDE: FreeCamera = { from: [14, 4, -2], to: [0, 1.5, -10] };

export default [
  series('shot', { item: 'rifle', times: [0, 0.033, 0.067, 0.2] }),
  series('silenced', { item: 'rifle', attachment: 'suppressor', times: [0, 0.017, 0.033, 0.05] }),
  series('turning', { item: 'rifle', times: [0, 0.017, 0.033, 0.05], action: clickWhileTurning }),
  series('shotgun', { item: 'shotgun', times: [0, 0.033, 0.067, 0.2] }),
  series('reload', { item: 'rifle', times: [0.15, 1.3, 2.4, 3], action: reload }),
  series('melee', { item: 'katana', times: [0.07, 0.17, 0.27, 0.45] }),
  series('throw', { item: 'grenade', times: [0, 0.1, 0.25, 0.7], pitch: 0.1 }),
  series('grenade', { item: 'grenade', times: [2.9, 3.05, 3.25, 3.8], observer: WIDE }),
  series('rocket', { item: 'rpg', times: [0.033, 0.13, 0.3, 0.8], observer: WIDE }),
  series('smoke', { item: 'smokeGrenade', times: [2.3, 3, 5, 25], observer: WIDE }),
];
