import { Box3, Matrix4, Quaternion, Vector3 } from 'three';
import type { SourceClip } from './decodeClip.ts';
import type { SourceBone, SourceModelData } from './modelData.ts';
import type { SourceVertices } from './vertices.ts';

/** Turns +Z into +Y (up) and +X into +Z (forward). */
const Z_UP_TO_Y_UP = [-0.5, -0.5, -0.5, 0.5];
const IDENTITY = [0, 0, 0, 1];
const UPRIGHT_RATIO = 1.2;

/** The inverse bind matrix from its three stored rows. */
export const inverseMatrix = (rows: readonly number[]): Matrix4 =>
  new Matrix4().fromArray([...rows, 0, 0, 0, 1]).transpose();

/** The root rotation that stands a character upright: Z is its up axis if its idle pose is tallest along Z. */
export function canonicalTransform(
  { bones }: SourceModelData,
  { positions, joints, weights }: SourceVertices,
  clips: readonly SourceClip[],
): readonly number[] {
  const matrices = skinningMatrices(bones, clips.find(({ name }) => /idle/i.test(name)) ?? clips[0]);
  const bounds = new Box3();
  const [skinned, influence] = [new Vector3(), new Vector3()];
  for (let vertex = 0; vertex < positions.length / 3; vertex++) {
    skinned.set(0, 0, 0);
    for (let slot = vertex * 4; slot < vertex * 4 + 4; slot++) {
      const weight = weights[slot];
      const matrix = matrices[joints[slot] ?? 0];
      if (!weight || !matrix) continue;
      skinned.addScaledVector(influence.fromArray(positions, vertex * 3).applyMatrix4(matrix), weight);
    }
    bounds.expandByPoint(skinned);
  }
  const size = bounds.getSize(new Vector3());
  return size.z > UPRIGHT_RATIO * size.y ? Z_UP_TO_Y_UP : IDENTITY;
}

/** For each bone, the matrix from the bind pose to the clip's first sample. */
function skinningMatrices(bones: readonly SourceBone[], clip: SourceClip | undefined): Matrix4[] {
  const world: Matrix4[] = [];
  return bones.map((bone, index) => {
    const track = clip?.tracks.find((candidate) => candidate.bone === index);
    const matrix = new Matrix4().compose(
      new Vector3().fromArray(track?.positions ?? bone.position),
      new Quaternion().fromArray(track?.rotations ?? bone.quaternion).normalize(),
      new Vector3(1, 1, 1),
    );
    const parent = world[bone.parent];
    world.push(parent ? matrix.premultiply(parent) : matrix);
    return matrix.clone().multiply(inverseMatrix(bone.inverse));
  });
}
