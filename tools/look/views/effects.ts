// Short-lived sights, side by side, a few moments after they began.
import { Effects } from '#client/effects/effects.ts';
import { KINDS } from '#client/effects/kinds.ts';
import { Smoke } from '#client/effects/smoke.ts';
import { createStage } from '#client/rendering/createStage.ts';
import { createOcean } from '#client/rendering/ocean.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { buildTown, heightAt } from '../town.ts';
import type { View } from '../view.ts';

/**
 * Sets up a small coastal town for each view, starts some effects in it, moves them forward in
 * fixed steps and renders a single frame. Every draw goes through `open`, which disposes of the
 * stage the view before it left behind, so only the newest stage stays alive. Effects are placed
 * first, then time passes, then the picture is taken; the chosen seconds decide which moment of
 * the effect is seen.
 */
const STEP = 1 / 60;

let last: Stage | undefined;
/**
 * The order matters: the shared clock is set before anything is built, and the old stage goes
 * before a new one is created. `heightAt` shapes both the seabed and the floor of the effects, so
 * the two agree on where the ground is.
 */
function open(canvas: HTMLCanvasElement, from: V, to: V): { stage: Stage; effects: Effects; smoke: Smoke } {
  clock.t = 7;
  last?.dispose();
  const stage = createStage(canvas, graphicsValues({ graphicsPreset: 'medium' }));
  last = stage;
  stage.mapGeometry = { chunks: buildTown(stage.scene).chunks };
  const ocean = createOcean(stage.scene);
  ocean.setSeabed(heightAt);
  stage.camera.position.copy(from);
  stage.camera.lookAt(to);
  stage.followSun(from);
  ocean.update(from.x, from.z);
  const effects = new Effects(stage.scene);
  effects.floor = heightAt;
  return { stage, effects, smoke: new Smoke(stage.scene) };
}

function draw({ renderer, render }: Stage): void {
  render();
  console.warn(`${renderer.info.render.calls} draw calls`);
}

/**
 * Rounds up to whole steps, since a step starts whenever `t` is still below `seconds`: 0.02 gives
 * two steps, about 0.033 seconds, and 0.12 gives eight.
 */
const pass = (effects: Effects, seconds: number) => {
  for (let t = 0; t < seconds; t += STEP) effects.update(STEP);
};

const bursts = (name: string, seconds: number): View => ({
  name: `effects-${name}`,
  size: [1280, 720],
  async draw(canvas) {
    const { stage, effects } = open(canvas, new V(-14, 2.8, 9), new V(-8, 1.2, 3));
    // Flattened, so that the row of bursts keeps its distance along the ground though the camera
    // looks slightly down.
    const ahead = stage.camera.getWorldDirection(new V()).setY(0).normalize();
    const right = new V(-ahead.z, 0, ahead.x);
    // Near and far places alternate, 4.5 and 5.5 ahead, to keep neighbours apart. Sideways, index
    // 0 lands 3.15 to the left and index 7 lands 3.15 to the right.
    Object.keys(KINDS).forEach((kind, i) => {
      const at = stage.camera.position
        .clone()
        .addScaledVector(ahead, 4.5 + (i % 2))
        .addScaledVector(right, (i - 3.5) * 0.9);
      // Needs the final x and z, so it comes after the offsets.
      at.y = heightAt(at.x, at.z) + 0.6;
      effects.burst(at, kind, 12, 1.8, 2.5);
    });
    pass(effects, seconds);
    draw(stage);
  },
});

export default [
  bursts('bursts', 0.12),
  bursts('bursts-later', 0.35),
  ...[0.05, 0.2, 0.6, 1.2].map(
    (seconds): View => ({
      name: `effects-explosion-${seconds}`,
      size: [1280, 720],
      async draw(canvas) {
        const { stage, effects } = open(canvas, new V(-9, 3.2, 5), new V(5, 3, -7));
        effects.explosion(new V(0, heightAt(0, -2) + 0.5, -2), 6);
        pass(effects, seconds);
        draw(stage);
      },
    }),
  ),
  {
    name: 'effects-shots',
    size: [1280, 720],
    async draw(canvas) {
      const { stage, effects } = open(canvas, new V(-14, 3.2, 9), new V(12, 3.6, -12));
      effects.shot(new V(-8, 2.4, 6), new V(20, 3, -14), 'stone');
      effects.shot(new V(-11, 2.4, 2), new V(4, 1.5, 4), 'metal');
      effects.shot(new V(10, 2.4, -18), new V(-6, 0, 6), 'dirt');
      pass(effects, 0.02);
      draw(stage);
    },
  },
  {
    name: 'effects-splash',
    size: [1280, 720],
    async draw(canvas) {
      const { stage, effects } = open(canvas, new V(30, 3, 60), new V(22, 0, 52));
      effects.burst(new V(24, 0, 55), 'splash', 14, 2, 4);
      effects.burst(new V(27, 0, 54), 'splash', 26, 5, 8);
      pass(effects, 0.2);
      draw(stage);
    },
  },
  {
    name: 'effects-smoke',
    size: [1280, 720],
    async draw(canvas) {
      const { stage, smoke } = open(canvas, new V(-14, 3.2, 9), new V(12, 3.6, -12));
      smoke.add(new V(8, 0, -8));
      // The first cloud ages alone for five seconds. The second joins it for the last 1.2, so one
      // picture shows an old cloud and a young one.
      for (let t = 0; t < 5; t += STEP) smoke.update(STEP);
      smoke.add(new V(-2, 0, 0), { radius: 3 });
      for (let t = 0; t < 1.2; t += STEP) smoke.update(STEP);
      draw(stage);
    },
  },
] satisfies View[];
