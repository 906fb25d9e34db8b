// A loaded character, and the copies that actors get of it.
import { type CharacterDefinition, usesBundledCharacterBounds } from '#content/characters/characterModels.ts';
import { shade } from '#scene/materials.ts';
import {
  type AnimationClip,
  type Material,
  Mesh,
  type Object3D,
  type Skeleton,
  SkeletonUtils,
  SkinnedMesh,
  Sphere,
  Vector3,
} from '#scene/three.ts';

/** Geometry, textures and clips stay shared; actors never dispose them. */
export interface CharacterTemplate {
  readonly def: CharacterDefinition;
  readonly scene: Object3D;
  readonly clips: readonly AnimationClip[];
}

/** One actor's copy. It owns its scene, skeletons and materials. */
export interface CharacterInstance extends CharacterTemplate {
  readonly materials: readonly Material[];
}

/** Metres; large enough for every clip, aim, lean and ragdoll pose. */
const STOCK_BOUNDS = { radius: 2.3, height: 0.95 };

export function skinnedMeshes(root: Object3D): SkinnedMesh[] {
  const meshes: SkinnedMesh[] = [];
  root.traverse((node) => {
    if (node instanceof SkinnedMesh) meshes.push(node);
  });
  return meshes;
}

/** Gives a stock character's meshes fixed bounds, so that they can be frustum-culled in any pose. */
export function fixSkinBounds(scene: Object3D, scale: number): void {
  scene.updateMatrixWorld(true);
  for (const mesh of skinnedMeshes(scene)) {
    const sphere = new Sphere(new Vector3(0, STOCK_BOUNDS.height / scale, 0), STOCK_BOUNDS.radius / scale);
    mesh.boundingSphere = sphere.applyMatrix4(mesh.matrixWorld.clone().invert());
  }
}

export function copyTemplate({ def, scene: original, clips }: CharacterTemplate): CharacterInstance {
  const scene = SkeletonUtils.clone(original);
  const copies = new Map<Material, Material>();
  const copyOf = (material: Material): Material => {
    const copy = copies.get(material) ?? material.clone();
    copies.set(material, copy);
    return copy;
  };
  const skeletons: Skeleton[] = [];
  scene.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    node.material = Array.isArray(node.material) ? node.material.map(copyOf) : copyOf(node.material);
    // Imported rigs may animate far outside the bounds of their bind pose.
    shade(node).frustumCulled = node instanceof SkinnedMesh && usesBundledCharacterBounds(def);
    if (!(node instanceof SkinnedMesh)) return;
    const shared = skeletons.find((skeleton) => isSameSkin(skeleton, node.skeleton));
    if (shared) node.skeleton = shared;
    else skeletons.push(node.skeleton);
  });
  return { scene, def, clips, materials: [...copies.values()] };
}

/** Quantised files give each mesh its own inverse bind matrices over the same bones; those can't share a skeleton. */
const isSameSkin = (a: Skeleton, b: Skeleton): boolean =>
  a.bones.length === b.bones.length &&
  a.bones.every((bone, i) => bone === b.bones[i]) &&
  a.boneInverses.every((inverse, i) => b.boneInverses[i]?.equals(inverse));
