// Patches the lit materials' light loop for cascaded shadow maps. The cascades' lights are the first directional
// lights; they represent one sun, so only the first contributes light.
import { ShaderChunk } from '#scene/three.ts';

const PARAMETERS = /* glsl */ `
#if defined( USE_SHADOWMAP ) && NUM_DIR_LIGHT_SHADOWS >= 3
  /** The cascade split distances. */
  uniform vec3 cascadeSplits;

  float cascade( sampler2DShadow map, DirectionalLightShadow light, vec4 coord ) {
    return getShadow( map, light.shadowMapSize, light.shadowIntensity, light.shadowBias, light.shadowRadius, coord );
  }

  /** Blend weight: 1 well inside a cascade and before its split, 0 beyond. */
  float cascadeWeight( vec4 coord, float split, float distance ) {
    vec2 edge = min( coord.xy, 1.0 - coord.xy );
    return smoothstep( 0.01, 0.05, min( edge.x, edge.y ) ) * ( 1.0 - smoothstep( split * 0.85, split, distance ) );
  }

  float cascadedShadow() {
    float distance = vViewPosition.z;
    float near = cascadeWeight( vDirectionalShadowCoord[ 0 ], cascadeSplits.x, distance );
    float shadow = 1.0;
    if ( near < 1.0 ) {
      float middle = cascadeWeight( vDirectionalShadowCoord[ 1 ], cascadeSplits.y, distance );
      if ( middle < 1.0 ) {
        float far = cascadeWeight( vDirectionalShadowCoord[ 2 ], cascadeSplits.z, distance );
        if ( far > 0.0 ) shadow = mix( 1.0, cascade( directionalShadowMap[ 2 ], directionalLightShadows[ 2 ], vDirectionalShadowCoord[ 2 ] ), far );
      }
      if ( middle > 0.0 ) shadow = mix( shadow, cascade( directionalShadowMap[ 1 ], directionalLightShadows[ 1 ], vDirectionalShadowCoord[ 1 ] ), middle );
    }
    if ( near > 0.0 ) shadow = mix( shadow, cascade( directionalShadowMap[ 0 ], directionalLightShadows[ 0 ], vDirectionalShadowCoord[ 0 ] ), near );
    return shadow;
  }
#endif
`;

const SUN = /* glsl */ `
#if ( NUM_DIR_LIGHTS > 0 ) && defined( RE_Direct )
  getDirectionalLightInfo( directionalLights[ 0 ], directLight );
  #if defined( USE_SHADOWMAP ) && NUM_DIR_LIGHT_SHADOWS >= 3
    if ( receiveShadow ) directLight.color *= cascadedShadow();
  #endif
  RE_Direct( directLight, geometryPosition, geometryNormal, geometryViewDir, geometryClearcoatNormal, material, reflectedLight );
#endif
`;

const DIRECTIONAL = '#if ( NUM_DIR_LIGHTS > 0 ) && defined( RE_Direct )';
const EACH_LIGHT = 'for ( int i = 0; i < NUM_DIR_LIGHTS; i ++ )';
const LIGHTS = '#include <lights_fragment_begin>';
const SHADOWS = '#include <shadowmap_pars_fragment>';

/** Patches a lit fragment shader to sample the sun's shadow from all cascades. */
export function withCascades(fragmentShader: string): string {
  const chunk = ShaderChunk.lights_fragment_begin;
  const start = chunk.indexOf(DIRECTIONAL);
  const loop = chunk.indexOf(EACH_LIGHT, start);
  if (start < 0 || loop < 0 || !fragmentShader.includes(LIGHTS)) return fragmentShader;
  const lights =
    chunk.slice(0, start) + SUN + chunk.slice(start).replace(EACH_LIGHT, EACH_LIGHT.replace('= 0', '= 3'));
  return fragmentShader.replace(SHADOWS, `${SHADOWS}\n${PARAMETERS}`).replace(LIGHTS, lights);
}
