// The scene nodes of vehicles and boats: adding, transforming and releasing them.
import type { VehicleNodes } from '#content/stock/vehicleRigNodes.ts';
import { V } from '#core/vector.ts';
import { Mesh, type Object3D, Quaternion } from '#scene/three.ts';
import type { HullModel } from './vehicleState.ts';

const inverse = new Quaternion();
const turn = new Quaternion();
const unitAxis = new V();

/** Adds a model to the scene, with Euler angles in the order heading, pitch, roll. */
export function mountModel(scene: Object3D, model: VehicleNodes<Object3D> & Partial<HullModel>): HullModel {
  const { group, parts, anchors, sharedGeometry = false, ownedMaterials = new Set() } = model;
  group.rotation.order = 'YXZ';
  scene.add(group);
  return { group, parts, anchors, sharedGeometry, ownedMaterials };
}

export function enableShadows(group: Object3D): void {
  group.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    node.castShadow = true;
    node.receiveShadow = true;
  });
}

/** Removes the model from the scene and frees what it owns. */
export function releaseModel({ group, sharedGeometry, ownedMaterials }: HullModel): void {
  group.removeFromParent();
  if (!sharedGeometry) {
    group.traverse((node) => {
      if (node instanceof Mesh) node.geometry.dispose();
    });
  }
  for (const material of ownedMaterials) material.dispose();
  ownedMaterials.clear();
}

/** A root node, or where it was. */
export type HullPlacement = Pick<Object3D, 'position' | 'quaternion'>;

/** Cheaper than `worldToLocal`, which inverts a matrix per call: the root is an unscaled child of the scene. */
export const toHullSpace = ({ position, quaternion }: HullPlacement, point: V, out: V): V =>
  out.subVectors(point, position).applyQuaternion(inverse.copy(quaternion).conjugate());

export const fromHullSpace = ({ position, quaternion }: HullPlacement, local: V, out: V): V =>
  out.copy(local).applyQuaternion(quaternion).add(position);

/** Sets a part to its rest orientation followed by a rotation about an axis of its own. */
export function turnFromRest(part: Object3D, rest: Quaternion, axis: readonly number[], angle: number): void {
  turn.setFromAxisAngle(unitAxis.fromArray(axis).normalize(), angle);
  part.quaternion.multiplyQuaternions(rest, turn);
}
