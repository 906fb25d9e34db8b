import { Bone, Matrix4, Skeleton } from '#scene/three.ts';

type Place = readonly [x: number, y: number, z: number];

/** The first bone of a body. The others below it follow their parents only while something hangs on them to be seen. */
export class FirstBone extends Bone {
  override updateMatrixWorld(force?: boolean): void {
    if (this.visible) super.updateMatrixWorld(force);
  }
}

const MOST_BONES = 64;
/** Three axes and a place for what the first bone hangs from, then for each bone. */
const PARTS = 12;
const frames = new Float64Array((MOST_BONES + 1) * PARTS);

/**
 * The skeleton of a skin that was made over bones without a turn: each only has to be moved back by its place. It finds
 * its bones by their places and turns alone, which is far less work than from node to node, and once for a picture,
 * however often the picture draws it.
 */
export class BodySkeleton extends Skeleton {
  /** Set it when bones were turned. */
  hasMoved = true;
  readonly #places: readonly Place[];
  /** For each bone, where the frame of the one that carries it begins. */
  readonly #carriers: readonly number[];
  readonly #last = new Matrix4();

  /** @param bones each after the one that carries it */
  constructor(bones: Bone[], places: readonly Place[]) {
    super(
      bones,
      places.map(([x, y, z]) => new Matrix4().makeTranslation(-x, -y, -z)),
    );
    this.#places = places;
    this.#carriers = bones.map(({ parent }) => (bones.indexOf(parent as Bone) + 1) * PARTS);
  }

  override update(): void {
    const { bones, boneMatrices, boneTexture } = this;
    const base = bones[0]?.parent?.matrixWorld;
    if (!base || !boneMatrices || (!this.hasMoved && this.#last.equals(base))) return;
    this.#last.copy(base);
    this.hasMoved = false;
    for (let axis = 0; axis < 4; axis++) {
      for (let k = 0; k < 3; k++) frames[axis * 3 + k] = base.elements[axis * 4 + k] as number;
    }
    for (let i = 0; i < bones.length; i++) {
      follow(bones[i] as Bone, this.#carriers[i] as number, this.#places[i] as Place, i, boneMatrices);
    }
    if (boneTexture) boneTexture.needsUpdate = true;
  }
}

/** Finds a bone from its carrier, and writes how it moves the skin that was made over its place. */
function follow(bone: Bone, carrier: number, at: Place, index: number, matrices: Float32Array): void {
  const { x, y, z, w } = bone.quaternion;
  const { x: px, y: py, z: pz } = bone.position;
  const [ax, ay, az] = at;
  const [xx, yy, zz] = [1 - 2 * (y * y + z * z), 1 - 2 * (x * x + z * z), 1 - 2 * (x * x + y * y)];
  const [xy, yx] = [2 * (x * y + w * z), 2 * (x * y - w * z)];
  const [xz, zx] = [2 * (x * z - w * y), 2 * (x * z + w * y)];
  const [yz, zy] = [2 * (y * z + w * x), 2 * (y * z - w * x)];
  const own = (index + 1) * PARTS;
  const out = index * 16;
  matrices[out + 15] = 1;
  for (let k = 0; k < 3; k++) {
    const right = frames[carrier + k] as number;
    const up = frames[carrier + 3 + k] as number;
    const front = frames[carrier + 6 + k] as number;
    const place = right * px + up * py + front * pz + (frames[carrier + 9 + k] as number);
    const ownRight = right * xx + up * xy + front * xz;
    const ownUp = right * yx + up * yy + front * yz;
    const ownFront = right * zx + up * zy + front * zz;
    frames[own + k] = ownRight;
    frames[own + 3 + k] = ownUp;
    frames[own + 6 + k] = ownFront;
    frames[own + 9 + k] = place;
    matrices[out + k] = ownRight;
    matrices[out + 4 + k] = ownUp;
    matrices[out + 8 + k] = ownFront;
    matrices[out + 12 + k] = place - ownRight * ax - ownUp * ay - ownFront * az;
  }
}
