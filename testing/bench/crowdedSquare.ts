// For a page: the player and others on the square of the city, and the frames of the game part by part.
import { V } from '#core/vector.ts';
import { LiveCity } from '../../tools/look/liveCity.ts';

const STEP = 1 / 60;
const SIZE = [160, 90] as const;
const AHEAD = new V(-9, 3, 70);
const CROWD = new V(-12, 0, 79);

/** Of no triangle. */
const CORNERS = 2;

/**
 * Sends the graphics card as many commands as ever, but lets it draw nothing: whoever commands it would else wait for
 * the program that plays a card where there is none.
 */
function spareCard(): void {
  const card = WebGL2RenderingContext.prototype;
  const { drawElements, drawArrays, drawElementsInstanced, drawArraysInstanced } = card;
  card.drawElements = function (mode, count, ...rest) {
    drawElements.call(this, mode, Math.min(count, CORNERS), ...rest);
  };
  card.drawArrays = function (mode, first, count) {
    drawArrays.call(this, mode, first, Math.min(count, CORNERS));
  };
  card.drawElementsInstanced = function (mode, count, type, offset, instances) {
    drawElementsInstanced.call(this, mode, Math.min(count, CORNERS), type, offset, instances);
  };
  card.drawArraysInstanced = function (mode, first, count, instances) {
    drawArraysInstanced.call(this, mode, first, Math.min(count, CORNERS), instances);
  };
}

spareCard();
const canvas = document.createElement('canvas');
[canvas.width, canvas.height] = SIZE;
const city = await LiveCity.open(canvas);
const { world, stage } = city;
city.stand(-16, 88, AHEAD);

const parts = {
  nothing() {},
  simulation: () => world.simulate(STEP),
  presentation: () => city.show(STEP),
  drawing: () => stage.render(),
  frame() {
    parts.simulation();
    parts.presentation();
    parts.drawing();
  },
};

const square = {
  /** Lets people stand around before the player. */
  invite: (count: number) => void city.gather(count, CROWD),
  /** One right after the other. */
  run(part: keyof typeof parts, frames: number) {
    for (let n = 0; n < frames; n++) parts[part]();
  },
  /** One with each picture of a screen: in between, others have the processor and its caches. */
  async play(part: keyof typeof parts, frames: number) {
    for (let n = 0; n < frames; n++) {
      parts[part]();
      await new Promise((resolve) => setTimeout(resolve, STEP * 1000));
    }
  },
  /** Waits until the card has done all that it was told. */
  settle() {
    const gl = stage.renderer.getContext();
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
  },
  calls: () => stage.renderer.info.render.calls,
};
Object.assign(globalThis, { square });
