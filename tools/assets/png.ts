import { zlibSync } from 'three/examples/jsm/libs/fflate.module.js';
import { pngFile, pngScanlines } from '#core/png.ts';

/**
 * Encodes RGB or RGBA bytes, in rows from the top, as a PNG file. Not with Node's zlib: its output depends on the system.
 */
export function encodePng(width: number, height: number, pixels: Uint8Array): Uint8Array {
  const image = { width, height, pixels };
  return pngFile(image, zlibSync(pngScanlines(image), { level: 9 }));
}
