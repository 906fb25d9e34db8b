// Measures a posed model and scales it to the player's height.
import { Euler, Matrix4, Mesh, type Object3D, SkinnedMesh, Vector3 } from 'three';
import { CHARACTER } from '#content/stock/character.ts';
import { assert } from '#core/checks.ts';
import { heightRange } from './heightRange.ts';
import { type NpcFit, type NpcOrientation, orientationRadians } from './npcProject.ts';

const MAX_VERTICES = 300_000;
const MIN_HEIGHT = 0.00001;

export function meshesOf(scene: Object3D): Mesh[] {
  const meshes: Mesh[] = [];
  scene.traverse((node) => {
    if (node instanceof Mesh) meshes.push(node);
  });
  return meshes;
}

export const vertexCount = (mesh: Mesh): number => mesh.geometry.attributes.position?.count ?? 0;

export function authoredRotation(orientation: NpcOrientation): Euler {
  const { pitch, yaw, roll } = orientationRadians(orientation);
  return new Euler(pitch, yaw, roll, 'XYZ');
}

/**
 * Measures in the current pose, turned by `orientation`. The transform of the scene's parent doesn't count, nor does what
 * hangs on the hands. `head` and `hands` are bones.
 */
export function fitNpcAsset(
  scene: Object3D,
  orientation: NpcOrientation = {},
  head?: Object3D,
  hands: readonly Object3D[] = [],
): NpcFit {
  scene.parent?.updateWorldMatrix(true, false);
  // Unlike `updateWorldMatrix`, this also refreshes the bind matrices of skinned meshes.
  scene.updateMatrixWorld(true);
  const fromWorld = new Matrix4().makeRotationFromEuler(authoredRotation(orientation));
  if (scene.parent) fromWorld.multiply(scene.parent.matrixWorld.clone().invert());

  const held = new Set<Object3D>();
  for (const hand of hands) hand.traverse((node) => void held.add(node));
  let [counted, lowest, highest] = [0, Infinity, -Infinity];
  for (const mesh of meshesOf(scene)) {
    const count = vertexCount(mesh);
    counted += count;
    assert(counted <= MAX_VERTICES, 'Character exceeds the 300,000 vertex import limit');
    // A skinned mesh follows its bones, wherever it is in the tree.
    if (held.has(mesh) && !(mesh instanceof SkinnedMesh)) continue;
    const [low, high] = heightRange(mesh, fromWorld.clone().multiply(mesh.matrixWorld), held);
    lowest = Math.min(lowest, low);
    highest = Math.max(highest, high);
  }
  const height = highest - lowest;
  assert(Number.isFinite(height) && height > MIN_HEIGHT, 'The model has no measurable standing height');
  const scale = CHARACTER.height / height;
  const fit = { scale, floorOffset: 0 - lowest * scale };
  if (!head) return fit;
  const { y } = new Vector3().setFromMatrixPosition(head.matrixWorld).applyMatrix4(fromWorld);
  return { ...fit, headHeight: (y - lowest) * scale };
}
