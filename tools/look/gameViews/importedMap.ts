// An imported Source map, with all six stock textures. `LOOK_BSP=path` shows that file from its spawn instead.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { convertSourceDoors, sourceDoorReplacements } from '#content/documents/sourceDoors.ts';
import { importSourceBsp } from '#content/source/maps/importSourceBsp.ts';
import { applySourceMaterials } from '#desktop/files/mapImport/sourceMaterials.ts';
import { courtyardMap } from '#testing/source/courtyardMap.ts';
import { type GameView, gameView } from '../gameView.ts';

/**
 * Used both for the saved picture and for the exported view, so the two cannot differ.
 */
const name = 'imported-map';
/**
 * Three levels up from this folder is the root of the project, so the textures come from its
 * `dist` folder and must already be there.
 */
const stockFolder = resolve(import.meta.dirname, '../../../dist/assets/textures/creator');

/**
 * The import runs inside `render`, so the file is read only when this view is drawn. The view that
 * takes the pictures is made from the finished map and run at once.
 */
async function render(): Promise<void> {
  const path = process.env.LOOK_BSP;
  const bytes = path ? readFileSync(path) : courtyardMap();
  const { document } = importSourceBsp(bytes);
  // This and the two door steps change `document` in place, so its data is taken only after them.
  await applySourceMaterials(document, bytes, { stockFolder });
  convertSourceDoors(document);
  sourceDoorReplacements(document);
  const { data } = document;
  const [x, y, z] = data.spawn;
  await gameView(name, { mapData: data, size: [800, 450] }, async (game, capture) => {
    await game.step(1);
    // These two cameras are placed from the spawn, which lets them work for any imported map.
    await capture('from the spawn', { from: [x - 2, y + 1.7, z], to: [x + 4, y + 1.4, z] });
    await capture('from above', { from: [x - 4, y + 11, z + 14], to: [x + 8, y, z] });
    // The stairs and the ramp have fixed positions in the courtyard, so a map from a file ends
    // with two pictures instead of four.
    if (path) return;
    await capture('stairs', { from: [2, 3, 0], to: [9, 1, 4] });
    await capture('ramp', { from: [3, 4.5, 1], to: [10, 1.5, -4] });
  }).render();
}

export default { name, render } satisfies GameView;
