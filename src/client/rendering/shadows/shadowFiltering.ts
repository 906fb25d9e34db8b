// Percentage-closer filtering (PCF): four filtered lookups that weigh the nine texels around a point by
// their distance.
import { THIN_WALLED } from '#scene/meshMaterials.ts';
import { ShaderChunk, type WebGLRenderer } from '#scene/three.ts';
import type { MaterialExtension } from '../materialExtensions.ts';

const INCLUDE = '#include <shadowmap_pars_fragment>';
/** These delimit the library's own lookups; the first match is the one for directional lights. */
const START = 'vec2 texelSize = vec2( 1.0 ) / shadowMapSize;';
const END = ') * 0.2;';

const LOOKUPS = /* glsl */ `
  #ifdef ${THIN_WALLED}
    // Undo the depth bias, which causes light leaks in corners. The normal offset below replaces it.
    shadowCoord.z -= shadowBias;
  #endif
  vec2 at = shadowCoord.xy * shadowMapSize;
  vec2 texel = floor( at + 0.5 );
  vec2 share = at + 0.5 - texel;
  vec2 corner = ( texel - 0.5 ) / shadowMapSize;
  vec2 lessWeight = 3.0 - 2.0 * share;
  vec2 moreWeight = 1.0 + 2.0 * share;
  vec2 less = ( ( 2.0 - share ) / lessWeight - 1.0 ) / shadowMapSize;
  vec2 more = ( share / moreWeight + 1.0 ) / shadowMapSize;
  shadow = (
    lessWeight.x * lessWeight.y * texture( shadowMap, vec3( corner + less, shadowCoord.z ) ) +
    moreWeight.x * lessWeight.y * texture( shadowMap, vec3( corner + vec2( more.x, less.y ), shadowCoord.z ) ) +
    lessWeight.x * moreWeight.y * texture( shadowMap, vec3( corner + vec2( less.x, more.y ), shadowCoord.z ) ) +
    moreWeight.x * moreWeight.y * texture( shadowMap, vec3( corner + more, shadowCoord.z ) )
  ) / 16.0;
  #ifdef ${THIN_WALLED}
    // Light leak reduction: in a corner, about half the lookups pass a wall that has no thickness.
    shadow = smoothstep( 0.65, 0.97, shadow );
  #endif
`;

const COORDINATES = '#include <shadowmap_vertex>';

/**
 * A slope-scaled normal offset, towards the side that is seen, keeps a thin wall from shadowing itself. It is as large
 * as the filter's reach of two texels demands.
 */
const OFFSET_COORDINATES = /* glsl */ `
  #if defined( ${THIN_WALLED} ) && defined( USE_SHADOWMAP ) && NUM_DIR_LIGHT_SHADOWS > 0
    transformedNormal = faceforward( transformedNormal, mvPosition.xyz, transformedNormal );
    vec3 seenNormal = transformNormalByInverseViewMatrix( transformedNormal, viewMatrix );
    mat3 sunAxes = transpose( mat3( directionalShadowMatrix[ 0 ] ) );
    float sunTexel = 1.0 / ( length( sunAxes[ 0 ] ) * directionalLightShadows[ 0 ].shadowMapSize.x );
    float sunSlope = length( cross( seenNormal, normalize( sunAxes[ 2 ] ) ) );
    vec3 thinWallOffset = 2.0 * sunTexel * sunSlope * seenNormal;
    worldPosition.xyz += thinWallOffset;
    ${COORDINATES}
    worldPosition.xyz -= thinWallOffset;
  #else
    ${COORDINATES}
  #endif
`;

/** Patches a lit material's fragment shader to use these lookups. */
export function withSmoothShadows(fragmentShader: string): string {
  const chunk = ShaderChunk.shadowmap_pars_fragment;
  const start = chunk.indexOf(START);
  const end = chunk.indexOf(END, start);
  if (start < 0 || end < 0) return fragmentShader;
  return fragmentShader.replace(INCLUDE, chunk.slice(0, start) + LOOKUPS + chunk.slice(end + END.length));
}

export const withThinWallOffset = (vertexShader: string): string =>
  vertexShader.replace(COORDINATES, OFFSET_COORDINATES);

export const smoothShadows = ({ shadowMap }: WebGLRenderer): MaterialExtension => ({
  id: 'smooth-shadows',
  active: () => shadowMap.enabled,
  compile: (shader) => {
    shader.vertexShader = withThinWallOffset(shader.vertexShader);
    shader.fragmentShader = withSmoothShadows(shader.fragmentShader);
  },
});
