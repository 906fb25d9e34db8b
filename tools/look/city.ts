// The city that ships with the program, drawn as the game draws it.
import { createStage } from '#client/rendering/createStage.ts';
import { Daylight } from '#client/rendering/daylight.ts';
import { applyWorldLighting } from '#client/rendering/naturalLight.ts';
import { createOcean } from '#client/rendering/ocean.ts';
import { type GraphicsPreset, graphicsValues } from '#client/settings/graphicsSettings.ts';
import { LIGHTING_DEFAULTS } from '#content/stock/lighting.ts';
import { MODELS } from '#content/stock/models.ts';
import { clock } from '#core/clock.ts';
import { V } from '#core/vector.ts';
import { readAssetsWith } from '#scene/modelFiles/assetFiles.ts';
import { ModelLibrary } from '#scene/staticModels/modelLibrary.ts';
import { type BufferGeometry, Mesh, type Object3D } from '#scene/three.ts';
import { createCityMap } from '#simulation/map/city/cityMap.ts';
import { cityModelIds } from '#simulation/map/city/cityModels.ts';
import type { CityMapDefinition } from '#simulation/map/mapDefinition.ts';
import type { MapRecord } from '#simulation/map/mapRecord.ts';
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
  library ??= ModelLibrary.load(MODELS, cityModelIds(MODELS));
  return library;
};

export interface Shot {
  /** Its height counts from whatever stands there: the ground, a jetty, a roof. */
  readonly from: V;
  readonly to: V;
  readonly hour: number;
  readonly preset?: GraphicsPreset;
  /** Degrees. */
  readonly fov?: number;
  /** Metres that can be seen, when it is more than on the ground. */
  readonly sight?: number;
  /** Puts more into the scene before the picture is taken; `eye` is where it is taken from. */
  furnish?(scene: Object3D, map: MapRecord, eye: V): Promise<void>;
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

/** Puts an eye `from.y` metres above the highest thing under it. */
function standOn({ heightAt, solidsAt, platformsAt }: MapRecord, { x, y, z }: V): V {
  const roofs = solidsAt(x, z).flatMap(({ rect, maxY }) => (rect.contains(x, z) ? maxY : []));
  const decks = platformsAt(x, z).flatMap(({ rect, top }) => (rect.contains(x, z) ? top : []));
  return new V(x, y + Math.max(0, heightAt(x, z), ...roofs, ...decks), z);
}

export async function drawCity(
  canvas: HTMLCanvasElement,
  { from, to, hour, preset = 'high', fov = 60, sight, furnish }: Shot,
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
  const eye = standOn(map, from);
  camera.position.copy(eye);
  camera.lookAt(to);
  daylight.placeLights(eye);
  stage.followSun(eye);
  ocean.update(eye.x, eye.z);
  hideBeyondFog(map.chunks, eye, lighting.fogFar);
  await furnish?.(stage.scene, map, eye);
  // The first frame also prepares what the later ones reuse.
  stage.render();
  stage.render();
  const { calls, triangles } = stage.renderer.info.render;
  console.warn(`${calls} draw calls, ${triangles} triangles, built in ${took.toFixed(0)} ms`);
}
