import { MeshBasicMaterial } from '#scene/three.ts';

/** The cosine of the angle between the surface and the view at which a fireball is as opaque as in its middle. */
const FULL = 0.85;

const softenEdge: MeshBasicMaterial['onBeforeCompile'] = (shader) => {
  shader.vertexShader = shader.vertexShader
    .replace('#include <common>', '#include <common>\nvarying vec3 vOutward;\nvarying vec3 vToCamera;')
    .replace(
      '#include <project_vertex>',
      /* glsl */ `
      #include <project_vertex>
      vToCamera = - mvPosition.xyz;
      vOutward = mat3( modelViewMatrix ) * mat3( instanceMatrix ) * position;`,
    );
  shader.fragmentShader = shader.fragmentShader
    .replace('#include <common>', '#include <common>\nvarying vec3 vOutward;\nvarying vec3 vToCamera;')
    .replace(
      '#include <color_fragment>',
      /* glsl */ `
      #include <color_fragment>
      diffuseColor.a *= smoothstep( 0.0, ${FULL}, dot( normalize( vOutward ), normalize( vToCamera ) ) );`,
    );
};

/** A glowing, translucent material for spheres that fade towards their silhouettes. */
export function fireballMaterial(): MeshBasicMaterial {
  const material = new MeshBasicMaterial({ vertexColors: true, transparent: true, depthWrite: false });
  material.onBeforeCompile = softenEdge;
  return material;
}
