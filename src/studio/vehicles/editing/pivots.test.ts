import { expect, test } from 'vitest';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { BoxGeometry, CylinderGeometry, Group, Mesh, type Object3D } from '#scene/three.ts';
import { assignObjects, keepPivots } from './pivots.ts';
import { draftOf, partsOf, wheelsOf } from './vehicleDraft.ts';

/** An object whose origin is that of the scene. */
function objectAt(name: string, size: Vector3Tuple, middle: Vector3Tuple, ...carried: Mesh[]): Mesh {
  const mesh = new Mesh(new BoxGeometry(...size).translate(...middle));
  return Object.assign(mesh.add(...carried), { name });
}

const near = (point: Vector3Tuple) => point.map((value) => expect.closeTo(value, 5));

test('a tank whose objects share one origin turns its turret and guns where they are', () => {
  const draft = draftOf(newVehicle('tank'));
  const [gun, pintle] = [
    objectAt('Gun', [0.2, 0.2, 3.6], [0, 2, 2.6]),
    objectAt('MG', [0.1, 0.1, 1], [0.6, 2.5, 0]),
  ];
  const turret = objectAt('Top', [2, 0.8, 2.4], [0, 1.9, -0.4], gun, pintle);
  const objects = new Map([turret, gun, pintle].map((object) => [object.name, object]));
  for (const [part, name] of Object.entries({ turret: 'Top', barrel: 'Gun', mg: 'MG' }))
    assignObjects(draft, part, [name], objects);
  const pivots = ['turret', 'barrel', 'mg'].map((id) => partsOf(draft).get(id)?.pivot);
  expect(pivots).toEqual([near([0, 1.9, -0.4]), near([0, 2, 0.8]), near([0.6, 2.5, 0])]);
});

test('a wheel of many vertices gets its exact radius', () => {
  const draft = draftOf(newVehicle('car'));
  const tyre = new Mesh(new CylinderGeometry(0.37, 0.37, 0.25, 24, 1050, true).rotateZ(Math.PI / 2));
  assignObjects(draft, 'wheel_FL', ['Tyre'], new Map([['Tyre', tyre]]));
  expect(wheelsOf(draft).find(({ visualPart }) => visualPart === 'wheel_FL')?.radius).toBeCloseTo(0.37, 5);
});

test('a wheel of several objects, mirrored and in groups, is measured without the parts that it carries', () => {
  const draft = draftOf(newVehicle('car'));
  const hub = new Group();
  const tyre = new Mesh(new CylinderGeometry(1, 1, 0.5, 24).rotateZ(Math.PI / 2));
  const carried = objectAt('Body', [2, 3, 4], [0, 1, 0]);
  hub.add(new Group().add(tyre), carried).scale.set(-0.4, 0.4, 0.4);
  const rim = objectAt('Rim', [0.1, 0.3, 0.3], [0, 0, 0]);
  new Group().add(hub, rim).updateMatrixWorld(true);
  const objects = new Map<string, Object3D>(Object.entries({ Hub: hub, Rim: rim, Body: carried }));
  const [other = ''] = [...partsOf(draft).keys()].filter((id) => !id.startsWith('wheel_F'));
  assignObjects(draft, other, ['Body'], objects);
  assignObjects(draft, 'wheel_FL', ['Hub', 'Rim'], objects);
  expect(wheelsOf(draft).find(({ visualPart }) => visualPart === 'wheel_FL')?.radius).toBeCloseTo(0.4, 5);
});

test('a gun that stands above its pivot takes it along when the model grows', () => {
  const draft = draftOf(newVehicle('tank'));
  const gun = objectAt('mg', [0.1, 0.1, 1], [0, 0.4, 0]);
  gun.position.set(0.65, 2.45, -0.35);
  keepPivots(draft, new Map([['mg', gun]]), () => {
    gun.position.multiplyScalar(2);
    gun.scale.setScalar(2);
  });
  expect(partsOf(draft).get('mg')?.pivot).toEqual([1.3, 4.9, -0.7]);
});

test('a barrel keeps its own origin, inside the turret', () => {
  const draft = draftOf(newVehicle('tank'));
  const gun = objectAt('Gun', [0.2, 0.2, 3.6], [0, 0, 2.5]);
  gun.position.set(0, 2, 0.1);
  assignObjects(draft, 'barrel', ['Gun'], new Map([['Gun', gun]]));
  expect(partsOf(draft).get('barrel')?.pivot).toEqual([0, 2, 0.1]);
});

test.each([2, 3])(
  'a tail rotor with %d blades turns about its axis, although its origin is that of the scene',
  (count) => {
    const draft = draftOf(newVehicle('heli'));
    const blades = Array.from(
      { length: count },
      (_, n) =>
        new Mesh(
          new BoxGeometry(0.1, 0.6, 0.1)
            .translate(0, 0.3, 0)
            .rotateX((2 * Math.PI * n) / count)
            .translate(0.3, 2, -6),
        ),
    );
    const rotor = new Group().add(...blades);
    assignObjects(draft, 'tailRotor', ['Fan'], new Map([['Fan', rotor]]));
    expect(partsOf(draft).get('tailRotor')?.pivot).toEqual(near([0.3, 2, -6]));
  },
);
