import type { Vector3Tuple } from '#core/vector.ts';
import { Bone, Matrix4, Skeleton } from '#scene/three.ts';

/** Updates the world matrices below a root bone only while it is visible, i.e. while an item is attached. */
export function updateOnlyWhileVisible(root: Bone): void {
  root.updateMatrixWorld = (force) => {
    if (root.visible) Bone.prototype.updateMatrixWorld.call(root, force);
  };
}

const MAX_BONES = 64;
/** Three axes and a translation, stored for the root's parent and then for each bone. */
const TRANSFORM_STRIDE = 12;
const transforms = new Float64Array((MAX_BONES + 1) * TRANSFORM_STRIDE);

/**
 * A skeleton whose bind pose has no rotations, so each inverse bind matrix is a translation. It computes bone matrices
 * directly from positions and quaternions, which is much cheaper than scene-graph traversal, and only once per frame
 * however many passes render it.
 */
export class BodySkeleton extends Skeleton {
  /** Dirty flag: set it after changing bones. */
  hasMoved = true;
  readonly #bindPositions: readonly Vector3Tuple[];
  /** For each bone, the offset of its parent's transform in `transforms`. */
  readonly #parentOffsets: readonly number[];
  readonly #last = new Matrix4();

  /** @param bones parents before their children */
  constructor(bones: Bone[], bindPositions: readonly Vector3Tuple[]) {
    super(
      bones,
      bindPositions.map(([x, y, z]) => new Matrix4().makeTranslation(-x, -y, -z)),
    );
    this.#bindPositions = bindPositions;
    this.#parentOffsets = bones.map(({ parent }) => (bones.indexOf(parent as Bone) + 1) * TRANSFORM_STRIDE);
  }

  override update(): void {
    const { bones, boneMatrices, boneTexture } = this;
    const base = bones[0]?.parent?.matrixWorld;
    if (!base || !boneMatrices || (!this.hasMoved && this.#last.equals(base))) return;
    this.#last.copy(base);
    this.hasMoved = false;
    for (let axis = 0; axis < 4; axis++) {
      for (let k = 0; k < 3; k++) transforms[axis * 3 + k] = base.elements[axis * 4 + k] as number;
    }
    for (let i = 0; i < bones.length; i++) {
      updateBoneMatrix(
        bones[i] as Bone,
        this.#parentOffsets[i] as number,
        this.#bindPositions[i] as Vector3Tuple,
        i,
        boneMatrices,
      );
    }
    if (boneTexture) boneTexture.needsUpdate = true;
  }
}

/** Computes a bone's world transform from its parent's, and writes its skinning matrix. */
function updateBoneMatrix(
  bone: Bone,
  parentOffset: number,
  bindPosition: Vector3Tuple,
  index: number,
  matrices: Float32Array,
): void {
  const { x, y, z, w } = bone.quaternion;
  const { x: px, y: py, z: pz } = bone.position;
  const [ax, ay, az] = bindPosition;
  const [xx, yy, zz] = [1 - 2 * (y * y + z * z), 1 - 2 * (x * x + z * z), 1 - 2 * (x * x + y * y)];
  const [xy, yx] = [2 * (x * y + w * z), 2 * (x * y - w * z)];
  const [xz, zx] = [2 * (x * z - w * y), 2 * (x * z + w * y)];
  const [yz, zy] = [2 * (y * z + w * x), 2 * (y * z - w * x)];
  const own = (index + 1) * TRANSFORM_STRIDE;
  const out = index * 16;
  matrices[out + 15] = 1;
  for (let k = 0; k < 3; k++) {
    const right = transforms[parentOffset + k] as number;
    const up = transforms[parentOffset + 3 + k] as number;
    const front = transforms[parentOffset + 6 + k] as number;
    const translation = right * px + up * py + front * pz + (transforms[parentOffset + 9 + k] as number);
    const ownRight = right * xx + up * xy + front * xz;
    const ownUp = right * yx + up * yy + front * yz;
    const ownFront = right * zx + up * zy + front * zz;
    transforms[own + k] = ownRight;
    transforms[own + 3 + k] = ownUp;
    transforms[own + 6 + k] = ownFront;
    transforms[own + 9 + k] = translation;
    matrices[out + k] = ownRight;
    matrices[out + 4 + k] = ownUp;
    matrices[out + 8 + k] = ownFront;
    matrices[out + 12 + k] = translation - ownRight * ax - ownUp * ay - ownFront * az;
  }
}
