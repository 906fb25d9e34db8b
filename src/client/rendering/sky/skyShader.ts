// The colour of the clear sky, shared by the dome and by the haze that far things fade into.
import { V } from '#core/vector.ts';
import { Color, type IUniform } from '#scene/three.ts';

/** The uniforms of the clear sky's colour. Colours are linear. */
export interface SkyInputs extends Record<string, IUniform> {
  /**
   * Also tints the zenith and the shade below the horizon, so this one colour shifts the whole
   * clear sky.
   */
  readonly horizon: IUniform<Color>;
  /**
   * Colours the glow, the sun's disc and the clouds at twilight.
   */
  readonly lightColor: IUniform<Color>;
  /** Towards the visible sun. */
  readonly lightDirection: IUniform<V>;
  /** How much of the day sky shows, 0 to 1. */
  readonly daylight: IUniform<number>;
  /** The colouring of sunrise and sunset, 0 to 1. */
  readonly twilight: IUniform<number>;
  /** The strength of the glow around the sun. */
  readonly glow: IUniform<number>;
}

/**
 * Builds new objects on each call, so two users don't overwrite each other's values. The zero
 * direction gives no glow until it is set.
 */
export const createSkyInputs = (): SkyInputs => ({
  horizon: { value: new Color(1, 1, 1) },
  lightColor: { value: new Color(1, 1, 1) },
  lightDirection: { value: new V() },
  daylight: { value: 1 },
  twilight: { value: 0 },
  glow: { value: 0 },
});

/**
 * Blends from the horizon's colour to the zenith's. The exponent of 0.36 makes the change quick
 * near the horizon: at an altitude of 0.1 the zenith already has 44 %. Below the horizon the
 * colour turns into a darker shade, complete at -0.22. The chunk declares its own uniforms, so a
 * shader that includes it must not declare them again.
 */
export const CLEAR_SKY = /* glsl */ `
uniform vec3 horizon;
uniform vec3 lightColor;
uniform vec3 lightDirection;
uniform float daylight;
uniform float twilight;
uniform float glow;

vec3 clearSkyColor(vec3 direction) {
  float altitude = max(0.0, direction.y);
  vec3 tint = clamp(horizon * vec3(1.5, 1.25, 1.2), 0.12, 1.1);
  vec3 blue = vec3(0.028, 0.19, 0.49) * tint;
  vec3 zenith = mix(vec3(0.002, 0.006, 0.018), mix(blue, vec3(0.031, 0.057, 0.20), twilight), daylight);
  vec3 color = mix(horizon, zenith, pow(altitude, 0.36));
  float towardsSun = max(0.0, dot(direction, lightDirection));
  color += lightColor * glow * pow(towardsSun, 10.0) * smoothstep(-0.01, 0.09, direction.y) * exp(-1.65 * altitude);
  vec3 below = horizon * mix(0.12, 0.34, daylight);
  return mix(below, color, smoothstep(-0.22, 0.015, direction.y));
}
`;

/** The least `direction.y` at which the haze samples the sky's colour. */
export const HAZE_ALTITUDE = 0.02;

/**
 * The sphere is centred on its origin, so a vertex position is also its direction, whatever the
 * scale. The depth is forced to the far plane, which is 0 with a reversed buffer and w otherwise;
 * so the dome's radius doesn't hide things that are farther away.
 */
export const SKY_DOME_VERTEX = /* glsl */ `
varying vec3 vDirection;

void main() {
  vDirection = position;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
  #ifdef USE_REVERSED_DEPTH_BUFFER
    gl_Position.z = 0.0;
  #else
    gl_Position.z = gl_Position.w;
  #endif
}
`;

/**
 * The order of the layers matters: clouds are mixed over the stars and the moon and so dim them,
 * while the sun's disc is added last. Only the clear sky uses the altitude clamped to `lowest`.
 * Star centres stay within 0.25 to 0.75 of their cell and sizes below 0.085, so no star is cut at
 * a cell's edge. The cloud weights add up to 1, which keeps the noise in the range that the 0.57
 * to 0.78 threshold expects, and the 0.12 added to the altitude keeps the cloud plane finite at
 * the horizon.
 */
export const SKY_DOME_FRAGMENT = /* glsl */ `
#include <common>
#include <dithering_pars_fragment>
${CLEAR_SKY}
uniform float sunDisc;
uniform vec3 moonDirection;
uniform float moonlight;
/** The least direction.y that is drawn: the haze's, so that no seam shows where the sea ends. */
uniform float lowest;
varying vec3 vDirection;

float cloudHash(vec2 point) {
  vec3 q = fract(vec3(point.xyx) * 0.1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}

vec3 starHash(vec3 cell) {
  vec3 p = fract(cell * vec3(0.1031, 0.1030, 0.0973));
  p += dot(p, p.yxz + 33.33);
  return fract((p.xxy + p.yxx) * p.zyx);
}

float noise(vec2 point) {
  vec2 cell = floor(point);
  vec2 f = fract(point);
  f = f * f * (3.0 - 2.0 * f);
  return mix(
    mix(cloudHash(cell), cloudHash(cell + vec2(1.0, 0.0)), f.x),
    mix(cloudHash(cell + vec2(0.0, 1.0)), cloudHash(cell + vec2(1.0, 1.0)), f.x),
    f.y);
}

float starlight(vec3 direction) {
  vec3 p = direction * 130.0;
  vec3 r = starHash(floor(p));
  float size = mix(0.035, 0.085, r.x * r.y);
  float star = 1.0 - smoothstep(0.0, size, distance(fract(p), 0.25 + 0.5 * r));
  return step(0.8, r.z) * star * mix(0.35, 1.0, r.y);
}

void main() {
  vec3 direction = normalize(vDirection);
  float altitude = max(0.0, direction.y);
  float aboveHorizon = smoothstep(0.0, 0.12, direction.y);
  float night = 1.0 - daylight;
  float seen = max(direction.y, lowest);
  vec3 color = clearSkyColor(vec3(direction.x, seen, direction.z));

  if (night > 0.0) color += vec3(0.75, 0.85, 1.0) * starlight(direction) * night * aboveHorizon * 1.4;

  float towardsMoon = max(0.0, dot(direction, moonDirection));
  float halo = 0.1 * pow(towardsMoon, 60.0) + 0.012 * pow(towardsMoon, 6.0);
  color += vec3(0.55, 0.65, 0.9) * moonlight * halo * aboveHorizon;
  float moon = moonlight * smoothstep(0.99945, 0.99965, towardsMoon) * aboveHorizon;
  color = mix(color, vec3(0.86, 0.9, 1.0) * 1.6, moon);

  vec2 plane = direction.xz / (altitude + 0.12) * vec2(1.9, 3.6);
  float cloud = 0.62 * noise(plane) + 0.26 * noise(plane * 2.03) + 0.12 * noise(plane * 4.1);
  float shape = smoothstep(0.57, 0.78, cloud) * smoothstep(0.06, 0.21, altitude);
  color = mix(color, mix(vec3(0.92, 1.05, 1.15), lightColor * 1.1, twilight), shape * daylight * 0.55);
  color = mix(color, vec3(0.012, 0.016, 0.03), shape * night * 0.7);

  float towardsSun = max(0.0, dot(direction, lightDirection));
  color += lightColor * sunDisc * smoothstep(0.99960, 0.99985, towardsSun) * smoothstep(-0.02, 0.02, direction.y);

  gl_FragColor = vec4(color, 1.0);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <dithering_fragment>
}
`;
