// The generic textures that replace those a map's content lacks. `tools/assets/textures/` generates them.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

const FALLBACK = 'concrete';
/** The first pattern that matches a material's name decides. */
const CATEGORIES: readonly (readonly [category: string, pattern: RegExp])[] = [
  ['brick', /brick/i],
  ['wood', /wood/i],
  ['metal', /metal|train|steel|duct|pipe/i],
  ['tile', /tile|marble/i],
  ['plaster', /plaster|wallpaper|ceiling|paint/i],
];

export const category = (name: string): string =>
  CATEGORIES.find(([, pattern]) => pattern.test(name))?.[0] ?? FALLBACK;

/** Category → PNG file. */
export async function readStockTextures(folder: string): Promise<Map<string, Buffer>> {
  const names = [...CATEGORIES.map(([name]) => name), FALLBACK];
  const read = async (name: string) => [name, await readFile(join(folder, `${name}.png`))] as const;
  return new Map(await Promise.all(names.map(read)));
}
