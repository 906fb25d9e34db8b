import type { Vector3Tuple } from '#core/vector.ts';
import type { BoatModel } from '#game/presentation/presentation.ts';
import { mat, shade } from '#scene/materials.ts';
import { type BufferGeometry, Group, IcosahedronGeometry, Mesh } from '#scene/three.ts';
import { Bodywork, SIDES } from './bodywork.ts';
import { OAR_LENGTH, rigOars } from './oars.ts';

export interface BoatColors {
  readonly wood: number;
  readonly trim: number;
}

const DARK = 0x4a2f17;
const OAR = 0xbd8f52;
const STONE = 0x7d7a73;
/** Radians by which the bow's sides close. */
const BOW_ANGLE = 0.709;

const geometryOf = (body: Bodywork): BufferGeometry => body.build().geometry.deleteAttribute('color');
const board = (size: Vector3Tuple): BufferGeometry => geometryOf(new Bodywork().box(0, size));

/** A wall of three planks. */
function planks([w, h, d]: Vector3Tuple): BufferGeometry {
  const body = new Bodywork();
  for (const row of [-1, 0, 1]) body.box(0, [w, h / 3, d], [0, (row * h) / 3, 0]);
  return geometryOf(body);
}

const oar = (): BufferGeometry =>
  geometryOf(
    new Bodywork()
      .box(0, [0.08, 0.06, OAR_LENGTH])
      .slab(0, 0.05, [0.8, 0, 1, 0.11, 1.6, 0.11, 1.6, -0.11, 1, -0.11]),
  );

export function rowboat({ wood, trim }: BoatColors): BoatModel {
  const group = new Group();
  group.rotation.order = 'YXZ';
  const add = (geometry: BufferGeometry, color: number, at: Vector3Tuple, yaw = 0): Mesh => {
    const mesh = shade(new Mesh(geometry, mat(color)));
    mesh.position.set(...at);
    mesh.rotation.y = yaw;
    group.add(mesh);
    return mesh;
  };
  add(board([2.4, 0.2, 6]), wood, [0, 0.1, 0]);
  add(geometryOf(new Bodywork().slab(0, 0.2, [-0.55, -1.2, 0.95, 0, -0.55, 1.2])), wood, [0, 0.1, 3.45]);
  add(board([1.7, 0.45, 5.6]), DARK, [0, -0.18, 0.2]);
  for (const side of SIDES) {
    add(planks([0.2, 0.9, 6.1]), wood, [1.2 * side, 0.45, 0]);
    add(board([0.28, 0.1, 6.1]), trim, [1.2 * side, 0.95, 0]);
    add(planks([0.2, 0.9, 1.9]), wood, [0.62 * side, 0.45, 3.72], -BOW_ANGLE * side);
    add(board([0.28, 0.1, 1.9]), trim, [0.62 * side, 0.95, 3.72], -BOW_ANGLE * side);
  }
  const [right, left] = SIDES.map((side) => add(oar(), OAR, [1.02 * side, 1.02, -0.4], 0.1 * side));
  if (left && right) rigOars(group, left, right);
  add(planks([2.6, 0.9, 0.2]), wood, [0, 0.45, -3.05]);
  add(board([2.7, 0.1, 0.28]), trim, [0, 0.95, -3.05]);
  for (const z of [-1, 0.6, 2.1]) add(board([2.2, 0.06, 0.12]), DARK, [0, 0.23, z]);
  const seat = add(board([2.2, 0.14, 0.6]), trim, [0, 0.55, -2.25]);
  const backrest = add(board([2.2, 0.55, 0.12]), trim, [0, 0.9, -2.6]);
  const { random } = Math;
  for (let stone = 0; stone < 6; stone++) {
    const geometry = new IcosahedronGeometry(0.13 + 0.05 * random());
    add(geometry, STONE, [0.8 * random() - 0.4, 0.3, 2.6 + 0.8 * random()], 3 * random()).rotation.x =
      3 * random();
  }
  return { group, seatMeshes: [[seat, backrest]] };
}
