// Edits of one control that carry over to others.
import { QUARTER_TURN } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { Euler, MathUtils, Quaternion } from '#scene/three.ts';
import { impactLevel, type ObjectForm, vectorFields } from './objectForm.ts';
import { readRotation, readVector } from './readForm.ts';

export const UP = new V(0, 1, 0);

/** Returns the form after an edit. */
export function editForm(form: ObjectForm, edit: Partial<ObjectForm>, hasModel: boolean): ObjectForm {
  const { 'impact-level': level, 'release-impact': force } = edit;
  const isDeep = Number(form['size-z']) > Number(form['size-x']);
  return {
    ...form,
    ...(level !== undefined && level !== 'custom' && { 'release-impact': level }),
    ...(force !== undefined && { 'impact-level': impactLevel(Number(force)) }),
    ...(edit['has-door'] && { 'physics-mode': 'fixed' }),
    ...(edit['has-door'] && hasModel && isDeep && quarterTurn(form)),
    ...edit,
  };
}

/** Turns the model about the vertical axis, so that a door leaf's width lies along X. */
function quarterTurn(form: ObjectForm): Partial<ObjectForm> {
  const turn = new Quaternion().setFromAxisAngle(UP, QUARTER_TURN);
  const rotation = new Quaternion().setFromEuler(new Euler(...readRotation(form))).premultiply(turn);
  const { x, y, z } = new Euler().setFromQuaternion(rotation);
  return {
    'size-x': form['size-z'],
    'size-z': form['size-x'],
    ...vectorFields('model-r', [x, y, z].map(MathUtils.radToDeg)),
    ...vectorFields('model-', new V(...readVector(form, 'model-')).applyQuaternion(turn).toArray()),
  };
}
