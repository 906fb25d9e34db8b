// A boat's deck lies below the waterline, so the water's surface is cut out inside the hulls near the camera.
import type { Bounds } from '#core/bounds.ts';
import { type Material, Matrix4, type Object3D, Vector3 } from '#scene/three.ts';

export interface FloatingHull {
  readonly afloat: boolean;
  readonly group: Object3D;
  readonly type: { readonly hull: Bounds };
}

const MAX_HULLS = 8;
const MAX_DISTANCE = 120;
/** Metres by which the cut-out stays inside the hull's box. */
const INSET = { side: 0.15, stern: 0.3 };

export const HULL_PARAMETERS = /* glsl */ `
uniform int hullCount;
/** From the world to a hull's frame, with x = 0 on its centre line. */
uniform mat4 hullFrames[ ${MAX_HULLS} ];
/** Half the width, and the z of stern and bow. */
uniform vec3 hullShapes[ ${MAX_HULLS} ];

bool isInsideHull( vec3 point ) {
  for ( int i = 0; i < hullCount; i++ ) {
    vec3 local = ( hullFrames[ i ] * vec4( point, 1.0 ) ).xyz;
    vec3 shape = hullShapes[ i ];
    float halfWidth = min( shape.x, 0.85 * ( shape.z - local.z ) );
    if ( abs( local.x ) < halfWidth && local.z > shape.y && local.y > 0.0 ) return true;
  }
  return false;
}
`;

export class HullCutouts {
  readonly uniforms = {
    hullCount: { value: 0 },
    hullFrames: { value: Array.from({ length: MAX_HULLS }, () => new Matrix4()) },
    hullShapes: { value: Array.from({ length: MAX_HULLS }, () => new Vector3()) },
  };

  /** Cuts the hulls out of another surface, such as a lake's. Call it before the material is compiled. */
  cutOutOf(material: Material): void {
    material.onBeforeCompile = (shader) => {
      Object.assign(shader.uniforms, this.uniforms);
      shader.vertexShader = shader.vertexShader
        .replace('#include <common>', '#include <common>\nvarying vec3 vPlace;')
        .replace(
          '#include <begin_vertex>',
          '#include <begin_vertex>\nvPlace = ( modelMatrix * vec4( transformed, 1.0 ) ).xyz;',
        );
      shader.fragmentShader = shader.fragmentShader
        .replace('#include <common>', `#include <common>\nvarying vec3 vPlace;\n${HULL_PARAMETERS}`)
        .replace(
          '#include <color_fragment>',
          '#include <color_fragment>\nif ( isInsideHull( vPlace ) ) discard;',
        );
    };
  }

  /** Picks the floating boats nearest to the camera. */
  update(boats: readonly FloatingHull[], eye: Vector3): void {
    const { hullCount, hullFrames, hullShapes } = this.uniforms;
    const distance = ({ group }: FloatingHull): number => group.position.distanceTo(eye);
    const near = boats.filter((boat) => boat.afloat && distance(boat) < MAX_DISTANCE);
    if (near.length > MAX_HULLS) near.sort((a, b) => distance(a) - distance(b)).length = MAX_HULLS;
    hullCount.value = near.length;
    near.forEach(({ group, type }, index) => {
      const { minX, maxX, minZ, maxZ } = type.hull;
      group.updateWorldMatrix(true, false);
      const frame = hullFrames.value[index]?.copy(group.matrixWorld).invert();
      if (frame) frame.elements[12] -= (minX + maxX) / 2;
      hullShapes.value[index]?.set((maxX - minX) / 2 - INSET.side, minZ + INSET.stern, maxZ);
    });
  }
}
