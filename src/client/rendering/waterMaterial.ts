import { WATER_LOOK, WAVES, waveShaderTerm } from '#core/waves.ts';
import { type IUniform, MeshStandardMaterial, Vector3, Vector4 } from '#scene/three.ts';

export interface WaterInputs {
  readonly waterShallow: IUniform<Vector3>;
  readonly waterDeep: IUniform<Vector3>;
  readonly waterFoam: IUniform<Vector3>;
  /** The depths over which the colour deepens and the foam ends, then the opacities at the shore and far out. */
  readonly waterShape: IUniform<Vector4>;
  /** Seconds of the game's clock. */
  readonly waterTime: IUniform<number>;
}

export function createWaterInputs(): WaterInputs {
  const { shallow, deep, foam, clarityDepth, foamDepth, shoreOpacity, deepOpacity } = WATER_LOOK;
  return {
    waterShallow: { value: new Vector3(...shallow) },
    waterDeep: { value: new Vector3(...deep) },
    waterFoam: { value: new Vector3(...foam) },
    waterShape: { value: new Vector4(clarityDepth, foamDepth, shoreOpacity, deepOpacity) },
    waterTime: { value: 0 },
  };
}

const VERTEX_PARAMETERS = /* glsl */ `
attribute float waterDepth;
uniform float waterTime;
varying vec3 vWater;
`;

const WAVE = /* glsl */ `
  vec3 still = ( modelMatrix * vec4( transformed, 1.0 ) ).xyz;
  vWater = vec3( still.xz, waterDepth );
  transformed.y += ${waveShaderTerm(WAVES.long, 'still.x', 'waterTime')}
    + ${waveShaderTerm(WAVES.cross, 'still.z', 'waterTime')}
    + ${waveShaderTerm(WAVES.short, 'still.x + still.z', 'waterTime')};
`;

const SURFACE_PARAMETERS = /* glsl */ `
uniform vec3 waterShallow;
uniform vec3 waterDeep;
uniform vec3 waterFoam;
uniform vec4 waterShape;
uniform float waterTime;
varying vec3 vWater;
`;

const SURFACE = /* glsl */ `
  float waterDepth = max( 0.0, vWater.z );
  float deepness = 1.0 - exp( - waterDepth / waterShape.x );
  float swash = 0.35 * sin( 1.5 * waterTime + 0.33 * vWater.x + 0.27 * vWater.y );
  float foam = 1.0 - smoothstep( 0.0, waterShape.y, waterDepth + swash * waterShape.y );
  diffuseColor.rgb = mix( mix( waterShallow, waterDeep, deepness ), waterFoam, foam * 0.8 );
  diffuseColor.a = min( 1.0, mix( waterShape.z, waterShape.w, deepness ) + 0.3 * foam );
`;

/** The sea's surface: raised by the same waves that carry boats, coloured by the depth below it. */
export function waterMaterial(inputs: WaterInputs): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    flatShading: true,
    roughness: WATER_LOOK.roughness,
    metalness: 0,
    envMapIntensity: WATER_LOOK.reflection,
    transparent: true,
  });
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, inputs);
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', `#include <common>\n${VERTEX_PARAMETERS}`)
      .replace('#include <begin_vertex>', `#include <begin_vertex>\n${WAVE}`);
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', `#include <common>\n${SURFACE_PARAMETERS}`)
      .replace('#include <color_fragment>', SURFACE);
  };
  return material;
}
