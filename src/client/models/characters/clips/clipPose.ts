import type { Object3D, Quaternion, Vector3 } from '#scene/three.ts';

interface SavedTransform {
  readonly position: Vector3;
  readonly quaternion: Quaternion;
  readonly scale: Vector3;
}

/**
 * A saved copy of some bones' local transforms. The mixer skips tracks whose value did not change, so its last output
 * must be restored before it runs; otherwise procedural layers would accumulate from frame to frame.
 */
export class ClipPose {
  readonly #bones: readonly (readonly [bone: Object3D, saved: SavedTransform])[];

  constructor(bones: Iterable<Object3D>) {
    this.#bones = Array.from(new Set(bones), (bone) => [
      bone,
      { position: bone.position.clone(), quaternion: bone.quaternion.clone(), scale: bone.scale.clone() },
    ]);
  }

  save(): void {
    for (const [bone, saved] of this.#bones) copyTransform(bone, saved);
  }

  restore(): void {
    for (const [bone, saved] of this.#bones) copyTransform(saved, bone);
  }

  /** The saved rotation of a bone; it follows later calls of `save`. */
  rotationOf(bone: Object3D): Quaternion {
    return this.#bones.find(([candidate]) => candidate === bone)?.[1].quaternion ?? bone.quaternion;
  }
}

function copyTransform(from: SavedTransform, to: SavedTransform): void {
  to.position.copy(from.position);
  to.quaternion.copy(from.quaternion);
  to.scale.copy(from.scale);
}
