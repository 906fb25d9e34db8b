import { anglesOf, quaternionOf, vectorOf } from '#content/projects/weapons/gunSpace.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { placeModel } from './placeModel.ts';
import { editPoint, selectedPoint } from './points.ts';

export type TurnTarget = 'model' | 'point';
export type AxisName = 'x' | 'y' | 'z';

/** Turns the model or the selected point by 90° about an axis of gun space. */
export function quarterTurn(
  workshop: WeaponWorkshop,
  target: TurnTarget,
  axis: AxisName,
  sign: 1 | -1,
): void {
  const turn = new Quaternion().setFromAxisAngle(Object.assign(new V(), { [axis]: 1 }), (sign * Math.PI) / 2);
  const turned = (angles: Vector3Tuple | undefined, label: string): Vector3Tuple =>
    anglesOf(quaternionOf(angles ?? [0, 0, 0], label).premultiply(turn));
  const { kind, record } = selectedPoint(workshop);
  if (target === 'model') {
    placeModel(workshop, { rotation: turned(workshop.current.model.rotation, 'Model rotation') });
  } else if (kind === 'sight') {
    workshop.page.note(
      'A sight point has no rotation. Move it onto the sight; the engine squares the gun up while aiming.',
    );
  } else if (kind === 'muzzle') {
    const { x, y, z } = vectorOf(record.direction ?? [0, 0, -1], 'Barrel direction').applyQuaternion(turn);
    editPoint(workshop, { direction: [withoutNoise(x), withoutNoise(y), withoutNoise(z)] });
  } else {
    editPoint(workshop, { rotation: turned(record.rotation, 'Marker rotation') });
  }
}

const withoutNoise = (value: number): number => (Math.abs(value) < 1e-10 ? 0 : Number(value.toPrecision(15)));
