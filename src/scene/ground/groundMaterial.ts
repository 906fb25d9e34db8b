import { recordKeys } from '#core/plainData.ts';
import { Color, MeshStandardMaterial } from '#scene/three.ts';
import { SURFACE, SURFACE_STYLES, type Surface } from './surfaces.ts';
import { surfaceTexture } from './surfaceTexture.ts';

type Hook = MeshStandardMaterial['onBeforeCompile'];

/**
 * The terrain splatting material: each vertex has a weight per surface. With vertex colours the surfaces only modulate
 * them; without, each surface has its own colour.
 *
 * It draws behind what lies in the plane of the ground, such as the asphalt of road pieces, a helipad or a brimful pond,
 * which would flicker. With a greater factor, water that is well below the ground would show through it from afar.
 */
export function blendedTerrainMaterial({ vertexColors = false } = {}): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    vertexColors,
    roughness: 0.95,
    metalness: 0,
    polygonOffset: true,
    polygonOffsetFactor: 0.25,
    polygonOffsetUnits: 4,
  });
  // All terrain uses one of two hooks, so that shader programs are shared.
  material.onBeforeCompile = vertexColors ? shadeVertexColors : paintSurfaces;
  return material;
}

const shadeVertexColors: Hook = (shader) => blend(shader, true);
const paintSurfaces: Hook = (shader) => blend(shader, false);

/** Where a vertex has the weight of each surface index. */
const WEIGHTS = ['A.x', 'A.y', 'A.z', 'A.w', 'B.x', 'B.y', 'B.z', 'B.w'];

const vector = ({ r, g, b }: Color): string =>
  `vec3( ${[r, g, b].map((part) => part.toFixed(5)).join(', ')} )`;

const VERTEX_DECLARATIONS = /* glsl */ `
attribute vec4 surfaceWeightsA;
attribute vec4 surfaceWeightsB;
varying vec4 vSurfaceWeightsA;
varying vec4 vSurfaceWeightsB;
varying vec2 vGround;
`;

const VERTEX_MAIN = /* glsl */ `
vSurfaceWeightsA = surfaceWeightsA;
vSurfaceWeightsB = surfaceWeightsB;
vGround = uv;
`;

const FRAGMENT_DECLARATIONS = /* glsl */ `
precision highp sampler2DArray;
uniform sampler2DArray surfaces;
varying vec4 vSurfaceWeightsA;
varying vec4 vSurfaceWeightsB;
varying vec2 vGround;

// Derivatives are undefined inside a branch, so these are set before the first one.
vec2 groundAlongX;
vec2 groundAlongY;

// A second, scaled and rotated sample of the tile hides its repetition.
const mat2 BROAD = mat2( 0.139, -0.104, 0.104, 0.139 );

void addSurface( int surface, float weight, vec3 paint, vec2 darkToLight, float far, inout vec3 ground, inout vec2 slope ) {
  if ( weight < 0.001 ) return;
  vec3 fine = textureGrad( surfaces, vec3( vGround, surface ), groundAlongX, groundAlongY ).rgb;
  vec3 broad = textureGrad( surfaces, vec3( BROAD * vGround + 0.37, surface ), BROAD * groundAlongX, BROAD * groundAlongY ).rgb;
  float brightness = mix( fine.r, broad.r, 0.4 + 0.5 * far );
  ground += weight * paint * mix( darkToLight.x, darkToLight.y, brightness );
  slope += weight * ( mix( fine.gb, broad.gb, 0.25 + 0.75 * far ) * 2.0 - 1.0 );
}
`;

function fragmentMain(vertexColors: boolean): string {
  const paint = (surface: Surface): string =>
    vertexColors ? 'vec3( 1.0 )' : vector(new Color(SURFACE_STYLES[surface].color));
  const weight = (surface: Surface): string => `max( vSurfaceWeights${WEIGHTS[SURFACE[surface]]}, 0.0 )`;
  const darkToLight = vertexColors ? 'vec2( 0.53, 1.24 )' : 'vec2( 0.59, 1.39 )';
  const layers = recordKeys(SURFACE)
    .filter((surface) => surface !== 'plain')
    .map(
      (surface) =>
        `addSurface( ${SURFACE[surface]}, ${weight(surface)}, ${paint(surface)}, ${darkToLight}, groundFar, ground, groundSlope );`,
    );
  return /* glsl */ `
groundAlongX = dFdx( vGround );
groundAlongY = dFdy( vGround );
vec3 ground = ${weight('plain')} * ${paint('plain')};
vec2 groundSlope = vec2( 0.0 );
float groundFar = smoothstep( 14.0, 70.0, length( vViewPosition ) );
${layers.join('\n')}
diffuseColor.rgb *= ground;
`;
}

const NORMAL_MAIN = /* glsl */ `
normal = normalize( normal - 0.7 * ( viewMatrix * vec4( groundSlope.x, 0.0, groundSlope.y, 0.0 ) ).xyz );
`;

function blend(shader: Parameters<Hook>[0], vertexColors: boolean): void {
  shader.uniforms.surfaces = { value: surfaceTexture() };
  shader.vertexShader = after(shader.vertexShader, 'common', VERTEX_DECLARATIONS);
  shader.vertexShader = after(shader.vertexShader, 'uv_vertex', VERTEX_MAIN);
  shader.fragmentShader = after(shader.fragmentShader, 'common', FRAGMENT_DECLARATIONS);
  shader.fragmentShader = after(shader.fragmentShader, 'color_fragment', fragmentMain(vertexColors));
  shader.fragmentShader = after(shader.fragmentShader, 'normal_fragment_maps', NORMAL_MAIN);
}

function after(source: string, chunk: string, code: string): string {
  const include = `#include <${chunk}>`;
  return source.replace(include, () => `${include}\n${code}`);
}
