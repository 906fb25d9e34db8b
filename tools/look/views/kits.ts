// Contact sheets of each model kit, with a post of character height for scale.
import { creatorAsset } from '#content/documents/creatorProps.ts';
import { type AssetFile, STOCK_LIST, setAssetFiles } from '#content/packages/assetTable.ts';
import type { ModelId } from '#content/stock/models.ts';
import { CreatorModels, fittedModel } from '#scene/creatorModels.ts';
import {
  BackSide,
  Box3,
  BoxGeometry,
  CircleGeometry,
  Color,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  PerspectiveCamera,
  Scene,
  Vector3,
} from '#scene/three.ts';
import { createRenderer, daylight, loadModel } from '../models.ts';
import type { View } from '../view.ts';

/**
 * Groups the built model files by kit, then makes sheets on which each model stands beside a post,
 * with its measurements and triangle count written above. Each kit sheet has a twin, seen from eye
 * height, that reveals missing faces. Stock assets take the same path through `sheet` with another
 * loader and larger pages. The lists are made while the module loads, but a model is loaded only
 * when its sheet is drawn.
 */
const CHARACTER_HEIGHT = 1.95;
const EYE_HEIGHT = 1.7;
const CELL: readonly [number, number] = [380, 340];

// Only the file names are used; the models are fetched over HTTP.
const files = Object.keys(import.meta.glob('/dist/assets/models/*/*.glb', { query: '?url' })).toSorted();
/**
 * Splitting "/dist/assets/models/town/door.glb" gives an empty first part, so the kit is part 4
 * and the file name part 5. The files are sorted already, which keeps the names in order within
 * each kit.
 */
const kits = new Map<string, string[]>();
for (const file of files) {
  const [kit = '', name = ''] = file.split('/').slice(4);
  kits.set(kit, [...(kits.get(kit) ?? []), name.replace('.glb', '')]);
}

/** From eye height, with back faces in magenta: any magenta is a hole in the model. */
function showHoles(
  scene: Scene,
  model: Object3D,
  camera: PerspectiveCamera,
  middle: Vector3,
  radius: number,
): void {
  // The clone shares its geometry with the model but gets its own material, so the model keeps its
  // normal look and the magenta copy lies exactly over it.
  const inside = model.clone();
  // Draws only faces seen from behind. The offset pushes them back in depth, so a front face at
  // the same place wins and thin parts don't flicker magenta.
  const material = new MeshBasicMaterial({
    color: 0xff00ff,
    side: BackSide,
    polygonOffset: true,
    polygonOffsetFactor: 1,
    polygonOffsetUnits: 64,
  });
  inside.traverse((node) => {
    if (node instanceof Mesh) node.material = material;
  });
  scene.add(inside);
  camera.fov = 62;
  camera.updateProjectionMatrix();
  // Replaces the earlier viewpoint: with a radius of 2 the camera stands 1.8 to the side and 3 in
  // front of the middle.
  camera.position.set(middle.x + radius * 0.9, EYE_HEIGHT, middle.z + radius * 1.5);
  camera.lookAt(middle);
}

function sheet(
  title: string,
  models: readonly string[],
  load: (name: string) => Promise<Object3D>,
  fromEyeHeight = false,
): View {
  // Needs at least one model, since zero columns would leave the page without a valid size; both
  // callers cut slices that are never empty. Twelve models give five columns and three rows, 32
  // give eight and four.
  const columns = Math.min(models.length > 15 ? 8 : 5, models.length);
  const rows = Math.ceil(models.length / columns);
  return {
    name: title,
    size: [columns * CELL[0], rows * CELL[1]],
    async draw(canvas) {
      const context = canvas.getContext('2d');
      if (!context) throw new Error('The page gives no drawing surface');
      const renderer = createRenderer();
      renderer.setSize(CELL[0], CELL[1]);
      for (const [i, name] of models.entries()) {
        const model = await load(name);
        const scene = new Scene();
        scene.background = new Color(0xb9d0d6);
        scene.add(model);
        // Measured before the post joins the scene, so the printed size is that of the model
        // alone.
        const box = new Box3().setFromObject(model);
        const size = box.getSize(new Vector3());
        const post = new Mesh(
          new BoxGeometry(0.45, CHARACTER_HEIGHT, 0.25),
          new MeshStandardMaterial({ color: 0xd05a3a, roughness: 0.9 }),
        );
        // Half its height up, so the post stands on zero, just beyond the right edge of the model.
        post.position.set(box.max.x + 0.5, CHARACTER_HEIGHT / 2, box.max.z);
        post.castShadow = true;
        scene.add(post);
        // Takes in the model and the post but not yet the ground, whose wide disc would otherwise
        // push the camera far away.
        const all = new Box3().setFromObject(scene);
        const middle = all.getCenter(new Vector3());
        const radius = all.getSize(new Vector3()).length() / 2;
        const ground = new Mesh(
          new CircleGeometry(radius * 12, 48).rotateX(-Math.PI / 2),
          new MeshStandardMaterial({ color: 0x9aa583, roughness: 1 }),
        );
        // Slightly below zero, so that it doesn't flicker against model faces lying at zero.
        ground.position.y = -0.01;
        ground.receiveShadow = true;
        scene.add(ground);
        daylight(scene, radius);
        const camera = new PerspectiveCamera(28, CELL[0] / CELL[1], 0.1, radius * 40);
        // Floors and the like get a higher viewpoint: a model 10 wide counts as flat when it is
        // under 0.5 high.
        const flat = size.y < size.x / 20;
        camera.position
          .set(0.62, flat ? 1.1 : 0.33, 1)
          .normalize()
          .multiplyScalar(radius * 3.9)
          .add(middle);
        camera.lookAt(middle);
        if (fromEyeHeight) showHoles(scene, model, camera, middle, radius);
        renderer.info.autoReset = false;
        renderer.info.reset();
        renderer.render(scene, camera);
        const [x, y] = [(i % columns) * CELL[0], Math.floor(i / columns) * CELL[1]];
        context.drawImage(renderer.domElement, x, y);
        context.fillStyle = '#20303a';
        context.font = '600 14px sans-serif';
        context.fillText(name, x + 10, y + 20);
        context.font = '12px sans-serif';
        const metres = [size.x, size.y, size.z].map((part) => part.toFixed(2)).join(' × ');
        context.fillText(`${metres} m   ${triangles(model)} triangles`, x + 10, y + 36);
      }
      renderer.dispose();
    },
  };
}

/**
 * Three index entries make a triangle, so a box with 36 entries counts 12. A mesh without an index
 * adds nothing.
 */
function triangles(model: { traverse(visit: (node: object) => void): void }): number {
  let count = 0;
  model.traverse((node) => {
    if (node instanceof Mesh) count += (node.geometry.index?.count ?? 0) / 3;
  });
  return count;
}

/** At most 15 models per sheet. */
const kitSheets = [...kits].flatMap(([kit, models]) => {
  // A kit of 31 models fills three sheets with 15, 15 and 1, numbered from 1. A kit that fits on
  // one sheet keeps its plain name.
  const count = Math.ceil(models.length / 15);
  return Array.from({ length: count }, (_, i) => {
    const name = count > 1 ? `${kit}-${i + 1}` : kit;
    const part = models.slice(i * 15, (i + 1) * 15);
    const load = (file: string) => loadModel(`${kit}/${file}` as ModelId);
    return [sheet(`kit-${name}`, part, load), sheet(`holes-${name}`, part, load, true)];
  }).flat();
});

/**
 * Awaited at the top level, so whatever imports the views waits for this list.
 */
const stock: Record<string, AssetFile> = await (await fetch(`/${STOCK_LIST}`)).json();
const STOCK_PER_SHEET = 32;

/** A stock asset as a map shows it. */
function loadStockAsset(id: string): Promise<Object3D> {
  // Fills the asset table before the asset is looked up. The entries are copied, so repeated calls
  // start from the unchanged list and add the leading slash just once.
  setAssetFiles(
    new Map(Object.entries(stock).map(([key, asset]) => [key, { ...asset, url: `/${asset.url}` }])),
    new Map(),
  );
  const asset = creatorAsset(id);
  return fittedModel(asset, asset.creator.size, new CreatorModels());
}

const stockIds = Object.keys(stock);
const stockSheets = Array.from({ length: Math.ceil(stockIds.length / STOCK_PER_SHEET) }, (_, i) =>
  sheet(`stock-${i + 1}`, stockIds.slice(i * STOCK_PER_SHEET, (i + 1) * STOCK_PER_SHEET), loadStockAsset),
);

export default [...kitSheets, ...stockSheets];
