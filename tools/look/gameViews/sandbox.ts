// The tool gun at work.
import type { Game } from '#testing/browser/openGame.ts';
import { browserPlayer } from '#testing/sandbox/browserPlayer.ts';
import { buildCart, clickAt, wireLamp } from '#testing/sandbox/builds.ts';
import { gameView } from '../gameView.ts';
import { screenViewsWithTouch } from '../screenView.ts';

const tools = gameView(
  'sandbox',
  { mode: 'sandbox', preferences: { sensitivity: 3 } },
  async (game, capture) => {
    const player = browserPlayer(game);
    /** Drawing is slow, and only the captures need it. */
    await game.evaluate(({ stage }) => {
      const render = stage.render.bind(stage);
      stage.render = () => void ('capturing' in stage && render());
    });
    async function shoot(...args: Parameters<typeof capture>): Promise<void> {
      await game.evaluate(({ stage }) => void Reflect.set(stage, 'capturing', true));
      await capture(...args);
      await game.evaluate(({ stage }) => void Reflect.deleteProperty(stage, 'capturing'));
    }

    await buildCart(player);
    await player.choose('weld');
    await clickAt(player, (await player.survey()).props[1]);
    await player.aim([0, 0.4, 3.5]);
    await shoot('A cart, with a tire selected');

    await player.select('prop:barrel');
    await player.aim([0.5, 0, -4]);
    await shoot('Placing');
    await player.click();
    await player.wait(0.5);
    await player.choose('grab');
    await clickAt(player, (await player.survey()).props.at(-1));
    await player.aim([-1, 2, -4]);
    await player.rotate(30, 50);
    await player.wait(0.7);
    await shoot('Lifting');
    await player.click();

    await wireLamp(player);
    await player.interact();
    await player.wait(0.5);
    await shoot('A wired lamp', { from: [3, 2.5, -4], to: [0.5, 0.5, 1.5] });
  },
);

async function aimAtGround(game: Game): Promise<void> {
  await game.play();
  await game.evaluate(({ player }) => void Object.assign(player, { pitch: -0.3 }));
  await game.step(0.1);
}

export default [
  tools,
  ...screenViewsWithTouch({ 'hud-tool-gun': aimAtGround }, { map: 'city', mode: 'sandbox' }),
];
