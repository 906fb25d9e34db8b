import { UNKNOWN_DEPTH, WATER_LOOK, WAVES, waveShaderSlope, waveShaderTerm } from '#core/waves.ts';
import { DoubleSide, type IUniform, MeshStandardMaterial, Vector3, Vector4 } from '#scene/three.ts';
import { DEPTH_MAP_PARAMETERS, type DepthMapInputs } from './depthMap.ts';
import { HULL_PARAMETERS, type HullCutouts } from './hullCutouts.ts';

interface WaterInputs {
  readonly waterShallow: IUniform<Vector3>;
  readonly waterDeep: IUniform<Vector3>;
  readonly waterFoam: IUniform<Vector3>;
  /** The depths over which the colour deepens and the foam ends, then the opacities at the shore and far out. */
  readonly waterShape: IUniform<Vector4>;
  /** Seconds of the game's clock, which start again whenever the waves have repeated. */
  readonly waterTime: IUniform<number>;
  /** From the middle of the fine mesh to its sides, in metres. */
  readonly waterReach: IUniform<number>;
  /** 1 while the depths of the fine mesh belong to another place. */
  readonly waterStale: IUniform<number>;
}

export function createWaterInputs(size: number): WaterInputs {
  const { shallow, deep, foam, clarityDepth, foamDepth, shoreOpacity, deepOpacity } = WATER_LOOK;
  return {
    waterShallow: { value: new Vector3(...shallow) },
    waterDeep: { value: new Vector3(...deep) },
    waterFoam: { value: new Vector3(...foam) },
    waterShape: { value: new Vector4(clarityDepth, foamDepth, shoreOpacity, deepOpacity) },
    waterTime: { value: 0 },
    waterReach: { value: size / 2 },
    waterStale: { value: 0 },
  };
}

const VERTEX_PARAMETERS = /* glsl */ `
attribute float waterDepth;
uniform float waterTime;
uniform float waterReach;
/** The ground point and the water's depth there. */
varying vec3 vWater;
/** The height of the surface. */
varying float vWave;
/** The distance from the middle of the fine mesh, 1 at its sides. */
varying float vReach;
`;

/** The share of the fine mesh's reach at which its waves start to flatten. */
const FLATTENED = 0.9;

const WAVE = /* glsl */ `
  vec3 still = ( modelMatrix * vec4( transformed, 1.0 ) ).xyz;
  vWater = vec3( still.xz, waterDepth );
  vReach = max( abs( position.x ), abs( position.z ) ) / waterReach;
  vWave = ${waveShaderTerm(WAVES.long, 'still.x', 'waterTime')}
    + ${waveShaderTerm(WAVES.cross, 'still.z', 'waterTime')}
    + ${waveShaderTerm(WAVES.short, 'still.x + still.z', 'waterTime')};
  // The far sea is flat.
  vWave *= 1.0 - smoothstep( ${FLATTENED}, 1.0, vReach );
  transformed.y += vWave;
`;

const RIPPLES = {
  /** Of octave 0, in radians per metre; each octave has 1.6 times as much. */
  frequency: 1.3,
  /** The finest octave near the camera. */
  finest: 4,
  /** Of the finest octave further away, in radians. */
  phasePerPixel: 0.45,
};

const SURFACE_PARAMETERS = /* glsl */ `
uniform vec3 waterShallow;
uniform vec3 waterDeep;
uniform vec3 waterFoam;
uniform vec4 waterShape;
uniform float waterTime;
uniform float waterStale;
varying vec3 vWater;
varying float vWave;
varying float vReach;

/** The slope of the waves that carry boats. It fades with distance, against aliasing. */
vec2 waveSlope( vec2 place, float distance ) {
  float both = ${waveShaderSlope(WAVES.short, 'place.x + place.y', 'waterTime')};
  return ( both + vec2(
    ${waveShaderSlope(WAVES.long, 'place.x', 'waterTime')},
    ${waveShaderSlope(WAVES.cross, 'place.y', 'waterTime')} ) ) / ( 1.0 + pow( 0.002 * distance, 2.0 ) );
}

/**
 * The slope of ripples finer than the mesh: five octaves, of which the finest is some pixels wide. So the sun glitters
 * from any height, and nothing flickers.
 */
vec2 ripples( vec2 place ) {
  vec2 nextColumn = dFdx( place );
  vec2 nextRow = dFdy( place );
  float pixel = min( length( nextColumn ), length( nextRow ) );
  float finest = min( ${RIPPLES.finest}.0, log2( ${RIPPLES.phasePerPixel} / ( ${RIPPLES.frequency} * pixel ) ) / log2( 1.6 ) );
  float octave = floor( finest ) - 4.0;
  float frequency = ${RIPPLES.frequency} * pow( 1.6, octave );
  vec2 along = vec2( cos( 0.64 + 1.2 * octave ), sin( 0.64 + 1.2 * octave ) );
  vec2 slope = vec2( 0.0 );
  for ( int i = 0; i < 6; i++ ) {
    // Foreshortened ones are narrower.
    float phasePerPixel = frequency * max( abs( dot( along, nextColumn ) ), abs( dot( along, nextRow ) ) );
    float seen = 1.0 - smoothstep( 0.4, 1.6, phasePerPixel );
    // The coarsest gives way to the next finer one.
    if ( i == 0 ) seen *= 1.0 - fract( finest );
    if ( i == 5 ) seen *= fract( finest );
    // All waves' speeds are multiples of 0.1, so that they repeat when waterTime starts again.
    float speed = 0.1 * floor( 9.0 + 5.0 * frequency );
    slope += seen * along * cos( dot( along, place ) * frequency + waterTime * speed );
    // By 1.2 radians. Fewer digits would move the waves where the octaves change.
    along = mat2( 0.36235775, 0.93203909, -0.93203909, 0.36235775 ) * along;
    frequency *= 1.6;
    place += 0.25 * slope;
  }
  return slope;
}

/** The holes in the foam: 0 to 1. */
float foamLace( vec2 place ) {
  vec2 drift = place + 0.3 * sin( place.yx * 0.7 + waterTime * 0.6 );
  float cells = abs( sin( drift.x * 1.9 + sin( drift.y * 2.3 ) ) * sin( drift.y * 1.7 + sin( drift.x * 2.1 + 1.3 ) ) );
  return sqrt( cells );
}
`;

const SURFACE = /* glsl */ `
  if ( isInsideHull( vec3( vWater.x, vWave, vWater.y ) ) ) discard;
  float still = mix( vWater.z, mapDepth( vWater.xy ), max( waterStale, smoothstep( 0.6, 0.97, vReach ) ) );
  still = mix( still, ${UNKNOWN_DEPTH}.0, offshore( vWater.xy ) );
  float waterDepth = max( 0.0, still );
  float deepness = 1.0 - exp( - waterDepth / waterShape.x );
  float swash = 0.35 * sin( 1.5 * waterTime + 0.33 * vWater.x + 0.27 * vWater.y );
  float foam = 1.0 - smoothstep( 0.0, waterShape.y, waterDepth + swash * waterShape.y );
  // Solid foam at the shoreline, with larger holes further out.
  foam = smoothstep( 0.0, 1.0, foam * 1.9 - ( 1.0 - foam ) * 1.6 * foamLace( vWater.xy ) );
  diffuseColor.rgb = mix( mix( waterShallow, waterDeep, deepness ), waterFoam, foam * 0.8 );
  diffuseColor.a = min( 1.0, mix( waterShape.z, waterShape.w, deepness ) + 0.3 * foam );
  // Absorption: deep water hides the seabed before the surface itself is opaque.
  float deep = ( 1.0 - diffuseColor.a ) * smoothstep( 0.3, 2.0, waterDepth );
  diffuseColor = vec4(
    ( diffuseColor.rgb * diffuseColor.a + waterDeep * deep ) / ( diffuseColor.a + deep ),
    diffuseColor.a + deep );
  // Fade out where the water is only a thin film over the ground.
  diffuseColor.a *= smoothstep( 0.0, 0.12, still + vWave );
`;

const NORMAL = /* glsl */ `
  // Undo the flip of back-face normals, so that light from above also lights the underside.
  normal *= faceDirection;
  // Flatten the ripples at grazing angles, where they would reflect the dark area below the horizon.
  float steepness = abs( ( vec4( normalize( vViewPosition ), 0.0 ) * viewMatrix ).y );
  float away = length( vViewPosition );
  vec2 slope = 0.09 * min( 1.0, 4.0 * steepness ) * ripples( vWater.xy );
  // The waves that the mesh no longer has.
  slope += smoothstep( ${FLATTENED}, 1.0, vReach ) * waveSlope( vWater.xy, away );
  normal = normalize( normal - ( viewMatrix * vec4( slope, 0.0, 0.0 ).xzyw ).xyz );
`;

/** The sea's surface: raised by the same waves that carry boats, coloured by the depth below it. */
export function waterMaterial(
  inputs: WaterInputs & DepthMapInputs,
  hulls: HullCutouts,
): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    flatShading: true,
    roughness: WATER_LOOK.roughness,
    metalness: 0,
    envMapIntensity: WATER_LOOK.reflection,
    transparent: true,
    // Divers see the surface from below.
    side: DoubleSide,
    forceSinglePass: true,
  });
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, inputs, hulls.uniforms);
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', `#include <common>\n${VERTEX_PARAMETERS}`)
      .replace('#include <begin_vertex>', `#include <begin_vertex>\n${WAVE}`);
    shader.fragmentShader = shader.fragmentShader
      .replace(
        '#include <common>',
        `#include <common>\n${SURFACE_PARAMETERS}${DEPTH_MAP_PARAMETERS}${HULL_PARAMETERS}`,
      )
      .replace('#include <color_fragment>', SURFACE)
      .replace('#include <normal_fragment_maps>', NORMAL);
  };
  return material;
}
