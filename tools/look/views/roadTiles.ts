// Road tiles laid as the city lays them, to see that they join.
import type { ModelId } from '#content/stock/models.ts';
import { CircleGeometry, Color, Mesh, MeshStandardMaterial, PerspectiveCamera, Scene } from '#scene/three.ts';
import { createRenderer, daylight, loadModel } from '../models.ts';
import type { View } from '../view.ts';

/**
 * World units from the middle of one tile to the middle of the next.
 */
const T = 16;
const Q = Math.PI / 2;
/**
 * Used at two scales: in TILES x and z count squares of the grid, while the lists handed to view
 * hold world units.
 */
type Placed = readonly [id: ModelId, x: number, z: number, yaw: number];

/** North up; a small town with every kind of tile in several turns. */
const TILES: readonly Placed[] = [
  ['roads/road-bend', 0, 0, Q],
  ['roads/road-straight', 1, 0, 0],
  ['roads/road-intersection', 2, 0, 0],
  ['roads/road-straight', 3, 0, 0],
  ['roads/road-bend', 4, 0, 0],
  ['roads/road-straight', 0, 1, Q],
  ['roads/road-straight', 2, 1, Q],
  ['roads/road-straight', 4, 1, Q],
  ['roads/road-intersection-path', 0, 2, Q],
  ['roads/road-straight', 1, 2, 0],
  ['roads/road-crossroad-path', 2, 2, 0],
  ['roads/road-straight', 3, 2, 0],
  ['roads/road-intersection', 4, 2, 3 * Q],
  ['roads/road-end', 0, 3, Q],
  ['roads/road-straight', 2, 3, Q],
  ['roads/road-straight', 4, 3, Q],
  ['roads/road-square', 1, 4, 0],
  ['roads/road-bend', 2, 4, Q * 2],
  ['roads/road-crossroad', 3, 4, 0],
  ['roads/road-bend', 4, 4, 3 * Q],
];

async function scene(placed: readonly Placed[]): Promise<Scene> {
  const scene = new Scene();
  scene.background = new Color(0xb9d0d6);
  for (const [id, x, z, yaw] of placed) {
    // Position and turn are written straight onto the loaded model, so each call must give an
    // object of its own. The straight road occurs many times, and a shared one would end up only
    // at its last place.
    const model = await loadModel(id);
    // Lifted a little off the ground disc at height 0; two surfaces at one height would flicker.
    model.position.set(x, 0.02, z);
    model.rotation.y = yaw;
    scene.add(model);
  }
  // A circle is made upright in x and y, so a quarter turn about x lays it flat, facing up.
  const ground = new Mesh(
    new CircleGeometry(600, 48).rotateX(-Math.PI / 2),
    new MeshStandardMaterial({ color: 0x9aa583, roughness: 1 }),
  );
  ground.receiveShadow = true;
  scene.add(ground);
  return scene;
}

/**
 * Moves the middle square to the origin and scales up: column 2, row 2 lands at 0, 0, and column
 * 4, row 4 at 32, 32. Rows grow towards the south, as z does.
 */
const tiles = TILES.map(([id, x, z, yaw]): Placed => [id, (x - 2) * T, (z - 2) * T, yaw]);

function view(
  name: string,
  placed: readonly Placed[],
  from: readonly [number, number, number],
  to: readonly [number, number, number],
): View {
  return {
    name,
    size: [1600, 1000],
    async draw(canvas) {
      const renderer = createRenderer(canvas);
      const drawn = await scene(placed);
      daylight(drawn, 60);
      // The ratio 1.6 is 1600 by 1000 from size above; change them together or the picture is
      // stretched.
      const camera = new PerspectiveCamera(45, 1.6, 0.1, 1500);
      camera.position.set(...from);
      camera.lookAt(...to);
      renderer.render(drawn, camera);
    },
  };
}

export default [
  view('tiles-map', tiles, [0, 95, 42], [0, 0, 2]),
  view('tiles-crossing', tiles, [-9, 1.7, 24], [3, 0, 0]),
];
