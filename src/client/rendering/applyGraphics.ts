import { chunkCastsShadow } from '#scene/mapChunks.ts';
import { ACESFilmicToneMapping, type Material, type Mesh, type Object3D } from '#scene/three.ts';
import {
  type GraphicsSettings,
  pixelRatio,
  shadowSetup,
  TONE_MAPPINGS,
} from '../settings/graphicsSettings.ts';
import type { Stage } from './stage.ts';

/**
 * Applies graphics settings to an existing stage. Post-processing, shadow cascades and sky occlusion read the stage's
 * settings every frame; antialiasing needs a new stage.
 */
export function applyGraphics(
  stage: Stage,
  graphics: GraphicsSettings,
  chunks: Iterable<Object3D> = [],
): void {
  const { renderer, sun, scene } = stage;
  const { shadowMap } = renderer;
  const { shadow } = sun;
  const { enabled, type = shadowMap.type, mapSize } = shadowSetup(graphics.shadowQuality);
  const resized = enabled && shadow.mapSize.x !== mapSize;
  const changed = shadowMap.enabled !== enabled || shadowMap.type !== type || resized;

  renderer.setPixelRatio(pixelRatio(graphics));
  renderer.toneMapping = TONE_MAPPINGS[graphics.toneMapping] ?? ACESFilmicToneMapping;
  shadowMap.enabled = enabled;
  shadowMap.type = type;
  if (resized) {
    shadow.mapSize.setScalar(mapSize);
    shadow.map?.dispose();
    shadow.map = null;
  }
  if (changed) recompile(scene);
  for (const chunk of chunks) chunk.castShadow = chunkCastsShadow(chunk, graphics.chunkShadows);
  stage.graphics = graphics;
}

function recompile(scene: Object3D): void {
  const materials = new Set<Material>();
  scene.traverse((object) => {
    const { material } = object as Partial<Mesh>;
    if (Array.isArray(material)) for (const each of material) materials.add(each);
    else if (material) materials.add(material);
  });
  for (const material of materials) material.needsUpdate = true;
}
