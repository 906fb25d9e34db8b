// The city that ships with the program, drawn as the game draws it.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { applyWorldLighting } from '#client/rendering/naturalLight.ts';
import { createOcean } from '#client/rendering/ocean.ts';
import { type GraphicsPreset, graphicsValues } from '#client/settings/graphicsSettings.ts';
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { MODELS } from '#content/stock/models.ts';
import { clock } from '#core/clock.ts';
import type { V } from '#core/vector.ts';
import { readAssetsWith } from '#scene/modelFiles/assetFiles.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import { type BufferGeometry, Mesh, type Object3D } from '#scene/three.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { cityModelIds } from '#simulation/map/city/cityModels.ts';
import { standInLibrary } from '#simulation/map/city/testing/standIns.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import definition from '../../bundled/maps/city/city.js';

export const CITY = definition as unknown as CityMapDefinition;

readAssetsWith(async (address) => {
  const response = await fetch(`/${address}`);
  if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
  return new Uint8Array(await response.arrayBuffer());
});

let library: Promise<ModelLibrary> | undefined;

/** The models of the city, loaded once for all pictures. */
export const cityLibrary = (): Promise<ModelLibrary> => {
  library ??= loadLibrary();
  return library;
};

async function loadLibrary(): Promise<ModelLibrary> {
  const lib = new ModelLibrary();
  const standIns = standInLibrary();
  await Promise.all(
    cityModelIds(MODELS).map(async (id) => {
      const one = lib.loadAll(MODELS, [id]);
      await one.catch(() => lib.models.set(id, standIns.get(id)));
    }),
  );
  return lib;
}

export interface Shot {
  readonly from: V;
  readonly to: V;
  readonly hour: number;
  readonly preset?: GraphicsPreset;
  /** Degrees. */
  readonly fov?: number;
  /** Metres that can be seen, when it is more than on the ground. */
  readonly sight?: number;
}

/** What the fog hides whole is not drawn, as in the game. */
function hideBeyondFog(chunks: readonly Object3D[], eye: V, fogFar: number): void {
  for (const chunk of chunks) {
    const sphere = chunk instanceof Mesh ? (chunk.geometry as BufferGeometry).boundingSphere : undefined;
    if (!sphere) continue;
    const distance = Math.hypot(sphere.center.x - eye.x, sphere.center.z - eye.z);
    chunk.visible = distance - sphere.radius <= fogFar + 10;
  }
}

export async function drawCity(
  canvas: HTMLCanvasElement,
  { from, to, hour, preset = 'high', fov = 60, sight }: Shot,
): Promise<void> {
  clock.t = 7;
  const stage = createStage(canvas, graphicsValues({ graphicsPreset: preset }));
  const lib = await cityLibrary();
  const start = performance.now();
  const map = await createCityMap(stage.scene, CITY, MODELS, undefined, { library: lib });
  const took = performance.now() - start;
  stage.mapGeometry = { chunks: map.chunks, bounds: map.bounds };
  const ocean = createOcean(stage.scene);
  ocean.setSeabed(map.heightAt);
  const lighting = sight ? { ...LIGHTING_DEFAULTS, fogNear: sight / 3, fogFar: sight } : LIGHTING_DEFAULTS;
  applyWorldLighting(stage, lighting, { cycling: true });
  const daylight = new Daylight(stage, map.lamps);
  daylight.start(hour);

  const { camera } = stage;
  camera.fov = fov;
  if (sight) camera.near = 1;
  camera.updateProjectionMatrix();
  camera.position.copy(from);
  camera.lookAt(to);
  daylight.placeLights(from);
  stage.followSun(from);
  ocean.update(from.x, from.z);
  hideBeyondFog(map.chunks, from, lighting.fogFar);
  // The first frame also prepares what the later ones reuse.
  stage.render();
  stage.render();
  const { calls, triangles } = stage.renderer.info.render;
  console.warn(`${calls} draw calls, ${triangles} triangles, built in ${took.toFixed(0)} ms`);
}
