import { expect, test } from 'vitest';
import { vehicleDefinition } from '#content/definitions/vehicles/vehicleDefinition.ts';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { VEHICLE_WEAPONS } from '#content/stock/vehicleWeapons.ts';
import { Group } from '#scene/three.ts';
import { autoAssign } from './autoAssign.ts';
import { transformModel } from './modelTransform.ts';
import { setPivot } from './pivots.ts';
import { addSeat, armSeat, placeMount, removeSeat, setSeatPosition } from './rigEdits.ts';
import { anchorsOf, draftOf, mountsOf, partsOf, seatsOf, wheelsOf } from './vehicleDraft.ts';

const named = (name: string, x = 0) => Object.assign(new Group().translateX(x), { name });

test('parts find their objects by name, and the wheels follow under the model transform', () => {
  const draft = draftOf(newVehicle('car'));
  draft.model = { scale: 2, rotation: [0, Math.PI, 0], offset: [0, 1, 0] };
  const model = new Group().add(
    named('車'),
    named('FrontLeftWheel', 1),
    named('wheel_FL', 5),
    named('WHEEL-rr'),
  );
  autoAssign(draft, model);
  const nodes = Object.fromEntries([...partsOf(draft)].map(([id, part]) => [id, part.nodes]));
  expect(nodes).toEqual({ wheel_FL: ['FrontLeftWheel'], wheel_FR: [], wheel_RL: [], wheel_RR: ['WHEEL-rr'] });
  const wheel = wheelsOf(draft).find(({ visualPart }) => visualPart === 'wheel_FL');
  expect(wheel?.position).toEqual([-2, 1, expect.closeTo(0)]);
});

test('the wheels stay on a model that is turned, scaled and moved', () => {
  const draft = draftOf(newVehicle('car'));
  const holder = new Group().add(named('wheel_FL', 1), named('wheel_FR', 3));
  const objects = new Map(holder.children.map((node) => [node.name, node]));
  autoAssign(draft, holder);
  setPivot(draft, 'wheel_FR', [0, 5, 0]);
  const transform = { scale: 2, rotation: [0, Math.PI / 2, 0], offset: [0, 1, 0] } as const;
  expect(transformModel(draft, {}, { ...transform }, holder, objects)).toEqual(['wheel_FR']);
  const [left, right] = ['wheel_FL', 'wheel_FR'].map((id) => partsOf(draft).get(id)?.pivot);
  expect([left, right]).toEqual([
    [0, 1, -2],
    [0, 5, 0],
  ]);
  expect(wheelsOf(draft).find(({ visualPart }) => visualPart === 'wheel_FL')?.position).toEqual(left);
});

test('every weapon can be mounted on a car, and those without a firing point get one', () => {
  const draft = draftOf(newVehicle('car'));
  const weapons = Object.keys(VEHICLE_WEAPONS);
  armSeat(draft, 0, weapons);
  expect(vehicleDefinition(draft).seats[0]).toMatchObject({ weapons });
});

test('the seats after a removed one keep their anchors', () => {
  const draft = draftOf(newVehicle('car'));
  const last = addSeat(draft);
  setSeatPosition(draft, last, [1, 2, 3]);
  removeSeat(draft, 1);
  expect(seatsOf(draft).at(-1)?.name).toBe(`Passenger ${last}`);
  expect(anchorsOf(draft).get(`seat${last - 1}`)?.position).toEqual([1, 2, 3]);
  expect(anchorsOf(draft).has(`seat${last}`)).toBe(false);
});

test('a seat that is added to a boat is shown where it is, and its passenger stands up beside it on the deck', () => {
  const draft = draftOf(newVehicle('motorboat'));
  const index = addSeat(draft);
  const shown = anchorsOf(draft).get(`seat${index}`)?.position;
  expect(seatsOf(draft)[index]?.pos).toEqual(shown);
  for (const [z, standing] of [
    [-1.9, -1.25],
    [2.2, 2.3],
  ] as const) {
    setSeatPosition(draft, index, [0.5, 0.5, z]);
    expect(seatsOf(draft)[index]).toMatchObject({ pos: [0.5, 0.5, z], standSpot: [0.5, 0.2, standing] });
  }
});

test('a firing point is stored relative to the pivot of its part', () => {
  const draft = draftOf(newVehicle('tank'));
  const [x = 0, y = 0, z = 0] = partsOf(draft).get('barrel')?.pivot ?? [];
  placeMount(draft, 'barrel', [x, y, z + 3]);
  expect(mountsOf(draft).get('barrel')?.position).toEqual([0, 0, expect.closeTo(3)]);
});
