/**
 * The single entry point to three.js. Colour numbers are sRGB 0xRRGGBB; three.js converts them to linear
 * for lighting.
 */
export * from 'three';
/** Clones skinned models and retargets their animations. */
export * as SkeletonUtils from 'three/addons/utils/SkeletonUtils.js';
export { ModelLoader, prepareModelLoading } from './modelLoader.ts';
