/**
 * Rewrites a lit fragment shader so that ambient light dims wherever a height map shows a roof
 * overhead. The uniforms and functions go in after the common chunk, at global scope, and the
 * attenuation goes in just before the chunk that ends lighting, when the ambient sums are complete
 * but not yet applied to the material. A shader without that last chunk comes back unchanged.
 */
const LIGHT_END = '#include <lights_fragment_end>';
const COMMON = '#include <common>';

/**
 * With a least height of 2, a roof 1 m above the tested point gives no cover, 1.5 m half and 2 m
 * full; a place outside the map has none. Lookups on each axis lie one texel apart: with 1 m
 * texels from 0, x = 3.7 reads 3.2 and 4.2 with a share of 0.2.
 */
const PARAMETERS = /* glsl */ `
uniform highp sampler2D skyCoverMap;
/** The map's corner, and one over its width and depth. */
uniform vec4 skyCoverArea;
/** Metres. */
uniform vec2 skyCoverTexel;
/** The share of the sky's light that stays indoors, and the least height of a roof above what it covers. */
uniform vec2 skyCoverLight;
/** Under a roof, the sky's light arrives by way of floors and walls, which makes it warmer. */
const vec3 INDOOR_TINT = vec3(1.12, 1.0, 0.82);

float coveredAt(vec2 place, float height) {
  vec2 at = (place - skyCoverArea.xy) * skyCoverArea.zw;
  if (at != clamp(at, 0.0, 1.0)) return 0.0;
  // A soft threshold, so that no hard edge crosses a wall just below its roof.
  float clear = textureLod(skyCoverMap, at, 0.0).r - height;
  return smoothstep(0.5 * skyCoverLight.y, skyCoverLight.y, clear);
}

/** The sky light at a surface point. Sampled off the surface along its normal, because a wall's two sides differ. */
vec3 skyLightAt(vec3 place, vec3 normal) {
  vec3 test = place + normal * 0.8;
  // The top of a wall is nearer to the roof than the ceiling beside it, whose thickness lies between.
  test.y -= 0.25 * ( 1.0 - abs( normal.y ) );
  // Interpolates between the four nearest texels. Heights can't be blended, so the hardware's filter is no help.
  vec2 low = test.xz - 0.5 * skyCoverTexel;
  vec2 high = test.xz + 0.5 * skyCoverTexel;
  vec2 share = fract((high - skyCoverArea.xy) / skyCoverTexel);
  float cover = mix(
    mix(coveredAt(low, test.y), coveredAt(vec2(high.x, low.y), test.y), share.x),
    mix(coveredAt(vec2(low.x, high.y), test.y), coveredAt(high, test.y), share.x),
    share.y);
  return mix(vec3(1.0), skyCoverLight.x * INDOOR_TINT, cover);
}
`;

/**
 * Subtracting the view matrix's translation and multiplying from the left undoes the camera's
 * transform without an inverse, as long as the matrix holds no scale. A share of 1 skips the
 * lookups, and the tint with them.
 */
const COVER = /* glsl */ `
#if defined( RE_IndirectDiffuse )
  if ( skyCoverLight.x < 1.0 ) {
    vec3 coverPlace = ( ( vec4( - vViewPosition, 1.0 ) - viewMatrix[ 3 ] ) * viewMatrix ).xyz;
    // Not the normal map's normal, which would scatter the samples.
    vec3 skyLight = skyLightAt( coverPlace, ( vec4( nonPerturbedNormal, 0.0 ) * viewMatrix ).xyz );
    irradiance *= skyLight;
    #if defined( RE_IndirectSpecular )
      radiance *= skyLight;
      clearcoatRadiance *= skyLight;
    #endif
  }
#endif
`;

/** Patches a lit material's fragment shader to attenuate ambient light under roofs. */
export const withSkyCover = (fragmentShader: string): string =>
  fragmentShader.includes(LIGHT_END)
    ? fragmentShader.replace(COMMON, `${COMMON}\n${PARAMETERS}`).replace(LIGHT_END, `${COVER}\n${LIGHT_END}`)
    : fragmentShader;
