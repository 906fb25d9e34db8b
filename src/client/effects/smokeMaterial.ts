import { MeshLambertMaterial } from '#scene/three.ts';

/** Metres from the camera over which smoke fades in, so that a puff at the muzzle doesn't blind the shooter. */
const NEAR_FADE = { start: 0.5, end: 4 };

const softenEdges: MeshLambertMaterial['onBeforeCompile'] = (shader) => {
  shader.fragmentShader = shader.fragmentShader.replace(
    '#include <normal_fragment_maps>',
    /* glsl */ `
    #include <normal_fragment_maps>
    float facing = abs(dot(normal, normalize(vViewPosition)));
    diffuseColor.a *= smoothstep(0.2, 0.9, facing);
    diffuseColor.a *= smoothstep(${NEAR_FADE.start.toFixed(1)}, ${NEAR_FADE.end.toFixed(1)}, length(vViewPosition));
    // Smoke scatters light, so it is shaded mostly as if it faced the sky.
    normal = normalize(mix(normal, viewMatrix[1].xyz, 0.75));`,
  );
};

/** A lit, translucent material for spherical puffs, which fades towards their silhouettes and near the camera. */
export function smokeMaterial(): MeshLambertMaterial {
  const material = new MeshLambertMaterial({ vertexColors: true, transparent: true, depthWrite: false });
  material.onBeforeCompile = softenEdges;
  return material;
}
