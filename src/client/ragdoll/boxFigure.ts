// The ragdoll of a model without a skeleton: its points, and a figure of boxes that stands in for its meshes.
import { V } from '#core/vector.ts';
import { shade } from '#scene/materials.ts';
import { BoxGeometry, Group, IcosahedronGeometry, Matrix4, Mesh, type Object3D } from '#scene/three.ts';
import { CORPSE_POINTS, mapPoints, type PointName, type Points } from '#simulation/corpses/body/skeleton.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';

/** Draws a ragdoll's points. */
export interface RagdollFigure {
  readonly group: Object3D;
  render(points: Points): void;
  dispose?(): void;
}

/** Each point's node, and its height in that node in metres. */
const PIVOTS: Readonly<Record<PointName, readonly ['group' | 'armL' | 'armR' | 'legL' | 'legR', number]>> = {
  head: ['group', 1.72],
  neck: ['group', 1.48],
  pelvis: ['group', 0.82],
  shL: ['armL', 0],
  shR: ['armR', 0],
  handL: ['armL', -0.66],
  handR: ['armR', -0.66],
  hipL: ['legL', 0],
  hipR: ['legR', 0],
  footL: ['legL', -0.8],
  footR: ['legR', -0.8],
};

const UP = new V(0, 1, 0);
const up = new V();
const right = new V();
const forward = new V();
const basis = new Matrix4();

/** The ragdoll points of a model without a skeleton, read from its limb pivots, in the space of `parent`. */
export const pivotPoints = (model: CharacterModel, parent: Object3D): Points =>
  mapPoints((name) => {
    const [key, height] = PIVOTS[name];
    const pivot = model[key];
    const [x, y] = CORPSE_POINTS[name].offset;
    // A model faces +Z, so its left is +X.
    const point = pivot ? pivot.localToWorld(new V(0, height, 0)) : model.group.localToWorld(new V(-x, y, 0));
    return parent.worldToLocal(point);
  });

/** A figure of boxes in the model's materials, for a model without a skinned mesh. */
export function createBoxFigure({ materials }: CharacterModel, parent: Object3D): RagdollFigure {
  const { shirt, skin, pants, sleeves = shirt } = materials ?? {};
  const box = (width: number, depth: number, material: typeof shirt): Mesh =>
    shade(new Mesh(new BoxGeometry(width, 1, depth), material));
  const torso = box(0.56, 0.32, shirt);
  const head = shade(new Mesh(new IcosahedronGeometry(0.22, 1), skin));
  const [armL, armR] = [box(0.16, 0.16, sleeves), box(0.16, 0.16, sleeves)];
  const [legL, legR] = [box(0.2, 0.2, pants), box(0.2, 0.2, pants)];
  const meshes = [torso, head, armL, armR, legL, legR];
  const group = new Group().add(...meshes);
  parent.add(group);
  return {
    group,
    render(points) {
      span(armL, points.shL, points.handL);
      span(armR, points.shR, points.handR);
      span(legL, points.hipL, points.footL);
      span(legR, points.hipR, points.footR);
      span(torso, points.pelvis, points.neck);
      forward.crossVectors(right.subVectors(points.shR, points.shL), up).normalize();
      torso.quaternion.setFromRotationMatrix(basis.makeBasis(right.crossVectors(up, forward), up, forward));
      head.position.copy(points.head);
    },
    dispose() {
      for (const { geometry } of meshes) geometry.dispose();
    },
  };
}

/** Stretches a box of unit height between two points, and leaves their direction in `up`. */
function span(box: Mesh, from: V, to: V): void {
  const length = up.subVectors(to, from).length();
  box.position.lerpVectors(from, to, 0.5);
  box.scale.y = length;
  if (length > 0) box.quaternion.setFromUnitVectors(UP, up.divideScalar(length));
}
