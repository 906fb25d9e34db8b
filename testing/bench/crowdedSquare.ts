// Runs in the page: the player and a crowd on the city's square, with the phases of a frame callable one by one.
import { V } from '#core/vector.ts';
import { calculate } from './arithmetic.ts';
import { LiveCity } from './liveCity.ts';

const STEP_SECONDS = 1 / 60;
const SIZE = [160, 90] as const;
const AHEAD = new V(-9, 3, 70);
const CROWD = new V(-12, 0, 79);

/** Too few for a triangle. */
const MAX_VERTICES = 2;

/** Keeps every draw call but rasterizes nothing, so that the main thread never waits for the software renderer. */
function skipRasterization(): void {
  const gl = WebGL2RenderingContext.prototype;
  const { drawElements, drawArrays, drawElementsInstanced, drawArraysInstanced } = gl;
  gl.drawElements = function (mode, count, ...rest) {
    drawElements.call(this, mode, Math.min(count, MAX_VERTICES), ...rest);
  };
  gl.drawArrays = function (mode, first, count) {
    drawArrays.call(this, mode, first, Math.min(count, MAX_VERTICES));
  };
  gl.drawElementsInstanced = function (mode, count, type, offset, instances) {
    drawElementsInstanced.call(this, mode, Math.min(count, MAX_VERTICES), type, offset, instances);
  };
  gl.drawArraysInstanced = function (mode, first, count, instances) {
    drawArraysInstanced.call(this, mode, first, Math.min(count, MAX_VERTICES), instances);
  };
}

skipRasterization();
const canvas = document.createElement('canvas');
[canvas.width, canvas.height] = SIZE;
const city = await LiveCity.open(canvas);
const { world, stage } = city;
city.placePlayer(-16, 88, AHEAD);

const parts = {
  nothing() {},
  simulation: () => world.simulate(STEP_SECONDS),
  presentation: () => city.show(STEP_SECONDS),
  drawing: () => stage.render(),
  frame() {
    parts.simulation();
    parts.presentation();
    parts.drawing();
  },
};

/** Returns its milliseconds. */
function runBaseline(): number {
  const start = performance.now();
  calculate();
  return performance.now() - start;
}

const square = {
  /** Adds idle characters in front of the player. */
  addCrowd: (count: number) => void city.addCrowd(count, CROWD),
  /** Runs frames back to back, each followed by the baseline. Returns the baseline's milliseconds in total. */
  run(part: keyof typeof parts, frames: number) {
    let baseline = 0;
    for (let n = 0; n < frames; n++) {
      parts[part]();
      baseline += runBaseline();
    }
    return baseline;
  },
  /** The same at the display's pace, so that CPU caches go cold in between. */
  async play(part: keyof typeof parts, frames: number) {
    let baseline = 0;
    for (let n = 0; n < frames; n++) {
      parts[part]();
      baseline += runBaseline();
      await new Promise((resolve) => setTimeout(resolve, STEP_SECONDS * 1000));
    }
    return baseline;
  },
  /** Blocks until the GPU has executed all commands. */
  waitForGpu() {
    const gl = stage.renderer.getContext();
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
  },
  calls: () => stage.renderer.info.render.calls,
};
Object.assign(globalThis, { square });
