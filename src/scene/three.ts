/**
 * The one entry to the 3D drawing library, for scenes and whatever builds them. Colour numbers are 0xRRGGBB as
 * a colour picker shows them; the library turns them into linear light itself.
 */
export * from 'three';
/** Copies skinned models with their skeletons and moves animations between them. */
export * as SkeletonUtils from 'three/addons/utils/SkeletonUtils.js';
export { ModelLoader, prepareModelLoading } from './modelLoader.ts';
