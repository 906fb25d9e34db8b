import { beforeEach, expect, it, vi } from 'vitest';
import { V } from '#core/vector.ts';
import type { VehicleContext, VehicleController } from '../../controls/vehicleController.ts';
import type { Vehicle } from '../base/vehicle.ts';
import { assignVehicleController } from '../dynamics/assignVehicleController.ts';
import type { DynamicVehicles } from '../dynamics/dynamicVehicles.ts';
import { openGround } from '../testing/openGround.ts';
import type { ProvingGround } from '../testing/provingGround.ts';

const STEP = 1 / 60;
/** Kilograms. */
const MASS = 1400;

let world: ProvingGround;
let car: Vehicle;

beforeEach(async () => {
  world = await openGround();
  car = world.spawn('test.car');
});

function define(id: string, callbacks: Partial<VehicleController>): string {
  world.controls.define('vehicles', id, { apiVersion: 1, step() {}, ...callbacks }, 'test');
  return id;
}
const entryOf = (vehicle: Vehicle) => (world.physics!.dynamicVehicles as DynamicVehicles).ensure(vehicle);
const repeat = (times: number, action: () => unknown): void => void Array.from({ length: times }, action);

it.each<[string, (context: VehicleContext) => unknown]>([
  [
    'no fuel',
    () => {
      throw new Error('no fuel');
    },
  ],
  [
    'Vehicle callbacks must be synchronous',
    async () => {
      throw new Error('late');
    },
  ],
  ['Vehicle impulse limit exceeded', ({ impulse }) => repeat(128, () => impulse([1, 0, 0]))],
  ['Vehicle impulse budget exceeded', ({ impulse }) => impulse([491 * MASS, 0, 0])],
  ['Vehicle torque budget exceeded', ({ torqueImpulse }) => torqueImpulse([0, 0, 1e6])],
  ['Vehicle impulse point exceeds 100m', ({ force }) => force([1, 0, 0], [0, 101, 0])],
  ['Vehicle query limit exceeded', ({ altitude }) => repeat(65, altitude)],
  ['Invalid vehicle vector', ({ torque }) => torque([0, Number.NaN, 0])],
  ['Invalid vehicle rotation', ({ attitude }) => attitude([0, 0, 0, 0])],
  ['Invalid vehicle attitude assist', ({ attitude }) => attitude([0, 0, 0, 1], { authority: 2 })],
  ['Invalid floor query', ({ groundHeight }) => groundHeight(0, 0, Infinity)],
  ['Invalid water query', ({ waveHeight }) => waveHeight(0, Number.NaN)],
  ['Invalid vehicle ray range', ({ ray }) => ray([0, 0, 0], [0, 1, 0], 2001)],
  ['Invalid vehicle ray', ({ ray }) => ray([0, 0, 0], [0, 0, 0], 1)],
  ['Invalid wheel setting', ({ suspension }) => suspension?.wheel(1, { steering: 1, brake: -1 })],
  ['Invalid suspension wheel', ({ suspension }) => suspension?.connection(4)],
  ['Suspension can step only once per callback', ({ suspension }) => suspension?.step()],
  ['Unknown vehicle status: fuel', ({ report }) => report({ fuel: 1 } as never)],
  ['Invalid vehicle status: throttle', ({ report }) => report({ throttle: 1.2 })],
  [
    'Controller state must be a JSON object up to 4096 characters',
    ({ memory }) => Object.assign(memory, { log: 'x'.repeat(4096) }),
  ],
])('a law that fails with "%s" is rolled back, logged once, and spares other vehicles', (message, fail) => {
  const tank = world.spawn('tank', 20);
  world.crew(tank, { moveY: 1 });
  car.vehicleController = define('bad', {
    create: () => ({ calls: 0 }),
    step(context) {
      context.memory.calls = 1;
      context.impulse([10 * MASS, 0, 0]);
      context.report({ warning: 'half done' });
      context.suspension?.wheel(0, { engineForce: 9000 });
      context.suspension?.step();
      return fail(context);
    },
  });
  world.pass(0.5);
  expect(world.problems.splice(0)).toEqual([`The vehicle controller bad failed: ${message}`]);
  expect([car.controllerState, car.warning, entryOf(car).wheels?.raw.wheelEngineForce(0)]).toEqual([
    { calls: 0 },
    undefined,
    0,
  ]);
  expect([car.vel.length() < 0.05, tank.vel.z > 1]).toEqual([true, true]);
});

it("a package's law reads copies, acts after it returns, and can't use its context later", () => {
  let kept: VehicleContext | undefined;
  const seen: unknown[] = [];
  world.crew(car, { moveY: 0.5 });
  car.vehicleController = define('hop', {
    step(context) {
      kept = context;
      Object.assign(context.definition, { maxSpeed: 0 });
      context.impulse([0, 5 * MASS, 0]);
      context.report({ throttle: 0.5 });
      const { definition, body, input, grounded, ray } = context;
      seen.push(
        definition.maxSpeed,
        body.velocity[1],
        input.moveY,
        grounded(),
        ray([0, 9, 0], [0, -2, 0], 20),
      );
    },
  });
  world.pass(STEP);
  expect(seen).toEqual([32, 0, 0.5, true, { distance: expect.closeTo(9) }]);
  expect([car.vel.y, car.throttle]).toEqual([expect.closeTo(4.8, 1), 0.5]);
  for (const use of [() => kept?.dt, () => kept?.impulse([0, 1, 0])])
    expect(use).toThrow('Vehicle context expired');
});

it("a package's law may remember what it read", () => {
  world.crew(car, { moveY: 0.5 });
  car.vehicleController = define('keep', {
    step: ({ memory, input, driver, vehicle, body }) => {
      Object.assign(memory, { input, driver, vehicle, body });
    },
  });
  world.pass(STEP);
  expect(car.controllerState).toMatchObject({ input: { moveY: 0.5 }, body: { mass: MASS } });
});

it("a package's law finds the roof below it, but not the one above", async () => {
  world = await openGround({ build: (kit) => kit.solid(0, 0, 20, 20, 0, 0, 6) });
  const heights: number[] = [];
  world.spawn('test.car', 15).vehicleController = define('look', {
    step: ({ groundHeight }) => heights.push(groundHeight(0, 0, 9), groundHeight(0, 0, 3)),
  });
  world.pass(STEP);
  expect(heights).toEqual([6, 0]);
});

it("what a package's law reads of the body stays as it was, and can't be changed", () => {
  const bodies: VehicleContext['body'][] = [];
  car.vehicleController = define('compare', {
    step(context) {
      const before = context.body;
      expect(context.body).toBe(before);
      context.suspension?.step();
      bodies.push(before, context.body);
    },
  });
  world.pass(2 * STEP);
  const speeds = bodies.map(({ velocity }) => velocity[1]);
  expect(new Set(speeds).size).toBe(4);
  expect(bodies.flatMap((body) => Object.values(body)).every(Object.isFrozen)).toBe(true);
});

it.each(['tank', 'heli', 'jet'])("the inertia of a %s is about the body's own axes", (type) => {
  const { body, inertia } = entryOf(world.spawn(type, 50, 50));
  const { m11, m22, m33 } = body.effectiveAngularInertia();
  expect([m11, m22, m33].map((moment, axis) => moment / inertia[axis]!)).toEqual(
    Array(3).fill(expect.closeTo(1)),
  );
});

it('an assignment disposes of the old controller and activates the new one, or changes nothing', () => {
  const log: string[] = [];
  const logging = (id: string) =>
    define(id, {
      create: () => ({ id }),
      activate: ({ memory, dt }) => log.push(`activate ${memory.id} ${dt}`),
      dispose: ({ memory }) => log.push(`dispose ${memory.id}`),
    });
  assignVehicleController(world, car, logging('a'), { id: 'prepared' });
  expect(log).toEqual([]);
  world.pass(STEP);
  assignVehicleController(world, car, logging('b'));
  expect(log).toEqual(['activate prepared 0', 'dispose prepared', 'activate b 0']);

  const broken = define('broken', { activate: ({ impulse }) => impulse(undefined as never) });
  expect(() => assignVehicleController(world, car, broken)).toThrow('Invalid vehicle vector');
  expect(() => assignVehicleController(world, car, 'heli')).toThrow(
    'Vehicle controller does not support car',
  );
  expect([car.vehicleController, entryOf(car).controller, car.controllerState]).toEqual([
    'b',
    'b',
    { id: 'b' },
  ]);
  car.destroy();
  expect(() => assignVehicleController(world, car, 'a')).toThrow('Vehicle does not belong to this round');
});

it('clearing frees every body, and then reports every failed dispose', () => {
  const dispose = vi.fn(() => {
    throw new Error('stuck');
  });
  world.modeClass = { controls: { vehicles: { car: define('sticky', { dispose }) } } } as never;
  world.spawn('test.car', 10);
  world.pass(STEP);
  expect(() => world.physics?.clear()).toThrow('stuck; stuck');
  expect([world.physics?.rw.bodies.len(), world.physics?.rw.vehicleControllers.size]).toEqual([0, 0]);
});

it('a law that removes its own vehicle leaves the engine sound', () => {
  car.vehicleController = define('vanish', {
    step({ impulse, suspension }) {
      impulse([0, 1, 0]);
      car.dispose();
      suspension?.step();
    },
  });
  const other = world.addVehicle('tank', 'red', 0, new V(20, 5, 0));
  world.pass(0.5);
  expect(world.problems.splice(0)).toEqual(['The vehicle controller vanish failed: Vehicle context expired']);
  expect(other.pos.y).toBeLessThan(4);
});
