/*
 * Maps a path to a media type by its extension, in any letter case: `a/B.PNG` gives image/png,
 * while an unlisted or absent extension gives the generic application/octet-stream.
 */
import { extname } from 'node:path';

const CONTENT_TYPES = new Map([
  ['.html', 'text/html'],
  ['.css', 'text/css'],
  ['.js', 'text/javascript'],
  ['.mjs', 'text/javascript'],
  ['.json', 'application/json'],
  ['.wasm', 'application/wasm'],
  ['.glb', 'model/gltf-binary'],
  ['.gltf', 'model/gltf+json'],
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.webp', 'image/webp'],
  ['.svg', 'image/svg+xml'],
  ['.mp3', 'audio/mpeg'],
  ['.ogg', 'audio/ogg'],
  ['.wav', 'audio/wav'],
  ['.woff2', 'font/woff2'],
  ['.ttf', 'font/ttf'],
]);

export const contentType = (path: string): string =>
  CONTENT_TYPES.get(extname(path).toLowerCase()) ?? 'application/octet-stream';
