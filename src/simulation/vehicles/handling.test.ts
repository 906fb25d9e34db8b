import { describe, expect, it } from 'vitest';
import { applyBehaviorSettings } from '#content/projects/objects/applyBehaviorSettings.ts';
import { BREAKAWAY_SIGN, GAS_CANISTER } from '#content/projects/objects/presetDefinitions.ts';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { fieldsOf } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Kit } from '../map/kit.ts';
import { createJoint } from '../objects/physics/joints.ts';
import { kitMap } from '../testing/kitMap.ts';
import type { Boat } from './boat/boat.ts';
import type { Jet } from './kinds/jet.ts';
import { measureHandling } from './testing/handling.ts';
import { openGround } from './testing/openGround.ts';

/** A wall across the way, 0.2 m thick. */
const wallAt = (z: number) => (kit: Kit) => void kit.solid(0, z, 60, 0.2, 0, 0, 200);

it.each([
  // With physics, drag keeps every kind below its table row.
  ['test.car', true, 30.9, 0, 1.2],
  ['test.apc', true, 21.2, 0, 0.6],
  ['tank', true, 10.7, 0, 0.3],
  ['heli', true, 21.6, 9.5, 1.5],
  ['jet', true, 85, 27, 0.5],
  ['test.plane', true, 56, 17, 0.9],
  ['rowboat', true, 7.1, 0, 0.4],
  ['test.car', false, 32, 0, 1.8],
  ['tank', false, 11, 0, 0.96],
  ['heli', false, 34, 10, 1.6],
  ['jet', false, 105, 36, 1.1],
  ['rowboat', false, 8, 0, 0.9],
])(
  '%s (physics: %s) reaches %d m/s, climbs %d m/s and turns right at %d rad/s',
  async (type, physics, ...expected) => {
    const { speed, climb, turn, survived, problems } = await measureHandling(type, physics);
    expect([survived, problems]).toEqual([true, []]);
    for (const [index, measured] of [speed, climb, turn].entries()) {
      expect(Math.abs(measured - expected[index]!)).toBeLessThanOrEqual(0.1 * expected[index]!);
    }
  },
);

describe('with physics', () => {
  it('a negative suspension travel leaves the physics engine running', async () => {
    const world = await openGround();
    const { physics } = newVehicle('car').definition;
    const car = world.spawn(
      world.defineVehicle('odd', 'car', { physics: { ...fieldsOf(physics), suspension: { travel: -1 } } }),
    );
    world.crew(car, { moveY: 1 });
    world.pass(2);
    expect(car.pos.z).toBeGreaterThan(2);
  });

  it.each([
    ['stands on it', 0],
    ['runs over somebody', 30],
  ])('a body does not slow down a car that %s', async (_, away) => {
    const world = await openGround();
    const character = world.character(0, away);
    if (away === 0) character.die();
    world.pass(4);
    const car = world.spawn('test.car');
    world.crew(car, { moveY: 1 });
    world.pass(7);
    expect([character.alive, car.vel.z > 25]).toEqual([false, true]);
  });

  it('who is run over falls, and is not carried along at the bonnet', async () => {
    const world = await openGround();
    const hitBoxes = [
      { x: 0, y: 0.6, z: 0, w: 2, h: 0.6, l: 5 },
      { x: 0, y: 1.05, z: 1.9, w: 1.9, h: 0.3, l: 1.2 },
    ];
    const victim = world.character(0, 15);
    world.crew(world.spawn(world.defineVehicle('saloon', 'car', { hitBoxes })), { moveY: 1 });
    while (victim.alive) world.pass(0.1);
    world.pass(1);
    expect(victim.corpse?.body?.points.neck.y).toBeLessThan(0.5);
  });

  it('a car is not stopped by bodies beyond the limit of those that move', async () => {
    const world = await openGround();
    world.corpses.configure({ maxActiveBodies: 0 });
    world.character(0, 30).die();
    const car = world.spawn('test.car');
    world.crew(car, { moveY: 1 });
    world.pass(4);
    expect(car.vel.z).toBeGreaterThan(25);
  });

  it('a car brakes before it reverses', async () => {
    const world = await openGround();
    const car = world.spawn('test.car');
    const { input } = world.crew(car, { moveY: 1 });
    world.pass(2);
    const speed = car.vel.z;
    input.moveY = -1;
    world.pass(0.5);
    expect(speed - car.vel.z).toBeGreaterThan(5);
    world.pass(4);
    expect(car.vel.z).toBeCloseTo(-4.8, 0);
  });

  it('a car takes kerbs at top speed, and a thin wall stops it', async () => {
    const world = await openGround({
      build(kit) {
        for (let z = 200; z < 260; z += 12) kit.solid(0, z, 20, 5, 0, 0, 0.15);
        wallAt(300)(kit);
      },
    });
    const car = world.spawn('test.car');
    world.crew(car, { moveY: 1 });
    while (car.pos.z < 280 && world.time < 15) world.pass(0.1);
    expect([car.speed() > 29, car.health]).toEqual([true, 500]);
    world.pass(3);
    expect(car.pos.z).toBeLessThan(300);
    expect(car.health).toBeLessThan(430);
    expect(car.lastAttacker).toBeUndefined();
  });

  it.each([
    ['test.car', 'a wall', 28, 3],
    ['test.car', 'a bench', 20, 0.5],
    ['test.car', 'a step', 10, 0.33],
    ['test.pickup', 'a bench', 20, 0.4],
    ['test.apc', 'a wall', 20, 3],
    ['test.brisco-truck', 'a wall', 28, 3],
  ])('a %s that meets %s at %d m/s stays on its wheels', async (type, _obstacle, speed, height) => {
    // Half as wide as the car, so that it is also turned.
    const world = await openGround({ build: (kit) => void kit.solid(1.5, 20, 2, 0.6, 0, 0, height) });
    const car = world.spawn(type);
    world.crew(car, { moveY: 1 });
    world.pass(0.2);
    car.physicsBody?.setLinvel(new V(0, 0, speed), true);
    let highest = 0;
    while (world.time < 5) {
      world.pass(1 / 60);
      highest = Math.max(highest, car.pos.y);
    }
    expect([highest < 0.8, Math.abs(car.roll) < 0.1, car.health < car.maxHealth]).toEqual([true, true, true]);
  });

  it('a car drives on over a sign that breaks loose, also when it is hit off centre', async () => {
    const world = await openGround();
    const sign = world.objects.create(BREAKAWAY_SIGN, { position: [0.8, 0.95, 20] });
    const car = world.spawn('test.car');
    world.crew(car, { moveY: 1 });
    world.pass(0.2);
    car.physicsBody?.setLinvel(new V(0, 0, 25), true);
    world.pass(1.5);
    expect(world.objects.inspect(sign).released).toBe(true);
    expect([car.speed() > 20, Math.abs(car.heading) < 0.2, car.health]).toEqual([true, true, 500]);
  });

  it('a car is pushed back by what explodes when it is hit', async () => {
    const world = await openGround();
    const mine = applyBehaviorSettings(
      { ...GAS_CANISTER, physics: { mode: 'fixed', mass: 18 } },
      { collisionDamage: 100, explosion: true, explosionPush: 20_000, zeroOutcome: 'explode' },
    );
    world.objects.create(mine, { position: [0, 0.5, 10] });
    const car = world.spawn('test.car');
    world.pass(0.2);
    car.physicsBody?.setLinvel(new V(0, 0, 20), true);
    world.pass(0.6);
    expect(car.speed()).toBeLessThan(8);
  });

  it('a car scrapes along a wall that it steers into', async () => {
    const world = await openGround({ build: (kit) => void kit.solid(3, 80, 1, 400, 0, 0, 4) });
    const car = world.spawn('test.pickup');
    world.crew(car, { moveY: 1, moveX: -1 });
    world.pass(0.2);
    car.physicsBody?.setLinvel(new V(0, 0, 25), true);
    for (let n = 0; n < 50; n++) {
      world.pass(0.1);
      expect(Math.abs(car.roll)).toBeLessThan(0.3);
    }
  });

  it('a car does not catch on the joints of a wall that it scrapes along', async () => {
    const world = await openGround({
      build(kit) {
        for (let z = 0; z < 90; z += 3) kit.solid(2.5, z + 1.5, 0.2, 3, 0, 0, 1.1);
      },
    });
    const car = world.spawn('test.car', 0, 0, 0, 0.1);
    world.crew(car, { moveY: 0.6 });
    world.pass(0.2);
    car.physicsBody?.setLinvel(new V(2, 0, 20), true);
    world.pass(3);
    expect([car.speed() > 12, car.health]).toEqual([true, 500]);
  });

  it.each(['test.pickup', 'test.apc'])('a low wall beside a %s does not lift it', async (type) => {
    const world = await openGround({ build: (kit) => void kit.solid(8, 30, 1, 200, 0, 0, 0.8) });
    const heading = 0.17;
    const car = world.spawn(type, 0, 0, 0, heading);
    world.crew(car, { moveY: 1 });
    world.pass(0.2);
    car.physicsBody?.setLinvel(new V(Math.sin(heading), 0, Math.cos(heading)).multiplyScalar(14), true);
    for (let n = 0; n < 60; n++) {
      world.pass(0.1);
      expect([car.pos.y < 0.3, Math.abs(car.roll) < 0.2], `after ${world.time} s`).toEqual([true, true]);
    }
    expect(car.pos.x).toBeGreaterThan(5);
  });

  it.each([
    ['test.car', 0.57],
    ['test.brisco-truck', 0.45],
  ])('a %s understeers at full throttle, and turns at %d rad/s', async (type, rate) => {
    const world = await openGround();
    const car = world.spawn(type, 0, 0, -2000);
    const { input } = world.crew(car, { moveY: 1 });
    world.pass(10);
    input.moveX = -1;
    world.pass(1);
    const { heading } = car;
    world.pass(3);
    expect(Math.abs((car.heading - heading) / 3 / rate - 1)).toBeLessThan(0.1);
  });

  it.each(
    ['tank', 'test.tank', 'test.apc', 'test.brisco-truck'].flatMap((type) => [
      [type, 1, 0],
      [type, 1, 0.6],
      [type, -1, 0],
    ]),
  )('a %s (throttle %d, at a slant of %d) climbs a floor from beside it', async (type, throttle, slant) => {
    const world = await openGround({ build: (kit) => void kit.solid(0, 15, 200, 15, 0, 0, 0.2) });
    const vehicle = world.spawn(type, 0, 0, 3.5, throttle > 0 ? slant : Math.PI + slant);
    world.crew(vehicle, { moveY: throttle });
    while (vehicle.pos.z < 12 && world.time < 10) world.pass(0.1);
    expect([vehicle.pos.y, vehicle.speed() > 3]).toEqual([expect.closeTo(0.2, 1), true]);
    while (vehicle.pos.z < 30 && world.time < 20) world.pass(0.1);
    expect([vehicle.pos.y, vehicle.health]).toEqual([expect.closeTo(0, 1), vehicle.maxHealth]);
  });

  it('a car that is wedged between a crate and eaves gets out again', async () => {
    const world = await openGround({
      build: (kit) => {
        kit.solid(0, 19, 12, 10, 0, 2.2, 3);
        kit.solid(0, 17.2, 12, 3, 0, 0, 2.2);
      },
    });
    world.physics?.addProp('crate', new V(0, 0, 14));
    const car = world.spawn('test.car');
    const { input } = world.crew(car, { moveY: 1 });
    world.pass(4);
    input.moveY = -1;
    world.pass(5);
    expect(car.pos.z).toBeLessThan(9);
  });

  it('a car that falls at 100 m/s stays above the ground', async () => {
    const world = await openGround();
    const car = world.spawn('test.car', 0, 20);
    car.health = 1e6;
    world.pass(1 / 60);
    car.physicsBody?.setLinvel(new V(0, -100, 0), true);
    world.pass(2);
    expect(car.pos.y).toBeGreaterThan(-0.1);
  });

  it.each(['test.car', 'tank', 'heli', 'jet', 'test.plane'])(
    'a parked %s stays where it is',
    async (type) => {
      const world = await openGround();
      const vehicle = world.spawn(type, 0, 0, 0, 1);
      for (let n = 0; n < 100; n++) {
        world.pass(0.1);
        expect(vehicle.warning ?? '').toBe('');
      }
      expect(Math.hypot(vehicle.pos.x, vehicle.pos.z)).toBeLessThan(0.3);
      expect([vehicle.health, vehicle.canExit(), vehicle.heading]).toEqual([
        vehicle.maxHealth,
        true,
        expect.closeTo(1, 1),
      ]);
    },
  );

  it('a driver gets out of a car that has come to rest on a high wall, but not while it is carried', async () => {
    const world = await openGround({ build: (kit) => void kit.solid(0, 0, 6, 0.4, 0, 0, 5) });
    const car = world.spawn('test.car', 0, 5.5);
    const driver = world.crew(car);
    world.pass(1);
    expect(car.canExit()).toBe(false);
    world.pass(4);
    expect([car.pos.y > 4, car.canExit()]).toEqual([true, true]);
    car.gravityHeld = true;
    world.pass(3);
    expect(car.canExit()).toBe(false);
    car.gravityHeld = false;
    world.pass(3);
    expect(car.exit(driver)).toBe(true);
    expect(driver).toMatchObject({ state: 'ground', health: 100, pos: { y: 0 } });
  });

  it.each(['jet', 'heli'])('the pilot of a %s that lies on its back on two walls gets out', async (type) => {
    const world = await openGround({
      build: (kit) => [-2, 2].map((z) => kit.solid(0, z, 3, 0.3, 0, 0, 1.5)),
    });
    const aircraft = world.spawn(type);
    world.pass(0.1);
    aircraft.physicsBody?.setRotation({ x: 0, y: 0, z: 1, w: 0 }, true);
    aircraft.physicsBody?.setTranslation(new V(0, 4.5, 0), true);
    world.pass(6);
    // Its rotor would soon turn the helicopter upright.
    const pilot = world.crew(aircraft);
    expect([aircraft.pos.y > 3, aircraft.exit(pilot), pilot.pos.y]).toEqual([true, true, 0]);
  });

  it.each(['test.car', 'test.apc', 'test.brisco-truck', 'tank', 'jet', 'test.plane'])(
    'a %s rests on the ground',
    async (type) => {
      const world = await openGround();
      const vehicle = world.spawn(type);
      world.pass(2);
      expect(Math.abs(vehicle.pos.y)).toBeLessThan(0.02);
    },
  );

  it.each(['test.car', 'tank', 'jet', 'test.plane'])('a parked %s explodes only once', async (type) => {
    const world = await openGround();
    const vehicle = world.spawn(type);
    let blasts = 0;
    world.events.on('explosion', () => blasts++);
    world.pass(2);
    vehicle.destroy();
    world.pass(2);
    expect([blasts, Math.abs(vehicle.roll) < 0.1, vehicle.pos.y < 0.06]).toEqual([1, true, true]);
  });

  it('a car moves and turns evenly when frames are shorter than physics steps', async () => {
    const world = await openGround();
    const car = world.spawn('test.car');
    world.crew(car, { moveY: 0.5, moveX: 0.3 });
    world.pass(5);
    for (let frame = 0; frame < 20; frame++) {
      const [from, heading] = [car.pos.clone(), car.heading];
      world.simulate(1 / 144);
      expect((car.pos.distanceTo(from) * 144) / car.speed()).toBeCloseTo(1, 1);
      expect(((car.heading - heading) * 144) / car.physicsBody!.angvel().y).toBeCloseTo(1, 0);
    }
  });

  it.each([
    ['tank', 0.4, 0],
    ['tank', 0.4, Math.PI / 2],
    ['jet', 0.4, 0],
    ['test.plane', 0.4, Math.PI / 2],
    ['test.car', 0.4, 0],
    ['test.brisco-truck', 0.4, 0],
  ])('the brakes hold a parked %s on a slope of %d at a heading of %d', async (type, slope, heading) => {
    const world = await openGround({ map: kitMap(() => {}, { heightAt: (_x, z) => slope * z }) });
    const vehicle = world.spawn(type, 0, 0, 0, heading);
    world.pass(3);
    const before = vehicle.pos.clone();
    world.pass(30);
    expect(vehicle.pos.distanceTo(before)).toBeLessThan(0.01);
    expect(vehicle.speedF, 'which turns the wheels').toBe(0);
  });

  it.each([
    ['tank', 0],
    ['tank', Math.PI / 2],
    ['test.car', 0],
    ['jet', 0],
  ])('a %s at a heading of %d stands on a slope while its driver does nothing', async (type, heading) => {
    const world = await openGround({ map: kitMap(() => {}, { heightAt: (_x, z) => 0.3 * z }) });
    const vehicle = world.spawn(type, 0, 0, 0, heading);
    world.pass(3);
    world.crew(vehicle);
    const before = vehicle.pos.clone();
    world.pass(10);
    expect(vehicle.pos.distanceTo(before)).toBeLessThan(0.1);
    expect(Math.abs(vehicle.speedF ?? 0), 'which turns the wheels').toBeLessThan(0.001);
  });

  it.each([
    ['jet', 60, 0],
    ['jet', 60, 0.1],
    ['jet', 90, 0.1],
    ['test.jet', 70, 0.1],
    ['test.plane', 55, 0.1],
  ])('a %s that lands at %d m/s with its throttle closed stays down', async (type, speed, pitch) => {
    const world = await openGround();
    const jet = world.spawn<Jet>(type, 0, 5);
    const pilot = world.crew(jet);
    pilot.pitch = -0.1;
    world.pass(1 / 60);
    jet.physicsBody?.setLinvel(new V(0, -0.1 * speed, speed), true);
    while (!jet.grounded) world.pass(1 / 60);
    expect(jet.speed()).toBeGreaterThan(0.8 * speed);
    pilot.pitch = pitch;
    let highest = 0;
    while (jet.speed() > 1 && world.time < 60) {
      world.pass(1 / 60);
      highest = Math.max(highest, jet.pos.y);
    }
    expect([highest < 5, jet.health]).toEqual([true, jet.maxHealth]);
  });

  it('a helicopter that is placed level across a slope stands on it until its pilot flies', async () => {
    const world = await openGround({ map: kitMap(() => {}, { heightAt: (_x, z) => 0.4 * z }) });
    const heli = world.spawn('heli', 0, 0, 0, Math.PI / 2);
    world.pass(3);
    expect([heli.pos.length(), Math.abs(heli.roll)]).toEqual([
      expect.closeTo(0, 1),
      expect.closeTo(Math.atan(0.4), 1),
    ]);
    const { input } = world.crew(heli);
    world.pass(5);
    expect(heli.pos.length()).toBeLessThan(0.2);
    input.up = true;
    world.pass(2);
    expect(heli.pos.y).toBeGreaterThan(5);
  });

  it('a parked helicopter does not turn when its pilot gets in from the side', async () => {
    const world = await openGround();
    const heli = world.spawn('heli', 0, 0);
    const pilot = world.character(0, 0, 0, { team: 'red' });
    pilot.yaw = heli.heading + Math.PI / 2;
    heli.enter(pilot);
    world.pass(3);
    expect(heli.heading).toBeCloseTo(0, 1);
  });

  it('a helicopter keeps its height while its pilot does nothing', async () => {
    const world = await openGround();
    const heli = world.spawn('heli', 0, 20);
    world.crew(heli);
    heli.rotorSpin = 1;
    world.pass(2);
    const { y } = heli.pos;
    world.pass(20);
    expect(Math.abs(heli.pos.y - y)).toBeLessThan(0.2);
  });

  it('a helicopter with a load right below it stays in the air', async () => {
    const world = await openGround();
    const heli = world.spawn('heli', 0, 40);
    const { input } = world.crew(heli);
    heli.rotorSpin = 1;
    world.pass(0.1);
    const load = world.objects.create(GAS_CANISTER, { position: [0, heli.pos.y - 0.6, 0] });
    const { body } = world.objects.require(load);
    const anchors = { anchorA: [0, -0.6, 0], anchorB: [0, 0, 0], axis: [0, 1, 0] } as const;
    createJoint(world.physics!, heli.physicsBody!, body!, { type: 'weld', ...anchors, length: 0 });
    input.down = true;
    world.pass(0.5);
    input.down = false;
    world.pass(10);
    expect(heli.pos.y).toBeGreaterThan(30);
  });

  it('a helicopter that fell on its side rises and turns upright instead of sliding away', async () => {
    const world = await openGround();
    const heli = world.spawn('heli');
    world.crew(heli);
    world.pass(0.1);
    heli.physicsBody?.setRotation({ x: 0, y: 0, z: Math.SQRT1_2, w: Math.SQRT1_2 }, true);
    heli.physicsBody?.setTranslation(new V(0, 1.5, 0), true);
    world.pass(8);
    expect([Math.abs(heli.roll) < 0.1, heli.speed() < 1]).toEqual([true, true]);
  });

  it('a helicopter is lost at sea, and a tank is not', async () => {
    const world = await openGround({ sea: true });
    const [heli, tank] = [world.spawn('heli', 0, 1), world.spawn('tank', 30, 1)];
    const pilot = world.crew(heli);
    world.pass(1 / 60);
    heli.physicsBody?.setLinvel(new V(0, -20, 0), true);
    world.pass(1.5);
    expect([heli.alive, heli.physicsBody, tank.alive]).toEqual([false, undefined, true]);
    expect(pilot.alive).toBe(false);
  });

  it.each([
    ['drive', 'test.car', 0.5],
    ['land', 'heli', 20],
  ])('those who %s on the sea lose the vehicle, and swim, like those beside it', async (_, type, y) => {
    const floor = -3;
    const world = await openGround({ map: kitMap(() => {}, { ocean: true, heightAt: () => floor }) });
    const car = world.spawn(type, 0, y);
    const crew = [world.crew(car), world.crew(car)];
    crew[0]!.input.down = true;
    const swimmer = world.character(4);
    while (car.alive) world.pass(1 / 60);
    expect(crew.map(({ vehicle, pos }) => [vehicle, pos.y > floor + 0.5])).toEqual(
      Array(2).fill([undefined, true]),
    );
    // The wreck sinks to the bottom.
    world.pass(2);
    expect([...crew, swimmer].map(({ state, health }) => [state, health])).toEqual(
      Array(3).fill(['swim', 100]),
    );
  });

  it('a car is lost in a deep lake, but not in a pond, nor on a bridge that the waves reach', async () => {
    const map = kitMap((kit) => void kit.solid(30, 0, 20, 20, 0, -1, 0), {
      size: 50,
      ocean: true,
      heightAt: (x) => (x < 0 ? 8 : -5),
      waterHeightAt: (x) => (x < -25 ? 11 : x < 0 ? 10 : undefined),
    });
    const world = await openGround({ map });
    const [lake, pond, bridge] = [-40, -10, 30].map((x) => world.spawn('test.car', x, x < 0 ? 8 : 1));
    world.pass(2);
    expect({ lake: lake?.alive, pond: pond?.alive, bridge: bridge?.alive }).toEqual({
      lake: false,
      pond: true,
      bridge: true,
    });
  });

  it('what falls out of the world is destroyed or removed', async () => {
    const world = await openGround();
    const [tank, boat] = [world.spawn('tank', 5000), world.spawn<Boat>('rowboat', 5050)];
    const sailor = world.crew(boat);
    world.pass(7);
    expect([tank.alive, boat.removed, world.physics?.rw.bodies.len()]).toEqual([false, true, 0]);
    expect(sailor.alive).toBe(false);
  });

  it('a jet parked on the edge between two terrain cells is on the ground', async () => {
    const world = await openGround({ map: kitMap(() => {}, { size: 100 }) });
    const jet = world.spawn<Jet>('jet', 22);
    world.crew(jet);
    world.pass(1);
    expect(jet).toMatchObject({ grounded: true, warning: '' });
  });

  it('a boat stops at a jetty, and passes below a bridge', async () => {
    const build = (kit: Kit): void => {
      // Most of the jetty is on land.
      kit.platform(-5, 0, 30, 3, 0, 0.9);
      kit.platform(30, 0, 10, 3, 0, 1.6);
    };
    const map = kitMap(build, { size: 60, ocean: true, heightAt: (x) => (x < 0 ? 0.5 : -5) });
    const world = await openGround({ map });
    const boats = [7, 30].map((x) => world.spawn<Boat>('rowboat', x, 0, -12));
    for (const boat of boats) world.crew(boat, { moveY: 1 });
    world.pass(6);
    expect(boats.map(({ z }) => (z < 0 ? 'before it' : 'past it'))).toEqual(['before it', 'past it']);
  });

  it('a reversing boat moves its passengers astern', async () => {
    const world = await openGround({ sea: true });
    const sailor = world.crew(world.spawn<Boat>('rowboat'), { moveY: -1 });
    world.pass(5);
    expect(sailor.velocity(new V()).z).toBeLessThan(-2);
  });
});

describe.each([true, false])('physics: %s', (physics) => {
  it('a tank runs over enemies, and spares its team', async () => {
    const world = await openGround({ physics });
    const driver = world.crew(world.spawn('tank', 0, 0, -30), { moveY: 1 });
    const [friend, enemy, bystander] = [
      world.character(0, 5, 0, { team: 'red' }),
      world.character(0.5, -5),
      world.character(4, 0),
    ];
    world.pass(6);
    expect([friend.health, enemy.alive, enemy.lastAttacker === driver, bystander.health]).toEqual([
      100,
      false,
      true,
      100,
    ]);
  });

  it('a slow tank runs over enemies at 144 frames per second, too', async () => {
    const world = await openGround({ physics });
    world.crew(world.spawn('tank', 0, 0, -10), { moveY: 1 });
    const enemy = world.character(0.5, -4);
    world.pass(1.6, 1 / 144);
    expect(enemy.alive).toBe(false);
  });

  it('a tank passes friends in its way, instead of carrying them along', async () => {
    const world = await openGround({ physics });
    world.crew(world.spawn('tank', 0, 0, -30), { moveY: 1 });
    const friends = [0, 0.9].map((x) => world.character(x, 0, 0, { team: 'red' }));
    world.pass(6);
    for (const { pos } of friends) expect(Math.abs(pos.z)).toBeLessThan(3);
  });

  it('a jet turns back at the edge of its airspace', async () => {
    const world = await openGround({ physics });
    const jet = world.spawn<Jet>('jet', 0, 0, 1800);
    const pilot = world.crew(jet, { moveY: 1 });
    pilot.pitch = 0.1;
    while (jet.pos.z < 2510 && world.time < 30) world.pass(0.1);
    expect(jet.warning).toBe(physics ? 'Leaving airspace · returning' : 'Leaving the battle: turning back');
    expect([jet.exit(pilot), jet.parts.gear?.visible]).toEqual([false, false]);
    world.pass(20);
    expect([jet.alive, jet.pos.length() < 2900]).toEqual([true, true]);
  });

  it.each([
    [30, true],
    [2, false],
  ])(
    'a helicopter without a pilot comes down on a roof of %i m; getting out there: %s',
    async (size, hasRoom) => {
      const world = await openGround({ physics, build: (kit) => void kit.solid(0, 0, size, size, 0, 0, 10) });
      const heli = world.spawn('heli', 0, 13);
      heli.rotorSpin = 1;
      world.pass(5);
      expect([heli.pos.y, heli.rotorSpin]).toEqual([expect.closeTo(10, 1), 0]);
      const pilot = world.crew(heli);
      expect([heli.canExit(), heli.exit(pilot)]).toEqual([hasRoom, hasRoom]);
      world.pass(1);
      expect(pilot).toMatchObject({
        state: hasRoom ? 'ground' : 'vehicle',
        pos: { y: expect.closeTo(10, 1) },
      });
    },
  );
});

describe('without physics', () => {
  it.each([
    [10, 140],
    [5, 0],
  ])('a helicopter that hits a wall at %d m/s takes %d damage and bounces', async (speed, damage) => {
    const world = await openGround({ physics: false, build: wallAt(4) });
    const heli = world.spawn('heli', 0, 20);
    heli.vel.z = speed;
    world.simulate(0);
    expect([heli.maxHealth - heli.health, heli.vel.z]).toEqual([damage, -0.3 * speed]);
  });

  it('a jet pulls up before a building', async () => {
    const world = await openGround({ physics: false, build: wallAt(100) });
    const jet = Object.assign(world.spawn<Jet>('jet', 0, 100), { grounded: false, speedF: 60 });
    world.pass(0.1);
    expect([jet.warning, jet.vel.y > 0]).toEqual(['Pull up', true]);
    world.pass(4);
    expect(jet.alive).toBe(false);
  });

  it('a tank stops before deep water', async () => {
    const world = await openGround({ physics: false });
    Object.assign(world.map, { ocean: true, heightAt: (_x: number, z: number) => (z > 20 ? -2 : 1) });
    const tank = world.spawn('tank', 0, 1);
    world.crew(tank, { moveY: 1 });
    world.pass(6);
    expect(tank.pos.z).toBeCloseTo(16.5, 0);
  });
});
