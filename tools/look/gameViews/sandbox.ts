// The tool gun at work.
import type { Vector3Tuple } from '#core/vector.ts';
import type { Game } from '#testing/browser/openGame.ts';
import { browserPlayer } from '#testing/sandbox/browserPlayer.ts';
import { buildCart, clickAt, type SandboxPlayer, wireLamp } from '#testing/sandbox/builds.ts';
import { gameView } from '../gameView.ts';
import { screenViews, screenViewsWithTouch } from '../screenView.ts';

/** Drawing is slow, and only the pictures need it. */
async function withoutDrawing({ page }: Game, work: () => Promise<void>): Promise<void> {
  const render = await page.evaluateHandle(() => {
    const { render } = __qv.stage;
    __qv.stage.render = () => {};
    return render;
  });
  await work();
  await page.evaluate((render) => void Object.assign(__qv.stage, { render }), render);
}

const tools = gameView(
  'sandbox',
  { mode: 'sandbox', preferences: { sensitivity: 3 } },
  async (game, capture) => {
    const player = browserPlayer(game);
    await withoutDrawing(game, async () => {
      await buildCart(player);
      await player.choose('weld');
      await clickAt(player, (await player.survey()).objects[0]?.position);
      await player.aim([0, 0.4, 3.5]);
    });
    await capture('A cart, with a tire selected');

    await withoutDrawing(game, async () => {
      await player.select('prop:barrel');
      await player.aim([0.5, 0, -4]);
    });
    await capture('Placing');
    await withoutDrawing(game, async () => {
      await player.click();
      await player.wait(0.5);
      await player.choose('grab');
      await clickAt(player, (await player.survey()).props.at(-1));
      await player.aim([-1, 2, -4]);
      await player.rotate(30, 50);
      await player.wait(0.7);
    });
    await capture('Lifting');
    await withoutDrawing(game, async () => {
      await player.click();
      await wireLamp(player);
      await player.interact();
      await player.wait(0.5);
    });
    await capture('A wired lamp', { from: [3, 2.5, -4], to: [0.5, 0.5, 1.5] });
  },
);

/** Moves the builds from the flat map to Port Ember's square, turned round so that the towers are behind the cart. */
async function playerOnSquare(game: Game): Promise<SandboxPlayer> {
  const [x0, z0] = [-20, 76] as const;
  const y0 = await game.evaluate(
    ({ world, player }, [x, z]) => {
      const y = world.groundHeight(x, z);
      player.placeOnGround({ x, y, z });
      player.yaw = Math.PI;
      return y;
    },
    [x0, z0] as const,
  );
  await game.step();
  const player = browserPlayer(game);
  const furniture = (await player.survey()).props.length;
  return {
    ...player,
    aim: ([x, y, z]) => player.aim([x0 - x, y0 + y, z0 - z]),
    async survey() {
      const survey = await player.survey();
      const local = ([x, y, z]: Vector3Tuple): Vector3Tuple => [x0 - x, y - y0, z0 - z];
      return {
        ...survey,
        props: survey.props.slice(furniture).map(local),
        objects: survey.objects.map((object) => ({ ...object, position: local(object.position) })),
      };
    },
  };
}

/** A cart with a barrel on it, and a crate in the tool gun's beam. */
async function loadCart(game: Game): Promise<void> {
  await game.play();
  await withoutDrawing(game, async () => {
    const player = await playerOnSquare(game);
    await buildCart(player);
    await player.select('prop:barrel');
    await clickAt(player, [0.25, 0.45, 3.7]);
    await player.select('prop:crate');
    await clickAt(player, [-2.4, 0, 3.4]);
    await player.wait(0.5);
    await player.choose('grab');
    await clickAt(player, (await player.survey()).props.at(-1));
    await player.aim([-0.7, 1.6, 3.6]);
    await player.rotate(30, 20);
    await player.wait(2);
  });
}

async function aimAtGround(game: Game): Promise<void> {
  await game.play();
  await game.evaluate(({ player }) => void Object.assign(player, { pitch: -0.3 }));
  await game.step(0.1);
}

export default [
  tools,
  ...screenViewsWithTouch({ 'hud-tool-gun': aimAtGround }, { map: 'city', mode: 'sandbox' }),
  ...screenViews(
    { 'sandbox-cart': loadCart },
    { map: 'city', mode: 'sandbox', preferences: { sensitivity: 3, graphicsPreset: 'high' } },
  ),
];
