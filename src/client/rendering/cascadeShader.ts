// The lit materials' light loop with one sun whose shadow comes from several maps. The lights of the maps stand
// first among the directional lights; they are one sun, so that only the first of them shines.
import { ShaderChunk } from '#scene/three.ts';

const PARAMETERS = /* glsl */ `
#if defined( USE_SHADOWMAP ) && NUM_DIR_LIGHT_SHADOWS >= 3
  /** The distances at which the maps hand over. */
  uniform vec3 cascadeBorders;

  float cascade( sampler2DShadow map, DirectionalLightShadow light, vec4 place ) {
    return getShadow( map, light.shadowMapSize, light.shadowIntensity, light.shadowBias, light.shadowRadius, place );
  }

  /** 1 well inside a map and before its border, 0 beyond. */
  float cascadeShare( vec4 place, float border, float distance ) {
    vec2 edge = min( place.xy, 1.0 - place.xy );
    return smoothstep( 0.01, 0.05, min( edge.x, edge.y ) ) * ( 1.0 - smoothstep( border * 0.85, border, distance ) );
  }

  float cascadedShadow() {
    float distance = vViewPosition.z;
    float near = cascadeShare( vDirectionalShadowCoord[ 0 ], cascadeBorders.x, distance );
    float shadow = 1.0;
    if ( near < 1.0 ) {
      float middle = cascadeShare( vDirectionalShadowCoord[ 1 ], cascadeBorders.y, distance );
      if ( middle < 1.0 ) {
        float far = cascadeShare( vDirectionalShadowCoord[ 2 ], cascadeBorders.z, distance );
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

/** Lets the lit materials' fragment program take the sun's shadow from all its maps. */
export function withCascades(fragmentShader: string): string {
  const chunk = ShaderChunk.lights_fragment_begin;
  const start = chunk.indexOf(DIRECTIONAL);
  const loop = chunk.indexOf(EACH_LIGHT, start);
  if (start < 0 || loop < 0 || !fragmentShader.includes(LIGHTS)) return fragmentShader;
  const lights =
    chunk.slice(0, start) + SUN + chunk.slice(start).replace(EACH_LIGHT, EACH_LIGHT.replace('= 0', '= 3'));
  return fragmentShader.replace(SHADOWS, `${SHADOWS}\n${PARAMETERS}`).replace(LIGHTS, lights);
}
