import { expect, it } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { cloneData } from '#core/plainData.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import { fitWeaponToHands, type HoldReference, weaponAlignment, weaponHandFitStatus } from './handFit.ts';
import { nudgeHeldAlignment } from './heldAlignment.ts';
import { markWeaponDirection, setWeaponModelTransform } from './modelTransform.ts';
import { newWeapon } from './newWeapon.ts';

const near = (...values: number[]) => values.map((value) => expect.closeTo(value, 6));
const reference: HoldReference = {
  front: [0, 0.1, -0.3],
  rear: [0, 0.1, 0.2],
  primaryGrip: { position: [0, 0.01, 0], rotation: [0, 0, 0] },
};

function rifle(front?: Vector3Tuple, rear: Vector3Tuple = [0, 0, 0]) {
  const entry = newWeapon('rifle', ITEMS.rifle);
  entry.definition.weapon.sockets.optic = { position: [0, 1, 0], rotation: [0, 0, 0] };
  markWeaponDirection(entry, 'rear', rear);
  if (front) markWeaponDirection(entry, 'front', front);
  return entry;
}

it('moves markers with the mesh, about its offset, and leaves the hands', () => {
  const entry = rifle([0, 0, -1]);
  const { weapon } = entry.definition;
  const hand = cloneData(weapon.secondaryGrip);
  entry.model.offset = [0, 0, 1];
  setWeaponModelTransform(entry, { scale: 2, rotation: [0, Math.PI / 2, 0] });
  expect(entry.orientation).toEqual({ rear: near(-2, 0, 1), front: near(-4, 0, 1) });
  expect(weapon.emitters[0]?.direction).toEqual(near(-1, 0, 0));
  expect(weapon.sockets.optic).toEqual({ position: near(-2, 2, 1), rotation: near(0, Math.PI / 2, 0) });
  expect(weapon.secondaryGrip).toEqual(hand);
});

it.each<Vector3Tuple>([
  [0, 0, -1],
  [1, 0, 0],
  [0, 3, 0],
  [1, -2, 3],
])('fits a barrel along (%d, %d, %d) onto the reference span', (...front) => {
  const entry = fitWeaponToHands(rifle(front), reference);
  expect(entry.orientation).toEqual({ front: near(...reference.front), rear: near(...reference.rear) });
  expect(entry.model.scale).toBeCloseTo(0.5 / Math.hypot(...front));
  const { primaryGrip, secondaryGrip, sockets } = entry.definition.weapon;
  expect([primaryGrip, secondaryGrip]).toEqual([reference.primaryGrip, undefined]);
  // A level model stays upright.
  if (front[1] === 0) expect(sockets.optic?.position).toEqual(near(0, 0.6, 0.2));
});

it.each([
  [rifle(), reference, 'Mark the front and rear of the weapon first.'],
  [rifle([0, 0, 0]), reference, 'Front and rear must be different points'],
  [rifle([0, 0, -1]), { ...reference, front: [0, 0, 1] as Vector3Tuple }, 'Preset span must face forward'],
  [rifle([0, 0, -1e-4]), reference, 'Model size must be greater than zero and at most 1000'],
])('leaves the entry unchanged when fit %# is refused', (entry, target, message) => {
  const before = cloneData(entry);
  expect(() => fitWeaponToHands(entry, target)).toThrow(message);
  expect(entry).toEqual(before);
  expect(weaponHandFitStatus(entry).ok).toBe(!message.includes('rear'));
});

it('rolls about the aligned barrel', () => {
  const { rotation, inferredTop } = weaponAlignment(rifle([1, 0, 0]), 90);
  expect(new V(1, 0, 0).applyQuaternion(rotation).toArray()).toEqual(near(0, 0, -1));
  expect(new V(0, 1, 0).applyQuaternion(rotation).toArray()).toEqual(near(1, 0, 0));
  expect(inferredTop).toBe(true);
});

it('moves the hold, or the sight the other way', () => {
  const entry = rifle();
  const { weapon } = entry.definition;
  Object.assign(weapon, { scale: 2, sight: { position: [0, 0, 0], eyeRelief: 0.06 } });
  expect(nudgeHeldAlignment(entry, 'hip', 0, 0.1)).toBe('Normal hold');
  expect(nudgeHeldAlignment(entry, 'ads', 1, 0.1)).toBe('Sight alignment');
  nudgeHeldAlignment(entry, 'ads', 2, 0.05);
  expect(weapon).toMatchObject({
    hip: near(0.3, -0.2, -0.4),
    sight: { position: near(0, -0.05, 0), eyeRelief: 0.02 },
  });
  expect(() => nudgeHeldAlignment(entry, 'ads', 0, Number.NaN)).toThrow('Choose a held view');
});
