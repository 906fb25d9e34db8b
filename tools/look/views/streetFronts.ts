// Rows of buildings along a street as the city sets them, seen by someone who walks there.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import type { ModelId } from '#content/stock/models.ts';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { Box3, CircleGeometry, Group, Mesh, MeshStandardMaterial, type Object3D } from '#scene/three.ts';
import { lightWindows } from '#scene/windowLight.ts';
import { loadModel } from '../models.ts';
import type { View } from '../view.ts';

/**
 * The pitch of the road tiles, and twice the distance from the middle of the street to the edge of
 * its tile.
 */
const TILE = 16;
const SETBACK = 1;

async function place(id: ModelId, x: number, z: number, yaw: number): Promise<Object3D> {
  const model = await loadModel(id);
  model.traverse((node) => {
    // Only materials smoother than 0.5 are handed to lightWindows; rougher ones stay as they were
    // loaded.
    if (node instanceof Mesh && (node.material as MeshStandardMaterial).roughness < 0.5)
      lightWindows(node.material as MeshStandardMaterial);
  });
  // Measured while the model still stands where it was loaded. Shifting it back by its middle
  // makes the group turn it about its own centre: a model from x 2 to 10 moves by -6. Height is
  // left alone, so the base stays at its own level.
  const middle = new Box3().setFromObject(model).getCenter(new V());
  model.position.set(-middle.x, 0, -middle.z);
  const group = new Group().add(model);
  group.position.set(x, 0, z);
  group.rotation.y = yaw;
  return group;
}

/** Buildings from west to east on one side of a street that runs along x. */
async function row(ids: readonly ModelId[], side: 1 | -1, gap: number): Promise<Object3D[]> {
  // These are loaded only to be measured, since widths must be known before the first building can
  // be set; place loads the ones that are shown.
  const models = await Promise.all(ids.map(loadModel));
  const sizes = models.map((model) => new Box3().setFromObject(model).getSize(new V()));
  // Starting from -gap leaves one gap fewer than there are buildings. Widths 10 and 12 with a gap
  // of 1.4 give 23.4, so the row runs from -11.7 to 11.7 with middles at -6.7 and 5.7.
  const length = sizes.reduce((sum, { x }) => sum + x + gap, -gap);
  let x = -length / 2;
  return Promise.all(
    ids.map((id, i) => {
      const { x: width = 0, z: depth = 0 } = sizes[i] ?? {};
      const at = x + width / 2;
      // map calls this for every id before any model arrives, so x advances in list order however
      // the loads finish. An await ahead of this line would break that.
      x += width + gap;
      // Half the depth is added so that all fronts line up: a building 10 deep has its middle at
      // 14 and its front at 9, as has any other. The south side is turned half round to face the
      // street.
      return place(id, at, side * (TILE / 2 + SETBACK + depth / 2), side > 0 ? Math.PI : 0);
    }),
  );
}

interface Street {
  readonly north: readonly ModelId[];
  readonly south: readonly ModelId[];
  readonly gap?: number;
}

function view(
  name: string,
  { north, south, gap = 1.4 }: Street,
  hour: number,
  label: string,
  from: V,
  to: V,
): View {
  return {
    name: `street-${name}-${label}`,
    size: [1600, 900],
    async draw(canvas) {
      // A fixed time, so that whatever moves by the clock looks the same on every run.
      clock.t = 7;
      const stage = createStage(canvas, graphicsValues({ graphicsPreset: 'high' }));
      const chunks = [...(await row(north, -1, gap)), ...(await row(south, 1, gap))];
      // Nine tiles, with middles from -64 to 64.
      for (let i = -4; i <= 4; i++) chunks.push(await place('roads/road-straight', i * TILE, 0, 0));
      // The lamps stand on alternate sides, beginning in the north. Each gives a post for the
      // scene and, 1.9 nearer the middle of the road, a light for Daylight. Waiting for all of
      // them matters, as the posts join chunks only once loaded.
      const lamps = await Promise.all(
        [-32, -16, 0, 16, 32].map(async (x, i) => {
          const side = i % 2 ? 1 : -1;
          chunks.push(await place('roads/light-curved', x, side * 6.9, side > 0 ? 0 : Math.PI));
          return { x, y: 6.5, z: side * 5 };
        }),
      );
      const ground = new Mesh(
        new CircleGeometry(400, 48).rotateX(-Math.PI / 2),
        new MeshStandardMaterial({ color: 0xb5aa98, roughness: 1 }),
      );
      // Just below zero, so that it does not flicker through road tiles at height 0.
      ground.position.y = -0.02;
      ground.receiveShadow = true;
      chunks.push(ground);
      stage.scene.add(...chunks);
      stage.mapGeometry = { chunks };
      const daylight = new Daylight(stage, lamps);
      daylight.start(hour);
      stage.camera.position.copy(from);
      stage.camera.lookAt(to);
      daylight.placeLights(from);
      stage.followSun(from);
      stage.render();
    },
  };
}

/**
 * One model for each letter, in the order of the string, which row then sets from west to east.
 */
const models = (kit: 'commercial' | 'industrial', letters: string) =>
  Array.from(letters, (letter): ModelId => `${kit}/building-${letter}`);

const streets = {
  shops: { north: models('commercial', 'bahecd'), south: models('commercial', 'dcaeb') },
  offices: { north: models('commercial', 'kjfing'), south: models('commercial', 'nlgkm') },
  works: { north: models('industrial', 'atqbh'), south: models('industrial', 'gmefs'), gap: 4 },
} as const satisfies Record<string, Street>;

/** Eye height of a person on the pavement. */
const eye = 1.7;
/**
 * Every street is seen from each of these, twelve views in all. The night view repeats the stand
 * and aim of west, so only the hour differs.
 */
const places: readonly [label: string, hour: number, from: V, to: V][] = [
  ['west', 12, new V(-8, eye, 4.5), new V(-24, 3.4, -9)],
  ['middle', 12, new V(3, eye, 5), new V(-3, 3.6, -9)],
  ['east', 12, new V(10, eye, 4.5), new V(26, 3.4, -9)],
  ['night', 22, new V(-8, eye, 4.5), new V(-24, 3.4, -9)],
];

export default Object.entries(streets).flatMap(([name, street]) =>
  places.map(([label, hour, from, to]) => view(name, street, hour, label, from, to)),
);
