// Asynchronous readback. `toDataURL` on a WebGL canvas would block the page until the GPU has finished the game's frame too.
import { gpuIdle } from '#client/rendering/gpuIdle.ts';
import type { WebGLRenderer } from '#scene/three.ts';

const CHANNELS = 4;

/** Resolves to what the renderer has just drawn. It may draw again meanwhile. */
export async function readCanvas(renderer: WebGLRenderer): Promise<ImageData> {
  const gl = renderer.getContext() as WebGL2RenderingContext;
  const { width, height } = renderer.domElement;
  const pixels = new Uint8Array(width * height * CHANNELS);
  const buffer = gl.createBuffer();
  gl.bindBuffer(gl.PIXEL_PACK_BUFFER, buffer);
  gl.bufferData(gl.PIXEL_PACK_BUFFER, pixels.length, gl.STREAM_READ);
  gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, 0);
  await gpuIdle(renderer);
  gl.bindBuffer(gl.PIXEL_PACK_BUFFER, buffer);
  gl.getBufferSubData(gl.PIXEL_PACK_BUFFER, 0, pixels);
  gl.deleteBuffer(buffer);
  return toImageData(pixels, width, height);
}

/** WebGL's rows run upwards, and its colours are premultiplied by alpha. */
function toImageData(pixels: Uint8Array, width: number, height: number): ImageData {
  const image = new ImageData(width, height);
  const { data } = image;
  const rowBytes = width * CHANNELS;
  for (let row = 0; row < height; row++) {
    data.set(pixels.subarray(row * rowBytes, (row + 1) * rowBytes), (height - 1 - row) * rowBytes);
  }
  for (let at = 0; at < data.length; at += CHANNELS) {
    const alpha = data[at + 3] ?? 0;
    if (alpha === 0 || alpha === 255) continue;
    for (let channel = at; channel < at + 3; channel++) data[channel] = ((data[channel] ?? 0) * 255) / alpha;
  }
  return image;
}
