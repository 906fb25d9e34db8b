import {
  BufferAttribute,
  BufferGeometry,
  Camera,
  Mesh,
  NoBlending,
  ShaderMaterial,
  type ShaderMaterialParameters,
  type WebGLRenderer,
  type WebGLRenderTarget,
} from '#scene/three.ts';

const VERTEX = /* glsl */ `
varying vec2 vUv;

void main() {
  vUv = position.xy * 0.5 + 0.5;
  gl_Position = vec4(position.xy, 0.5, 1.0);
}
`;

const camera = new Camera();

/** Runs a fragment shader over a whole render target. `vUv` goes from 0 to 1 on both axes. */
export class FullScreenPass {
  readonly material: ShaderMaterial;
  readonly #triangle: Mesh;

  constructor(parameters: Pick<ShaderMaterialParameters, 'uniforms' | 'defines' | 'fragmentShader'>) {
    this.material = new ShaderMaterial({
      ...parameters,
      vertexShader: VERTEX,
      blending: NoBlending,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
    });
    const corners = new Float32Array([-1, -1, 0, 3, -1, 0, -1, 3, 0]);
    const geometry = new BufferGeometry().setAttribute('position', new BufferAttribute(corners, 3));
    this.#triangle = new Mesh(geometry, this.material);
    this.#triangle.frustumCulled = false;
    this.#triangle.matrixAutoUpdate = false;
  }

  /** Fills a target, or the screen. */
  render(renderer: WebGLRenderer, target: WebGLRenderTarget | null): void {
    renderer.setRenderTarget(target);
    renderer.render(this.#triangle, camera);
  }

  dispose(): void {
    this.#triangle.geometry.dispose();
    this.material.dispose();
  }
}
