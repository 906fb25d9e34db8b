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

/** The daytime sky and fog of a stage without a world, in linear colour. */
export const SKY_COLOR = 0xa7cbd6;
/** The underwater fog and background, in linear colour. */
export const UNDERWATER_COLOR = 0x0a3442;
export const NATURAL_LIGHT = LIGHTING_DEFAULTS;

/** Half the width of the sun's shadow box, in metres. */
const SHADOW_HALF_WIDTH = 45;

export function configureNaturalRenderer(renderer: WebGLRenderer): void {
  renderer.outputColorSpace = SRGBColorSpace;
  renderer.toneMapping = ACESFilmicToneMapping;
  renderer.toneMappingExposure = NATURAL_LIGHT.exposure;
}

type Lights = Pick<Stage, 'sun' | 'hemi' | 'sunOffset' | 'lighting'>;

/** The sun and the ambient light, from the stage's lighting. */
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
  camera.left = camera.bottom = -SHADOW_HALF_WIDTH;
  camera.right = camera.top = SHADOW_HALF_WIDTH;
  camera.near = 1;
  camera.far = 240;
  camera.updateProjectionMatrix();
  shadow.bias = -0.00015;
  // About a texel of the smaller shadow map. Less draws dark seams where two boxes of a wall meet.
  shadow.normalBias = 0.07;
}

const background = new Color();

/**
 * Applies a world's lighting. A running day-night cycle (`cycling`) keeps control of the sun and the sky
 * colours.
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
 * Snaps a point to the shadow map's texel grid, so that shadow edges don't shimmer as the player moves. The grid is
 * undefined for a vertical light.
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
  snapToTexels(target.position, sunOffset, (SHADOW_HALF_WIDTH * 2) / shadow.mapSize.x);
  sun.position.copy(target.position).add(sunOffset);
}
