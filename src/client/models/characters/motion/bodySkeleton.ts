import { type Bone, Matrix4, Skeleton } from '#scene/three.ts';

type Place = readonly [x: number, y: number, z: number];

/**
 * The skeleton of a skin that was made over bones without a turn: each only has to be moved back by its place. It is
 * made ready once for a picture, however often the picture draws it.
 */
export class BodySkeleton extends Skeleton {
  /** Set it when bones were turned. */
  hasMoved = true;
  readonly #places: readonly Place[];
  readonly #last = new Matrix4();

  constructor(bones: Bone[], places: readonly Place[]) {
    super(
      bones,
      places.map(([x, y, z]) => new Matrix4().makeTranslation(-x, -y, -z)),
    );
    this.#places = places;
  }

  override update(): void {
    const { bones, boneMatrices, boneTexture } = this;
    const root = bones[0]?.matrixWorld;
    if (!root || !boneMatrices || (!this.hasMoved && this.#last.equals(root))) return;
    this.#last.copy(root);
    this.hasMoved = false;
    for (let i = 0; i < bones.length; i++) {
      const elements = bones[i]?.matrixWorld.elements;
      const place = this.#places[i];
      if (!elements || !place) continue;
      const [x, y, z] = place;
      const at = i * 16;
      for (let k = 0; k < 12; k++) boneMatrices[at + k] = elements[k] ?? 0;
      for (let k = 0; k < 4; k++) {
        boneMatrices[at + 12 + k] =
          (elements[12 + k] ?? 0) -
          (elements[k] ?? 0) * x -
          (elements[4 + k] ?? 0) * y -
          (elements[8 + k] ?? 0) * z;
      }
    }
    if (boneTexture) boneTexture.needsUpdate = true;
  }
}
