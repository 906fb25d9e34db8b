declare module 'three/addons/libs/meshopt_simplifier.module.js' {
  export const MeshoptSimplifier: {
    /** False where WebAssembly is missing. */
    readonly supported: boolean;
    readonly ready: Promise<void>;
    /** Answers a shorter list over the same corners, and how much that changed the shape. */
    simplify(
      indices: Uint32Array,
      positions: Float32Array,
      /** Numbers from one corner to the next. */
      stride: number,
      targetCount: number,
      targetError: number,
    ): [indices: Uint32Array, error: number];
  };
}
