// Loading static models and shooting at them, beside the general model loader and a general triangle tree.
import { readdirSync } from 'node:fs';
import { resolve } from 'node:path';
import { MeshBVH } from 'three-mesh-bvh';
import { MODELS } from '#content/stock/models.ts';
import { mulberry32 } from '#core/random.ts';
import { compare, report, time, timeAsync } from '#testing/bench/measure.ts';
import { readAssetsFrom } from '../modelFiles/assetFiles.node.ts';
import { readAsset } from '../modelFiles/assetFiles.ts';
import { BufferAttribute, BufferGeometry, DoubleSide, ModelLoader, Ray, Vector3 } from '../three.ts';
import { computeFootprint } from './footprint.ts';
import { ModelLibrary } from './modelLibrary.ts';
import { modelSettings } from './modelSettings.ts';
import { rayModel } from './rayModel.ts';

/**
 * Paths are taken from this module's own folder, so the bench works from any working directory.
 */
const content = resolve(import.meta.dirname, '../../../dist');
readAssetsFrom(content);
/**
 * A model's id is its path below the base folder without the extension: `a/b.glb` becomes `a/b`.
 */
const ids = readdirSync(resolve(content, MODELS.base), { recursive: true, encoding: 'utf8' })
  .filter((name) => name.endsWith('.glb'))
  .map((name) => name.slice(0, -'.glb'.length));

// The general loader wants a page for its images, and goes on without the one it can't read.
Object.assign(globalThis, { self: globalThis });
/**
 * Silent only while the general loader runs, so that its complaints about images don't fill the
 * output; the original is put back before anything is reported.
 */
const { error } = console;
console.error = () => {};
const general = await timeAsync(async () => {
  const loader = new ModelLoader();
  // `new Uint8Array(...)` copies the bytes into a buffer of their own. The `.buffer` of a view
  // into a larger one would hand the parser foreign bytes too.
  await Promise.all(
    ids.map(async (id) =>
      loader.parseAsync(new Uint8Array(await readAsset(modelSettings(MODELS, id).file)).buffer, ''),
    ),
  );
});
console.error = error;
const placed = await timeAsync(() => ModelLibrary.load(MODELS, ids));
compare(`${ids.length} models, ready to be placed`, placed, 'the general loader reading them', general, 1);
/**
 * Loaded once more outside the timing, because the steps below need the models themselves.
 */
const library = await ModelLibrary.load(MODELS, ids);
const drawn = await timeAsync(async () => {
  // Their geometry is copied out of the files when it is first asked for.
  for (const { parts } of (await ModelLibrary.load(MODELS, ids)).models.values())
    if (!parts[0]) throw new Error();
});
compare('the same, ready to be drawn', drawn, 'the general loader reading them', general, 1);
/**
 * Models without `ray` drop out here, so the steps below can count on it.
 */
const solid = [...library.models.values()].flatMap(({ id, ray, parts }) => (ray ? [{ id, ray, parts }] : []));
/**
 * One run covers all solid models, so the median is divided by their number to give the time for
 * one.
 */
const footprints = time(() => {
  for (const { id, parts } of solid) computeFootprint(parts, modelSettings(MODELS, id));
});
report('working out where a model is solid', footprints.median / solid.length, 'ms');

const targets = solid.map(({ ray, parts }) => {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(Float32Array.from(ray.tris), 3));
  // The seed depends on the model alone, so each run of the bench fires the same shots.
  const random = mulberry32(parts.length);
  // A random point in the box stretched by `share` about its middle. For a side from 0 to 2, a
  // share of 4 gives -3 to 5, and a share of 1 stays within 0 to 2.
  const around = (share: number) => {
    const { minX, maxX, minY, maxY, minZ, maxZ } = ray.box;
    const place = (low: number, high: number) => (low + high) / 2 + (random() - 0.5) * (high - low) * share;
    return new Vector3(place(minX, maxX), place(minY, maxY), place(minZ, maxZ));
  };
  const shots = Array.from({ length: 200 }, () => {
    // Rays start in or around the model and aim at a point in its box, so many hit but some pass
    // through gaps.
    const origin = around(4);
    return new Ray(origin, around(1).sub(origin).normalize());
  });
  return { ray, tree: new MeshBVH(geometry), shots };
});
/**
 * Both counters add up over all runs of their callback, so the check at the end needs `time` to
 * run both equally often.
 */
let hits = 0;
const grids = time(() => {
  for (const { ray, shots } of targets) {
    for (const { origin, direction } of shots) {
      if (rayModel(ray, origin.x, origin.y, origin.z, direction.x, direction.y, direction.z, 200) < Infinity)
        hits++;
    }
  }
});
let treeHits = 0;
/**
 * `DoubleSide` counts triangles seen from behind as well.
 */
const trees = time(() => {
  for (const { tree, shots } of targets)
    for (const shot of shots) if (tree.raycastFirst(shot, DoubleSide)) treeHits++;
});
compare(`${targets.length * 200} rays at models`, grids, 'a general triangle tree', trees, 1);
if (hits !== treeHits) throw new Error(`${hits} hits, and ${treeHits} by the tree`);
