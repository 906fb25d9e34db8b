import { deflateSync } from 'node:zlib';
import { pngFile, pngScanlines } from '#core/png.ts';

/** Encodes RGB or RGBA bytes, in rows from the top, as a PNG file. */
export function encodePng(width: number, height: number, pixels: Uint8Array): Uint8Array {
  const image = { width, height, pixels };
  return pngFile(image, deflateSync(pngScanlines(image), { level: 9 }));
}
