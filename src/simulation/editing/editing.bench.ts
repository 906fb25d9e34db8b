// Placing a block in a map at the triangle limit, compared with rebuilding the world.
import type { MapDocument } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { mulberry32 } from '#core/random.ts';
import { Group } from '#scene/three.ts';
import { compare, report, timeAsync } from '#testing/bench/measure.ts';
import { documentMapDefinition } from '../map/document/documentMapDefinition.ts';
import { buildMap } from '../map/mapCatalogue.ts';
import { liveObjectEdits } from './liveObjectEdits.ts';
import { RuntimeEditor } from './runtimeEditor.ts';

/**
 * The fixed seed gives every run the same mesh coordinates, so timings from separate runs cover
 * the same map.
 */
const random = mulberry32(1);
/**
 * Gives a value from -0.5 to 0.5 with at most five decimals: a draw of 0.75 becomes 0.25.
 */
const coordinate = (): number => Math.round((random() - 0.5) * 1e5) / 1e5;

function largeMap(): MapDocument {
  const map = newMap({ id: 'large', size: 512 });
  map.compatibility = { apis: { world: 1, staticMeshes: 1 } };
  // Each mesh has 600 * 9 = 5400 numbers, nine per triangle, so the 300 meshes hold 180,000
  // triangles.
  map.data.objects = Array.from({ length: 300 }, (_, n) => ({
    id: `mesh-${n}`,
    type: 'mesh',
    position: [n - 150, 0, 0],
    size: [10, 10, 10],
    yaw: 0,
    color: 0xffffff,
    geometry: { positions: Array.from({ length: 600 * 9 }, coordinate) },
  }));
  return map;
}

const editor = new RuntimeEditor(largeMap(), {
  authorize: () => true,
  async prepare(document) {
    const scene = new Group();
    const world = { map: await buildMap(documentMapDefinition(document), scene), scene, cullT: 0 };
    return { activate() {}, dispose() {}, preparePatch: liveObjectEdits(world, document) };
  },
});
/**
 * Gives each spawned block a new id, because a duplicate id is rejected.
 */
let blocks = 0;
/** Includes the dirty check that follows every edit. */
async function placeBlock(): Promise<boolean> {
  await editor.execute({
    action: 'spawn',
    object: {
      id: `block-${blocks++}`,
      type: 'block',
      yaw: 0,
      color: 0,
      position: [0, 1, 0],
      size: [1, 1, 1],
    },
  });
  return editor.dirty;
}

/**
 * Must run first: nothing calls `initialize`, so this swap creates the world that the blocks below
 * are patched into. `swap` rebuilds without trying a patch.
 */
const rebuild = await timeAsync(() => editor.swap(editor.editor));
/**
 * One run without warm-up, since only one block can be the first in a world.
 */
const first = await timeAsync(placeBlock, { runs: 1, warmUp: 0 });
compare(
  'a block placed while the world runs',
  await timeAsync(placeBlock, { runs: 21 }),
  'a new world',
  rebuild,
  0.1,
);
report('the first block in a new world', first.median, 'ms');
