declare module 'three/addons/libs/meshopt_simplifier.module.js' {
  export const MeshoptSimplifier: {
    /** False where WebAssembly is missing. */
    readonly supported: boolean;
    readonly ready: Promise<void>;
    /** Returns fewer indices over the same vertices, and the resulting error. */
    simplify(
      indices: Uint32Array,
      positions: Float32Array,
      /** Floats per vertex. */
      stride: number,
      targetCount: number,
      targetError: number,
    ): [indices: Uint32Array, error: number];
  };
}
