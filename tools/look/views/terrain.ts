// The bare ground of the city, near and far, and a strip of every surface.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { createOcean } from '#client/rendering/ocean.ts';
import { graphicsValues } from '#client/settings/graphicsSettings.ts';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { blendedTerrainMaterial } from '#scene/ground/groundMaterial.ts';
import { updateSurfaceGeometry } from '#scene/ground/surfaceGeometry.ts';
import { SURFACE } from '#scene/ground/surfaces.ts';
import { Mesh, type Object3D, PlaneGeometry } from '#scene/three.ts';
import { buildLayout } from '#simulation/map/city/cityLayout.ts';
import { regionSettings } from '#simulation/map/city/cityMap.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import { buildTerrain, type Terrain } from '#simulation/map/terrain.ts';
import city from '../../../bundled/maps/city/city.js';
import type { View } from '../view.ts';

const definition = city as unknown as CityMapDefinition;

function cityGround(scene: Object3D): Terrain {
  const { grid } = buildLayout(definition);
  // The terrain is built from the grid of the layout and the map's own seed. The mesh goes
  // straight into the scene, and the terrain is returned for its heights.
  const terrain = buildTerrain(grid, regionSettings(definition), definition.seed);
  terrain.buildMesh(scene, definition.terrainCell);
  return terrain;
}

/** One strip a surface, each melting into the next. */
function surfaceStrips(scene: Object3D): Pick<Terrain, 'heightAt'> {
  const width = 6;
  const strips = Object.values(SURFACE);
  // Two segments to a strip put a row of vertices on each middle and each border, the places where
  // the weights below have to be exact.
  const geometry = new PlaneGeometry(width * strips.length, 160, strips.length * 2, 80).rotateX(-Math.PI / 2);
  updateSurfaceGeometry(geometry, 4, (x, _y, _z, weights) => {
    // Turns x into a place among the strips, whole numbers being their middles: with four strips,
    // x = -9 gives 0. This needs the values of SURFACE to count up from 0 without holes.
    const strip = x / width + strips.length / 2 - 0.5;
    // A surface has full weight up to a quarter strip from its middle, half at the border and none
    // from three quarters on. Neighbours thus add up to 1 where they blend.
    for (const surface of strips)
      weights[surface] = Math.min(1, Math.max(0, 1.5 - 2 * Math.abs(strip - surface)));
  });
  const mesh = new Mesh(geometry, blendedTerrainMaterial());
  mesh.position.y = 1;
  mesh.receiveShadow = true;
  scene.add(mesh);
  // A flat seabed for the ocean alone. It is well below the mesh, which lies at 1, so this is not
  // the height of the strips.
  return { heightAt: () => -3 };
}

function view(name: string, build: typeof surfaceStrips, from: V, to: V, hour = 10): View {
  return {
    name: `terrain-${name}`,
    size: [1280, 720],
    async draw(canvas) {
      clock.t = 7;
      const stage = createStage(canvas, graphicsValues({ graphicsPreset: 'high' }));
      const ground = build(stage.scene);
      const ocean = createOcean(stage.scene);
      // The function is passed without its terrain, so heightAt has to work when it is not called
      // as a method.
      ocean.setSeabed(ground.heightAt);
      const daylight = new Daylight(stage, []);
      daylight.start(hour);
      stage.camera.position.copy(from);
      stage.camera.lookAt(to);
      // Lights, sun and ocean are all set around the eye, not the target, and before the one
      // render.
      daylight.placeLights(from);
      stage.followSun(from);
      ocean.update(from.x, from.z);
      stage.render();
    },
  };
}

export default [
  view('air', cityGround, new V(60, 70, 215), new V(150, 0, 120)),
  view('beach', cityGround, new V(150, 4, 190), new V(215, 1, 150)),
  view('shore', cityGround, new V(30, 7, 205), new V(10, 0, 150), 17),
  view('meadow', cityGround, new V(-120, 4.4, -90), new V(-160, 3, -120)),
  view('surfaces', surfaceStrips, new V(0, 3.2, 78), new V(0, 1, 62)),
  view('surfaces-far', surfaceStrips, new V(0, 30, 90), new V(0, 1, 10)),
];
