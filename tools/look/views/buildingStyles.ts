// The open houses of the city alone on flat ground, with the cover that stands around them: a quick look while drawing one.
// `npm run look -- place-` shows them in the city.
import type { Vector3Tuple } from '#core/vector.ts';
import {
  Color,
  Group,
  Mesh,
  MeshStandardMaterial,
  PerspectiveCamera,
  PlaneGeometry,
  PointLight,
  Scene,
} from '#scene/three.ts';
import { buildingStyle } from '#simulation/map/city/buildingStyles/buildingStyles.ts';
import { openBuilding } from '#simulation/map/city/openBuilding/openBuilding.ts';
import { Kit } from '#simulation/map/kit.ts';
import { CITY, cityLibrary } from '#testing/browser/cityAssets.ts';
import { createRenderer, daylight } from '../models.ts';
import type { View } from '../view.ts';

/**
 * Turns each open building of the city into a view of its own. The house and its cover are drawn
 * through a Kit at the origin, then ground, lamps and daylight join the same scene. That one scene
 * is rendered once for each entry of SHOTS, into the cells of one canvas, and just the camera
 * moves between them. WIDTH and HEIGHT are the pixels of one cell, so the view's size and the
 * renderer's size must follow the same sum.
 */
const [WIDTH, HEIGHT] = [800, 500];
const COLUMNS = 2;
const SHOTS: readonly (readonly [from: Vector3Tuple, to: Vector3Tuple])[] = [
  [
    [-7, 1.7, 12],
    [0, 1.9, 0],
  ],
  [
    [10, 1.7, -12],
    [0, 1.9, 0],
  ],
  [
    [2.9, 1.65, 2.9],
    [-2, 1.1, -2],
  ],
  [
    [-2.9, 1.65, -2.9],
    [2, 1.1, 2],
  ],
  [
    [-3, 4.65, 3],
    [2, 3.6, -3],
  ],
  [
    [-9, 11, 13],
    [0, 0.5, 2],
  ],
];
/** Metres between the pieces of cover, which stand in a row in front of the house. */
const SPACING = 4;

const views = (CITY.openBuildings ?? []).map(
  (building): View => ({
    name: `style-${building.style}`,
    size: [WIDTH * COLUMNS, HEIGHT * Math.ceil(SHOTS.length / COLUMNS)],
    async draw(canvas) {
      const scene = new Scene();
      scene.background = new Color(0x9fc4e0);
      const house = new Group();
      const kit = new Kit(house, undefined, { heightAt: () => 0 }, await cityLibrary());
      const style = buildingStyle(building);
      // Position and yaw of the building in the city are overridden, because the shots are aimed
      // at a house that stands unturned at the origin.
      openBuilding(kit, { ...building, x: 0, z: 0, yaw: 0 }, style);
      style.cover.forEach(({ draw }, n) => {
        // Centres the row on x = 0: three pieces stand at -4, 0 and 4, two at -2 and 2.
        draw(kit, (n - (style.cover.length - 1) / 2) * SPACING, 0, 8, 0);
      });
      kit.finish();
      for (const node of house.children) Object.assign(node, { castShadow: true, receiveShadow: true });
      const ground = new Mesh(new PlaneGeometry(80, 80), new MeshStandardMaterial({ color: 0xb5aa98 }));
      ground.rotation.x = -Math.PI / 2;
      ground.receiveShadow = true;
      scene.add(house, ground);
      // The lamps are read after the house and its cover have been drawn, as drawing is what can
      // add them to the kit.
      for (const { x, y, z } of kit.lamps) {
        const lamp = new PointLight(0xffe2b0, 12, 12);
        lamp.position.set(x, y - 0.2, z);
        scene.add(lamp);
      }
      daylight(scene, 12);

      const renderer = createRenderer(canvas);
      renderer.setSize(WIDTH * COLUMNS, HEIGHT * Math.ceil(SHOTS.length / COLUMNS), false);
      // The viewport alone does not limit clearing. Without the scissor each render would wipe the
      // cells drawn before it.
      renderer.setScissorTest(true);
      const camera = new PerspectiveCamera(70, WIDTH / HEIGHT, 0.05, 200);
      SHOTS.forEach(([from, to], n) => {
        const column = n % COLUMNS;
        // Rows are counted from the bottom, as the viewport's y is. With six shots in three rows,
        // shot 0 gets row 2 at the top and shot 5 gets row 0.
        const row = Math.ceil(SHOTS.length / COLUMNS) - 1 - Math.floor(n / COLUMNS);
        renderer.setViewport(column * WIDTH, row * HEIGHT, WIDTH, HEIGHT);
        renderer.setScissor(column * WIDTH, row * HEIGHT, WIDTH, HEIGHT);
        camera.position.set(...from);
        camera.lookAt(...to);
        renderer.render(scene, camera);
      });
    },
  }),
);
export default views;
