// The daylight that every scene starts from, in the game and in the Studio, and the world's own light over it.
import { LIGHTING_DEFAULTS, type LightingSettings } from '#content/stock/lighting.ts';
import { V } from '#core/vector.ts';
import { LIGHT_UNITS, lightColor } from '#scene/light.ts';
import {
  ACESFilmicToneMapping,
  Color,
  type DirectionalLight,
  SRGBColorSpace,
  type WebGLRenderer,
} from '#scene/three.ts';
import type { Stage } from '../stage.ts';

/** The daytime sky and fog of a stage without a world, an amount of light. */
export const SKY = 0xa7cbd6;
/** Everything far away while the camera is under water, an amount of light. */
export const DEEP = 0x0a3442;
export const NATURAL_LIGHT = LIGHTING_DEFAULTS;

/** Half the width of the sun's shadow box, in metres. */
const SHADOW_REACH = 45;

export function configureNaturalRenderer(renderer: WebGLRenderer): void {
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = NATURAL_LIGHT.exposure;
}

type Lights = Pick<Stage, 'sun' | 'hemi' | 'sunOffset' | 'lighting'>;

/** The sun and the sky's fill as the stage's lighting has them. */
export function resetNaturalLight({ sun, hemi, sunOffset, lighting = NATURAL_LIGHT }: Lights): void {
  lightColor(lighting.sunColor, sun.color);
  sun.intensity = lighting.sun * LIGHT_UNITS;
  lightColor(lighting.skyColor, hemi.color);
  lightColor(lighting.groundColor, hemi.groundColor);
  hemi.intensity = lighting.sky * LIGHT_UNITS;
  sunOffset.set(...lighting.sunDirection);
}

export function configureSunShadow({ shadow }: DirectionalLight): void {
  const { camera } = shadow;
  camera.left = camera.bottom = -SHADOW_REACH;
  camera.right = camera.top = SHADOW_REACH;
  camera.near = 1;
  camera.far = 240;
  camera.updateProjectionMatrix();
  shadow.bias = -0.00015;
  shadow.normalBias = 0.025;
}

const background = new Color();

/**
 * Applies a world's lighting. While the hours of the day pass (`cycling`), the sun and the colours of the sky are
 * theirs.
 */
export function applyWorldLighting(stage: Stage, lighting: LightingSettings, { cycling = false } = {}): void {
  stage.lighting = lighting;
  stage.renderer.toneMappingExposure = lighting.exposure;
  stage.air.near = lighting.fogNear;
  stage.air.far = lighting.fogFar;
  if (!cycling) {
    resetNaturalLight(stage);
    stage.setSky(lightColor(lighting.background, background));
    lightColor(lighting.fog, stage.air.color);
  }
  // Shows the fog at once, or keeps it until the stage surfaces.
  stage.setUnderwater(stage.underwater);
}

const UP = Object.freeze(new V(0, 1, 0));
const forward = new V();
const right = new V();
const up = new V();

/**
 * Moves a point by less than a texel, so that it lies on whole texels of a shadow map that faces the light: the
 * edges of shadows stand still while the player walks. A light from straight above has no such texels.
 */
export function snapToTexels(point: V, towardsLight: V, texel: number): void {
  forward.copy(towardsLight).normalize();
  right.crossVectors(UP, forward);
  if (right.lengthSq() < 1e-12) return;
  right.normalize();
  up.crossVectors(forward, right);
  for (const axis of [right, up]) {
    const along = point.dot(axis);
    point.addScaledVector(axis, Math.round(along / texel) * texel - along);
  }
}

/** Keeps the sun's shadow box over a point, whatever its height. */
export function followNaturalSun({ sun, sunOffset }: Pick<Stage, 'sun' | 'sunOffset'>, point: V): void {
  const { target, shadow } = sun;
  target.position.copy(point);
  snapToTexels(target.position, sunOffset, (SHADOW_REACH * 2) / shadow.mapSize.x);
  sun.position.copy(target.position).add(sunOffset);
}
