// Fits a marked model onto the span of a preset's own gun, so that the preset's hand pose holds it.
import { MathUtils, Matrix4, Quaternion } from 'three';
import { assert } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { anglesOf, quaternionOf, vectorOf } from './gunSpace.ts';
import { setWeaponModelTransform } from './modelTransform.ts';
import { type Grip, modelPlacement, type WeaponEntry } from './weaponProject.ts';

/** A preset's own gun in gun space: the ends of its span, and its hands. */
export interface HoldReference {
  readonly front: Vector3Tuple;
  readonly rear: Vector3Tuple;
  readonly primaryGrip: Grip;
  readonly secondaryGrip?: Grip;
}

const MIN_LENGTH = 1e-5;
const MIN_LENGTH_SQUARED = 1e-10;

function markedSpan(
  { orientation }: Pick<WeaponEntry, 'orientation'>,
  unmarked: string,
): { rear: V; span: V } {
  assert(orientation?.front && orientation.rear, unmarked);
  const front = vectorOf(orientation.front, 'Front');
  const rear = vectorOf(orientation.rear, 'Rear');
  const span = front.sub(rear);
  assert(span.lengthSq() >= MIN_LENGTH_SQUARED, 'Front and rear must be different points');
  return { rear, span };
}

const fittedSpan = (entry: WeaponEntry) => markedSpan(entry, 'Mark the front and rear of the weapon first.');

/** Whether `fitWeaponToHands` has the marks that it needs. */
export function weaponHandFitStatus(entry: WeaponEntry): { ok: boolean; reason: string } {
  try {
    fittedSpan(entry);
    return { ok: true, reason: 'Ready to align the model to the preset’s existing hands.' };
  } catch (failure) {
    return { ok: false, reason: reasonOf(failure) };
  }
}

/** The rotation that turns the marked barrel onto −z and its top onto +y, followed by a roll about the barrel. */
export function weaponAlignment(
  entry: Pick<WeaponEntry, 'orientation'>,
  rollDegrees = 0,
): { rotation: Quaternion; rear: V; inferredTop: boolean } {
  const { rear, span } = markedSpan(entry, 'Mark the front and rear of the barrel first');
  const top = entry.orientation?.top;
  const forward = span.normalize();
  const up = (top ? vectorOf(top, 'Top').sub(rear) : new V(0, 1, 0)).projectOnPlane(forward);
  if (up.lengthSq() < MIN_LENGTH_SQUARED) {
    assert(!top, 'Mark the top above the barrel, not on the front-to-rear line');
    up.set(0, 0, 1).projectOnPlane(forward);
  }
  const right = new V().crossVectors(forward, up.normalize()).normalize();
  up.crossVectors(right, forward).normalize();
  assert(Number.isFinite(rollDegrees), 'Roll adjustment must be finite');
  const roll = new Quaternion().setFromAxisAngle(new V(0, 0, -1), MathUtils.degToRad(rollDegrees));
  const basis = new Matrix4().makeBasis(right, up, forward.negate());
  const rotation = new Quaternion().setFromRotationMatrix(basis).invert().premultiply(roll);
  return { rotation, rear, inferredTop: !top };
}

function referenceSpan(reference: HoldReference): { rear: V; span: V } {
  const front = vectorOf(reference.front, 'Preset front');
  const rear = vectorOf(reference.rear, 'Preset rear');
  for (const grip of [reference.primaryGrip, reference.secondaryGrip]) {
    if (!grip) continue;
    vectorOf(grip.position, 'Preset hand position');
    vectorOf(grip.rotation, 'Preset hand rotation');
  }
  assert(reference.primaryGrip, 'Preset needs its existing hand pose');
  const span = front.sub(rear);
  assert(span.length() >= MIN_LENGTH && span.z < 0, 'Preset span must face forward');
  return { rear, span };
}

/**
 * Moves, turns and scales the model so that its marks land on the reference's ends, and its `top` up; by default, that is
 * the +y side of its file. Throws before anything changes.
 */
export function fitWeaponToHands(entry: WeaponEntry, reference: HoldReference, top?: V): WeaponEntry {
  const { rear, span } = fittedSpan(entry);
  const target = referenceSpan(reference);
  const { scale, rotation, offset } = modelPlacement(entry.model);
  const current = quaternionOf(rotation, 'Model rotation');
  const up = top?.clone() ?? new V(0, 1, 0).applyQuaternion(current);
  if (up.clone().cross(span).lengthSq() < MIN_LENGTH_SQUARED) up.set(0, 0, 1).applyQuaternion(current);
  const marked = weaponAlignment({ orientation: { ...entry.orientation, top: up.add(rear).toArray() } });
  const preset = weaponAlignment({ orientation: { front: reference.front, rear: reference.rear } });
  const turn = preset.rotation.invert().multiply(marked.rotation);
  const factor = target.span.length() / span.length();
  const fromRear = vectorOf(offset, 'Model offset').sub(rear).multiplyScalar(factor);
  setWeaponModelTransform(entry, {
    scale: scale * factor,
    rotation: anglesOf(current.premultiply(turn)),
    offset: fromRear.applyQuaternion(turn).add(target.rear).toArray(),
  });

  const { weapon } = entry.definition;
  weapon.primaryGrip = cloneData(reference.primaryGrip);
  if (reference.secondaryGrip) weapon.secondaryGrip = cloneData(reference.secondaryGrip);
  else delete weapon.secondaryGrip;
  // Older projects kept the hands' places on the model.
  Reflect.deleteProperty(entry, 'gripMarks');
  return entry;
}
