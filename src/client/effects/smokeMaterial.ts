import { MeshLambertMaterial } from '#scene/three.ts';

/** Metres from the camera over which smoke fades in, so that a puff at the muzzle doesn't blind the shooter. */
const NEAR_FADE = { start: 0.5, end: 4 };
/** The share of the smoke's opacity at the ground, and the metres over which it gets as thick as elsewhere. */
const GROUND_FADE = { opacity: 0.25, height: 0.8 };

const BILLOWS = /* glsl */ `
#ifdef SMOKE_GROUND
attribute float smokeGround;
varying float vHeight;
#endif

/** How far a puff of radius 1 bulges out at a point of its surface (w), and the slope there (xyz). */
vec4 billow( vec3 place ) {
  vec4 sum = vec4( 0.0 );
  vec3 along = vec3( 3.1, 2.3, 1.7 );
  for ( int i = 0; i < 5; i++ ) {
    float phase = dot( along, place ) + 1.9 * float( i );
    sum += vec4( along * cos( phase ), sin( phase ) );
    along = 1.13 * vec3( - along.z, along.x, - along.y ) + vec3( 0.4, - 0.3, 0.6 );
  }
  return 0.04 * sum;
}
`;

const softenEdges: MeshLambertMaterial['onBeforeCompile'] = (shader) => {
  shader.vertexShader = shader.vertexShader
    .replace('#include <common>', `#include <common>\n${BILLOWS}`)
    .replace(
      '#include <beginnormal_vertex>',
      /* glsl */ `
      vec4 bulge = billow( position );
      vec3 objectNormal = normalize( normal - bulge.xyz + dot( bulge.xyz, normal ) * normal );`,
    )
    .replace(
      '#include <begin_vertex>',
      /* glsl */ `
      vec3 transformed = position * ( 1.0 + bulge.w );
      // Less light reaches the creases.
      vColor.rgb *= 1.0 + 2.5 * bulge.w;
      #ifdef SMOKE_GROUND
        vHeight = ( modelMatrix * instanceMatrix * vec4( transformed, 1.0 ) ).y - smokeGround;
      #endif`,
    );
  shader.fragmentShader = shader.fragmentShader
    .replace(
      '#include <common>',
      /* glsl */ `
      #include <common>
      #ifdef SMOKE_GROUND
        varying float vHeight;
      #endif`,
    )
    .replace(
      '#include <normal_fragment_maps>',
      /* glsl */ `
    #include <normal_fragment_maps>
    float facing = abs(dot(normal, normalize(vViewPosition)));
    diffuseColor.a *= smoothstep(0.17, 0.87, facing);
    diffuseColor.a *= smoothstep(${NEAR_FADE.start.toFixed(1)}, ${NEAR_FADE.end.toFixed(1)}, length(vViewPosition));
    #ifdef SMOKE_GROUND
      diffuseColor.a *= mix(${GROUND_FADE.opacity}, 1.0, smoothstep(0.0, ${GROUND_FADE.height}, abs(vHeight)));
    #endif
    // Smoke scatters light, so it is shaded partly as if it faced the sky.
    normal = normalize(mix(normal, viewMatrix[1].xyz, 0.6));`,
    );
};

/**
 * A lit, translucent material for billowing puffs, which fades towards their silhouettes and near the camera. `onGround`
 * also fades it towards the ground, whose height the instances' attribute `smokeGround` gives.
 */
export function smokeMaterial({ onGround = false } = {}): MeshLambertMaterial {
  const material = new MeshLambertMaterial({ vertexColors: true, transparent: true, depthWrite: false });
  if (onGround) material.defines = { SMOKE_GROUND: '' };
  material.onBeforeCompile = softenEdges;
  return material;
}
