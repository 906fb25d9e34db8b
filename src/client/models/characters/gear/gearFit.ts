// Measures the head, chest and abdomen of a skinned model, so that gear can be scaled to it.
import type { CharacterDefinition } from '#content/characters/characterModels.ts';
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import {
  Bone,
  Box3,
  type BufferAttribute,
  type InterleavedBufferAttribute,
  type Object3D,
} from '#scene/three.ts';
import { characterBones } from '../library/characterBones.ts';
import { skinnedMeshes } from '../library/characterTemplate.ts';

/** A body part's centre in metres in the model frame, and its size as a factor on each axis. */
export interface FitProfile {
  readonly center: V;
  readonly scale: V;
}
export type GearFit = Readonly<Record<'head' | 'torso' | 'waist', FitProfile>>;

const fits = new WeakMap<CharacterDefinition, GearFit>();

const bounded = (x: number, y: number, z: number): V =>
  new V(...[x, y, z].map((factor) => clamp(factor, 0.25, 1.5)));

/** Measures `rig` in its current pose, in the frame of `space`; once for each definition. */
export function measureGearFit(definition: CharacterDefinition, rig: Object3D, space: Object3D): GearFit {
  const fit = fits.get(definition) ?? measure(definition, rig, space);
  fits.set(definition, fit);
  return fit;
}

function measure(definition: CharacterDefinition, rig: Object3D, space: Object3D): GearFit {
  space.updateWorldMatrix(true, false);
  // Unlike `updateWorldMatrix`, this also refreshes the skinned meshes' inverse bind matrices.
  space.updateMatrixWorld(true);
  const { Head, Neck, Torso, Abdomen, Hips } = characterBones(rig, definition);
  const [head, chest, abdomen] = [new Box3(), new Box3(), new Box3()];
  const boxes = new Map([
    [Head, head],
    [Torso, chest],
    [Abdomen, abdomen],
  ]);
  boxes.delete(undefined);
  expandBySkin(boxes, rig, space);
  if (head.isEmpty()) head.set(new V(-0.11, 1.61, -0.1), new V(0.11, 1.9, 0.17));
  if (chest.isEmpty()) chest.set(new V(-0.15, 1.22, -0.11), new V(0.15, 1.55, 0.13));
  if (abdomen.isEmpty()) abdomen.copy(chest);

  const heightOf = (bone: Object3D | undefined, otherwise: number): number =>
    bone instanceof Bone ? space.worldToLocal(bone.getWorldPosition(new V())).y : otherwise;
  const torsoY = (heightOf(Neck, 1.59) - heightOf(Hips, 0.75)) / 0.95;
  const [headSize, chestSize, waistSize] = [
    head.getSize(new V()),
    chest.getSize(new V()),
    abdomen.getSize(new V()),
  ];
  return {
    head: {
      center: head.getCenter(new V()),
      scale: bounded((headSize.x + 0.024) / 0.5, headSize.y / 0.44, (headSize.z + 0.018) / 0.5),
    },
    torso: {
      center: chest.getCenter(new V()).setY(chest.clone().union(abdomen).getCenter(new V()).y),
      scale: bounded((chestSize.x + 0.024) / 0.62, torsoY, (chestSize.z + 0.02) / 0.4),
    },
    waist: {
      center: abdomen.getCenter(new V()).setY(heightOf(Abdomen, abdomen.min.y + 0.04)),
      scale: bounded((waistSize.x + 0.02) / 0.64, torsoY, (waistSize.z + 0.02) / 0.39),
    },
  };
}

/** Sorts vertices by their dominant bone; slicing by height would count the arms as part of the chest. */
function expandBySkin(boxes: ReadonlyMap<Object3D | undefined, Box3>, rig: Object3D, space: Object3D): void {
  const point = new V();
  for (const mesh of skinnedMeshes(rig)) {
    const { skinIndex, skinWeight } = mesh.geometry.attributes;
    if (!skinIndex || !skinWeight) continue;
    const toSpace = space.matrixWorld.clone().invert().multiply(mesh.matrixWorld);
    for (let vertex = 0; vertex < skinIndex.count; vertex++) {
      const bone = mesh.skeleton.bones[skinIndex.getComponent(vertex, dominantSlot(skinWeight, vertex))];
      boxes.get(bone)?.expandByPoint(mesh.getVertexPosition(vertex, point).applyMatrix4(toSpace));
    }
  }
}

/** The slot of a vertex's strongest joint. */
export function dominantSlot(weights: BufferAttribute | InterleavedBufferAttribute, vertex: number): number {
  let best = 0;
  for (let slot = 1; slot < 4; slot++) {
    if (weights.getComponent(vertex, slot) > weights.getComponent(vertex, best)) best = slot;
  }
  return best;
}
