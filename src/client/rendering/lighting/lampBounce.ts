// The light of lamps that floors and walls throw back. Without it, what faces away from a room's only lamp is black at
// night.
import { ShaderChunk } from '#scene/three.ts';
import type { MaterialExtension } from '../materialExtensions.ts';

/** The share of a lamp's light that arrives from all sides. */
const SHARE = 0.14;

const LIGHTS = '#include <lights_fragment_begin>';
const LIGHT_END = '#include <lights_fragment_end>';
/** Where the loop over the point lights has computed one. */
export const POINT_LIGHT = 'getPointLightInfo( pointLight, geometryPosition, directLight );';

const BOUNCE = /* glsl */ `
#if defined( RE_IndirectDiffuse )
  irradiance += ${SHARE} * lampLight;
#endif
`;

/** Patches a lit fragment shader, also one whose light loop is already patched. */
export function withLampBounce(fragmentShader: string): string {
  const shader = fragmentShader.replace(LIGHTS, ShaderChunk.lights_fragment_begin);
  if (!shader.includes(POINT_LIGHT)) return fragmentShader;
  return shader
    .replace('IncidentLight directLight;', 'IncidentLight directLight;\nvec3 lampLight = vec3( 0.0 );')
    .replace(POINT_LIGHT, `${POINT_LIGHT}\nlampLight += directLight.color;`)
    .replace(LIGHT_END, `${BOUNCE}\n${LIGHT_END}`);
}

export const lampBounce: MaterialExtension = {
  id: 'lamp-bounce',
  active: () => true,
  compile: (shader) => {
    shader.fragmentShader = withLampBounce(shader.fragmentShader);
  },
};
