// The final composite from HDR to the screen: bloom, haze, tone mapping, colour grading and ambient occlusion.
import { CLEAR_SKY, HAZE_ALTITUDE } from '../sky/skyShader.ts';
import { VIEW_DEPTH } from './ambientOcclusion.ts';
import { VALID_COLOR } from './bloom.ts';

export const FINAL_FRAGMENT = /* glsl */ `
#include <common>
#include <tonemapping_pars_fragment>
${CLEAR_SKY}
${VIEW_DEPTH}
${VALID_COLOR}
uniform sampler2D worldColor;
uniform highp sampler2D worldDepth;
uniform sampler2D bloomColor;
uniform float bloomStrength;
uniform sampler2D occlusion;
uniform float occlusionReach;
uniform float contactStrength;
/** Metres at which ambient occlusion starts to fade, and is gone. */
uniform vec2 contactFade;
uniform vec2 planes;
uniform vec4 slopes;
uniform mat4 cameraWorld;
/** Metres. */
uniform vec2 fogRange;
uniform float hazeAmount;
/** The mist near the sea: its amount, its height and the distance over which it builds up, in metres. */
uniform vec3 mist;
/** Saturation, contrast, vignette. */
uniform vec3 grade;
varying vec2 vUv;

/** Depth-aware upsampling of the occlusion, from the four nearest texels. */
float openness(float depth) {
  vec2 size = vec2(textureSize(occlusion, 0));
  vec2 at = vUv * size - 0.5;
  ivec2 first = ivec2(floor(at));
  vec2 share = at - floor(at);
  float sum = 0.0;
  float weights = 0.0;
  for (int i = 0; i < 4; i++) {
    ivec2 other = ivec2(i & 1, i >> 1);
    vec4 texel = texelFetch(occlusion, clamp(first + other, ivec2(0), ivec2(size) - 1), 0);
    vec2 nearness = mix(1.0 - share, share, vec2(other));
    float apart = abs(unpackDepth(texel.gb) * occlusionReach - depth);
    float weight = (nearness.x * nearness.y + 0.01) * clamp(1.0 - apart / (0.05 + depth * 0.05), 0.001, 1.0);
    sum += texel.r * weight;
    weights += weight;
  }
  return sum / weights;
}

/** "clear" is the share of the view that no smoke or fire covers. */
vec3 withHaze(vec3 color, vec3 place, float clear) {
  float distance = length(place);
  vec3 direction = normalize(mat3(cameraWorld) * place);
  float height = cameraWorld[3].y + direction.y * distance;
  vec3 sky = clearSkyColor(vec3(direction.x, max(direction.y, ${HAZE_ALTITUDE}), direction.z));
  float far = smoothstep(fogRange.x, fogRange.y, distance);
  float low = mist.x * exp(-max(height, 0.0) / mist.y) * (1.0 - exp(-distance / mist.z));
  return mix(color, sky, hazeAmount * clear * clamp(far * far + low, 0.0, 1.0));
}

void main() {
  vec4 world = texture2D(worldColor, vUv);
  vec3 color = validColor(world.rgb);
  if (bloomStrength > 0.0) color += texture2D(bloomColor, vUv).rgb * bloomStrength;

  float depth = textureLod(worldDepth, vUv, 0.0).r;
  #ifdef USE_REVERSED_DEPTH_BUFFER
    bool solid = depth > 0.0;
  #else
    bool solid = depth < 1.0;
  #endif
  float away = viewDepth(depth, planes);
  vec3 place = vec3((vUv * slopes.xy + slopes.zw) * away, -away);
  if (solid && hazeAmount > 0.0) color = withHaze(color, place, clamp(world.a, 0.0, 1.0));

  #ifdef TONE_MAPPING
    color = TONE_MAPPING(color);
  #endif
  color = max(mix(vec3(luminance(color)), color, grade.x), 0.0);
  #ifdef ENCODE_SRGB
    color = sRGBTransferOETF(vec4(color, 1.0)).rgb;
  #endif
  color = (color - 0.5) * grade.y + 0.5;
  color *= 1.0 - grade.z * smoothstep(0.35, 0.95, 1.25 * distance(vUv, vec2(0.5)));
  if (solid && contactStrength > 0.0) {
    float strength = contactStrength * (1.0 - smoothstep(contactFade.x, contactFade.y, away));
    if (strength > 0.0) color *= mix(1.0, openness(away), strength);
  }
  // Dithering keeps the slow gradients of the sky from banding.
  float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
  gl_FragColor = vec4(color + (noise - 0.5) / 255.0, 1.0);
}
`;
