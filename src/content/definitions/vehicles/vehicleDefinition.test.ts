import { expect, it } from 'vitest';
import { VEHICLES } from '#content/stock/vehicles.ts';
import { inspectVehicleModel } from './inspectVehicleModel.ts';
import { vehicleDefinition } from './vehicleDefinition.ts';
import { VEHICLE_KINDS_SUPPORTED } from './vehicleSchema.ts';

const model = { apiVersion: 1, url: 'car.glb' };
const wheel = { position: [1, 0.4, 1], radius: 0.4, visualPart: 'wheel' };
const parts = { wheel: { nodes: ['Wheel'] } };
const car = { kind: 'car', rig: { parts, anchors: { gun: {} } }, physics: { wheels: [wheel, wheel] } };
const gun = { kind: 'hitscan', interval: 1, magazine: 5, damage: 1, range: 9, from: 'gun' };
const withParts = (more: object) => ({ rig: { parts: { ...parts, ...more } } });

it("gives a car its own defaults over the tank's row", () => {
  expect(vehicleDefinition({ ...car, label: 'Buggy', weapons: { gun } })).toMatchObject({
    name: 'Buggy',
    mass: 1400,
    maxSpeed: 32,
    health: 1400,
    bulletMult: 0.12,
    seats: [{ name: 'Driver', role: 'driver', weapons: [] }],
    physics: {
      brake: 180,
      steeringAngle: 0.55,
      wheels: [{ steering: false, driven: true, braked: true }, {}],
    },
    weapons: { gun: { spread: 0 } },
    access: { teamOnly: false },
  });
  expect(vehicleDefinition(car).physics).not.toHaveProperty('suspension.halfTrack');
});

it('gives each part an axis that suits it', () => {
  const { rig } = vehicleDefinition({
    ...car,
    ...withParts({ turret: { nodes: ['Turret'] }, propeller: { nodes: ['Blades'] } }),
  });
  expect(Object.values(rig.parts).map(({ axis }) => axis)).toEqual([
    [1, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
  ]);
});

it('merges physics sub-blocks field by field', () => {
  expect(vehicleDefinition({ kind: 'plane', physics: { aero: { thrust: 5 } } }).physics).toEqual({
    ...VEHICLES.jet.physics,
    aero: { ...VEHICLES.jet.physics.aero, thrust: 5 },
  });
});

it.each(VEHICLE_KINDS_SUPPORTED)('normalises a %s once and for all, without touching its input', (kind) => {
  const input = { ...car, kind };
  const before = structuredClone(input);
  const once = vehicleDefinition(input);
  expect(input).toEqual(before);
  expect(vehicleDefinition(once)).toEqual(once);
  expect(once).not.toHaveProperty('model');
});

it('accepts a pair of pods as the muzzle of stock rockets', () => {
  const heli = { kind: 'heli', model, seats: [{ weapons: ['heliRockets'] }] };
  expect(vehicleDefinition({ ...heli, rig: { anchors: { podL: {}, podR: {} } } }).name).toBe('heli');
  expect(() => vehicleDefinition({ ...heli, rig: { anchors: { podL: {} } } })).toThrow(
    'Choose a muzzle anchor for mounted weapon: heliRockets',
  );
});

it.each([
  [{ mass: Number.NaN }, 'Expected finite, acyclic JSON data'],
  [{ apiVersion: 2 }, 'Unsupported vehicle definition API version'],
  [{ kind: 'toString' }, 'Choose a supported vehicle kind'],
  [{ name: '  ' }, 'Give the vehicle a name'],
  [{ mass: 0, health: 0 }, 'Invalid vehicle mass'],
  [{ radius: -1 }, 'Invalid radius'],
  [{ model: { ...model, scale: 0 } }, 'Invalid object model scale'],
  [withParts({ root: parts.wheel }), 'Invalid vehicle part ID'],
  [withParts({ door: null }), 'Choose model objects for door'],
  [withParts({ door: { nodes: ['Door'], parent: 'door' } }), 'Vehicle part hierarchy is invalid'],
  [withParts({ door: { nodes: ['Door'], parent: 'toString' } }), 'Vehicle part hierarchy is invalid'],
  [withParts({ door: parts.wheel }), 'Model object is assigned to multiple moving parts: Wheel'],
  [withParts({ door: { nodes: ['Door'], axis: [0, 0, 0] } }), 'Part rotation axis must not be zero'],
  [{ rig: { parts, anchors: { eye: { part: 'door' } } } }, 'Invalid vehicle anchor'],
  [{ seats: Array(33).fill({}) }, 'A vehicle needs 1–32 seats'],
  [{ kind: 'boat', seats: [{ pos: [0, 0, 0] }] }, 'Invalid boat boarding point'],
  [{ hitBoxes: [null] }, 'Invalid collision position'],
  [{ physics: { suspension: { grip: 'high' } } }, 'Invalid suspension grip'],
  [{ seats: [{ weapons: ['valueOf'] }] }, 'Unknown mounted weapon: valueOf'],
  [{ physics: { wheels: [wheel] } }, 'Configure 2–24 vehicle wheels'],
  [
    { physics: { wheels: [wheel, { ...wheel, visualPart: 'door' }] } },
    'Assign a moving model part to each wheel',
  ],
  [{ physics: {} }, 'Wheeled vehicles need wheel configuration'],
  [{ requiredParts: ['turret'] }, 'Missing required moving part: turret'],
  [{ weapons: { gun: 3 } }, 'Invalid mounted weapon: gun'],
  [{ weapons: { gun: { ...gun, kind: 'shell', speed: 1 } } }, 'Invalid projectile damage'],
  [{ weapons: { gun: { ...gun, from: 'pods' } } }, 'Choose a muzzle anchor for mounted weapon: gun'],
  [{ exit: { maxSpeed: 1001 } }, 'Invalid exit speed'],
])('refuses %j', (change, message) => {
  expect(() => vehicleDefinition({ ...car, ...change })).toThrow(new Error(message));
});

it('reports missing, ambiguous and empty model objects, and survives cycles', () => {
  const nodes = [
    { name: 'a', children: [1] },
    { mesh: 0 },
    { name: 'b' },
    { name: 'b' },
    { name: 'c', children: [4] },
  ];
  const meshes = [{ primitives: [{ attributes: { POSITION: 0 } }] }];
  const rig = { parts: { all: { nodes: ['a', 'b', 'c', 'd'] } } };
  expect(inspectVehicleModel({ nodes, meshes }, { rig }).errors).toEqual([
    'Model object name must be unique: b',
    'Moving part has no visible geometry: c',
    'Missing model object for all: d',
  ]);
  expect(inspectVehicleModel({}).errors).toEqual([
    'The model has no named objects',
    'The model has no visible geometry',
  ]);
});
