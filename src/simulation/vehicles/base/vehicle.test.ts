import { beforeEach, describe, expect, it, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import { findInteraction } from '../../interaction/findInteraction.ts';
import { makeItem } from '../../inventory/item.ts';
import type { Kit } from '../../map/kit.ts';
import { kitMap } from '../../testing/kitMap.ts';
import type { Car } from '../kinds/car.ts';
import type { Heli } from '../kinds/heli.ts';
import type { Jet } from '../kinds/jet.ts';
import { openGround } from '../testing/openGround.ts';
import type { ProvingGround } from '../testing/provingGround.ts';

let world: ProvingGround;
let shots: V[];

beforeEach(async () => {
  world = await openGround({ physics: false });
  shots = [];
  world.events.on('vehicleShot', ({ pos }) => shots.push(pos));
});

describe('seats', () => {
  it('are offered to the own team in a stock vehicle, and to anyone in an open one', () => {
    const tank = world.spawn('tank', 5);
    const [friend, stranger] = [world.character(0, 0, 0, { team: 'red' }), world.character(0, 1)];
    expect([findInteraction(stranger, world), tank.enter(stranger)]).toEqual([undefined, false]);
    const car = world.spawn('test.car', -5);
    const offers = [friend, stranger].map((character) => findInteraction(character, world));
    expect(offers.map((offer) => offer?.label)).toEqual([
      'Get in: Tank (Driver and main gun)',
      'Get in: Car (Driver)',
    ]);
    for (const offer of offers) offer?.run();
    expect([tank.driver === friend, car.driver === stranger, stranger.yaw]).toEqual([true, true, Math.PI]);
    const onRoof = world.character();
    expect(findInteraction(onRoof, world)?.label).toBe('Get in: Car (Passenger)');
    onRoof.pos.y = 4;
    expect(findInteraction(onRoof, world)).toBeUndefined();
  });

  it('are offered beside loot, unless one looks at that', () => {
    const car = world.spawn('test.pickup');
    const character = world.character(1.8, -1);
    const { local } = world.pickups.spawnItems([makeItem('rifle')], new V(0.4, 1, -1), { vel: new V() });
    const labels = [new V(0, 1.2, 1), local].map((point) => {
      character.faceToward(point);
      return findInteraction(character, world)?.label;
    });
    expect(labels).toEqual([`Get in: ${car.def.name} (Driver)`, 'Pick up Rifle']);
  });

  it('are offered in the car that one looks at', () => {
    const cars = [-1.75, 1.75].map((x) => world.spawn('test.car', x));
    const places = [
      { x: 0, z: 0 },
      { x: -1.5, z: -3 },
      { x: 1.5, z: -3 },
    ];
    for (const { x, z } of places) {
      for (const car of cars) {
        const character = world.character(x, z);
        character.faceToward(car.pos);
        findInteraction(character, world)?.run();
        expect(character.vehicle).toBe(car);
        car.removeOccupant(character);
      }
    }
  });

  it.each([
    ['over a fence', 20, 1.2, 'Get in: Car (Driver)'],
    ['past a lamp post', 0.2, 3, 'Get in: Car (Driver)'],
    ['not through a wall', 20, 3, undefined],
  ])('are offered %s', async (_, width, height, label) => {
    const build = (kit: Kit) => kit.solid(0, 0, width, 0.2, 0, 0, height);
    const yard = await openGround({ physics: false, build });
    yard.spawn('test.car', 0, 0, 3);
    expect(findInteraction(yard.character(0, -1), yard)?.label).toBe(label);
  });

  it('are switched in a ring, and left on the left side when slow', () => {
    const tank = world.spawn('tank');
    const [driver, gunner] = [world.crew(tank), world.crew(tank)];
    expect([tank.switchSeat(gunner), world.crew(tank, {}).inVehicle]).toEqual([false, false]);
    tank.vel.z = 4;
    expect(tank.exit(driver)).toBe(false);
    tank.vel.z = 0;
    expect([tank.exit(driver), driver.state, driver.pos.x]).toEqual([true, 'ground', expect.closeTo(3.6, 0)]);
    expect([tank.switchSeat(gunner), gunner.vseat, tank.crew.length]).toEqual([true, 0, 1]);
  });

  it("turn the view ahead of a passenger who takes a plane's controls", () => {
    const plane = world.spawn(world.defineVehicle('trainer', 'plane', { seats: [{}, {}] }), 0, 0, 0, 1);
    const character = world.crew(plane);
    plane.switchSeat(character);
    Object.assign(character, { yaw: 0.3, pitch: -1 });
    plane.switchSeat(character);
    expect([character.vseat, character.yaw, character.pitch]).toEqual([0, 1 + Math.PI, 0]);
  });

  it('are freed by death, removal, and a move to another seat or vehicle', () => {
    const [tank, heli] = [world.spawn('tank'), world.spawn('heli', 20)];
    world.crew(tank).die();
    world.removeCharacter(world.crew(tank));
    const mover = world.crew(tank);
    tank.enter(mover, tank.seats[1]);
    expect(tank.crew.length).toBe(1);
    heli.enter(mover);
    expect([tank.crew.length, heli.crew.length]).toEqual([0, 1]);
  });

  it('are refused to the dead, who would come back to life', () => {
    const [tank, boat] = [world.spawn('tank'), world.rowboat(20)];
    const corpse = world.character(0, 0, 0, { team: 'red' });
    corpse.die();
    expect([tank.enter(corpse), corpse.board(boat, new V())]).toEqual([false, false]);
    expect([corpse.state, tank.crew, boat.passengers.size]).toEqual(['dead', [], 0]);
  });
});

describe('weapons', () => {
  it('the cannon waits for the turret, and its shell damages the target', () => {
    const [tank, target] = [world.spawn('tank'), world.tank(40, 0, 'blue')];
    const driver = world.crew(tank, { fire: true });
    driver.yaw = -Math.PI / 2;
    world.pass(0.9);
    expect(shots).toEqual([]);
    driver.input.fire = false;
    world.pass(0.5);
    driver.input.fire = true;
    world.pass(1);
    expect([shots.length, target.health, target.lastAttacker === driver]).toEqual([1, 1400 - 260, true]);
  });

  it('a gun hits what the gunner aims at, and reloads when empty', () => {
    const tank = world.spawn('tank');
    world.crew(tank);
    const gunner = world.crew(tank, { fire: true });
    const victim = world.character(0, 12);
    gunner.aimPoint?.set(0, 1.2, 12);
    const gun = tank.seats[1]!.weapons[0]!;
    gun.ammo = 8;
    world.pass(2);
    expect([shots.length, victim.alive, gun.ammo]).toEqual([8, false, 0]);
    while (gun.reloadT > 0) world.pass(1 / 60);
    expect([shots.length, gun.ammo]).toEqual([8, gun.def.magazine]);
  });

  it.each([30, 60, 144])('a held trigger fires at the rate of the gun at %i steps a second', (rate) => {
    const jet = world.spawn('jet');
    world.crew(jet, { fire: true });
    const { interval } = jet.seats[0]!.weapons[0]!.def;
    for (let step = 0; step < 3 * rate; step++) world.simulate(1 / rate);
    expect(shots).toHaveLength(Math.ceil(3 / interval));
  });

  it('rockets alternate between the pods; the chin gun and parked bombs hold fire', () => {
    const heli = world.spawn<Heli>('heli');
    world.crew(heli, { fire: true }).aimPoint?.set(0, 50, 500);
    world.crew(heli, { fire: true }).yaw += 2;
    world.crew(world.spawn('jet', 50), { fire2: true });
    while (shots.length < 3) world.pass(1 / 60);
    expect([shots.map(({ x }) => x), heli.chinYaw]).toEqual([[-1.55, 1.55, -1.55], 1.9]);
  });

  it("a car's turret follows only its gunner, and fires along its barrel", () => {
    const apc = world.spawn<Car>('test.apc');
    world.crew(apc).yaw += 1;
    world.pass(1);
    expect(apc.turretYaw).toBe(0);
    world.crew(apc).yaw -= Math.PI / 2;
    world.pass(2);
    const seat = apc.seats[1]!;
    expect(apc.fireDirection(seat, seat.weapons[0]!, new V(), new V()).x).toBeCloseTo(-1);
  });
});

describe('damage', () => {
  it('is reduced for bullets and ignored from friends', () => {
    const tank = world.spawn('tank');
    tank.damage(500, 'explosion', world.character(9, 9, 0, { team: 'red' }));
    tank.damage(Number.NaN);
    expect([tank.health, tank.sinceHurt, tank.lastAttacker]).toEqual([1400, 99, undefined]);
    tank.damage(24, 'bullet');
    tank.damage(24, 'explosion');
    expect(tank.health).toBeCloseTo(1400 - 2.88 - 24);
  });

  it('counts from the owners of a stolen vehicle, and not from the side of its thief', () => {
    const car = world.spawn('test.car');
    const [owner, friend] = [world.character(9, 9, 0, { team: 'red' }), world.character(9, 5)];
    car.enter(world.character(3, 0));
    car.damage(10, 'explosion', friend);
    expect(car.health).toBe(car.maxHealth);
    car.damage(10, 'explosion', owner);
    expect(car.health).toBe(car.maxHealth - 10);
  });

  it('counts from whoever spawned the vehicle while it is empty', () => {
    const car = Object.assign(world.spawn('test.car'), { sandboxOwner: 1 });
    const [owner, friend] = [1, 2].map((id) =>
      Object.assign(world.character(9, 9, 0, { team: 'red' }), { participant: { id } }),
    );
    car.damage(10, 'explosion', friend);
    expect(car.health).toBe(car.maxHealth);
    car.damage(10, 'explosion', owner);
    world.crew(car);
    car.damage(10, 'explosion', owner);
    expect(car.health).toBe(car.maxHealth - 10);
  });

  it('destroys once, kills the crew for the attacker, and leaves a wreck that falls, explodes and goes', () => {
    const onVehicleDestroyed = vi.fn();
    const blasts: number[] = [];
    world.mode = { onVehicleDestroyed };
    world.events.on('explosion', ({ radius }) => blasts.push(radius));
    const heli = world.spawn('heli', 0, 40);
    const [pilot, enemy] = [world.crew(heli), world.character(15, 15)];
    heli.damage(1, 'bullet', enemy);
    heli.destroy();
    heli.destroy();
    expect(onVehicleDestroyed.mock.calls.map(([, by]) => by === enemy)).toEqual([true]);
    expect([pilot.diedOn, pilot.lastAttacker === enemy, heli.crew.length]).toEqual(['vehicle', true, 0]);
    world.pass(24.9);
    expect([blasts, heli.pos.y, heli.hitTest(heli.toWorld(new V(0, 1.6, 0), new V()))]).toEqual([
      [7, 6],
      0,
      true,
    ]);
    world.pass(0.2);
    expect([world.vehicles.length, heli.group.parent]).toEqual([0, null]);
  });

  it('sinks slowly after a fall into the sea', async () => {
    const sea = await openGround({ physics: false, sea: true });
    const heli = sea.spawn('heli', 0, 20);
    heli.destroy();
    while (heli.pos.y > 0) sea.pass(1 / 60);
    sea.pass(1);
    expect(heli.pos.y).toBeGreaterThan(-3);
  });

  it('falls neither through a roof nor a wall', async () => {
    const house = kitMap((kit) => kit.solid(0, 0, 20, 20, 0, 0, 10));
    const city = await openGround({ physics: false, map: house });
    const wrecks = [city.spawn('heli', 0, 30), city.spawn('heli', 0, 12, 30)];
    wrecks[1]?.vel.set(0, 0, -20);
    for (const wreck of wrecks) wreck.destroy();
    city.pass(5);
    expect(wrecks.map(({ pos }) => [pos.y, Math.abs(pos.z) > 10])).toEqual([
      [10, false],
      [0, true],
    ]);
  });

  it('goes on falling beside a map that has no sea, but not through the ground', async () => {
    const island = await openGround({ map: kitMap(() => {}, { size: 16 }) });
    const kart = island.defineVehicle('kart', 'car', { radius: 0, health: 1 });
    const wrecks = [island.spawn('test.car', 30), island.spawn(kart, 0, 30)];
    // Between the steps of physics, what falls is drawn further down.
    island.pass(8, 1 / 100);
    expect(wrecks.map(({ alive, group }) => [alive, group.position.y < -200])).toEqual([
      [false, true],
      [false, false],
    ]);
  });

  it.each([0, 0.4])('lies on the ground after a fall on its roof, on a slope of %d', async (slope) => {
    const map = kitMap(() => {}, { size: 100, heightAt: (_x, z) => slope * z });
    const hill = await openGround({ physics: false, map });
    const heli = hill.spawn('heli', 0, 40);
    heli.pitch = -Math.atan(slope);
    heli.destroy();
    hill.pass(5);
    const roof = heli.toWorld(new V(0, 2.6, 0), new V());
    expect([heli.pos.y, roof.y < heli.group.position.y]).toEqual([0, true]);
    expect(roof.y - slope * roof.z).toBeCloseTo(0.4, 0);
  });

  it.each(['heli', 'jet'])('rolls over while it falls, if it is a %s', (type) => {
    const aircraft = world.spawn(type, 0, 40);
    aircraft.destroy();
    world.pass(1);
    expect(aircraft.toWorld(new V(1, 0, 0), new V()).y - aircraft.pos.y).toBeGreaterThan(0.9);
  });

  it('falls on from the attitude in which a jet was hit', () => {
    const jet = world.spawn<Jet>('jet', 0, 40);
    jet.quat.set(0, 0, Math.SQRT1_2, Math.SQRT1_2);
    jet.syncGroup();
    jet.destroy();
    world.pass(1 / 60);
    expect(jet.toWorld(new V(1, 0, 0), new V()).y - jet.pos.y).toBeCloseTo(1, 2);
  });

  it('lies on the ground after a fall on its back, also if it is a jet', () => {
    const jet = world.spawn('jet', 0, 0.4);
    jet.roll = Math.PI;
    jet.destroy();
    world.pass(5);
    expect([jet.pos.y, jet.toWorld(new V(0, 2.1, 0), new V()).y]).toEqual([0, expect.closeTo(0)]);
  });

  it('digs in after a dive, instead of standing on its nose', () => {
    const jet = world.spawn('jet', 0, 20);
    jet.pitch = Math.PI / 2;
    jet.destroy();
    world.pass(5);
    expect(jet.group.position.y).toBeLessThan(2);
  });

  it('spares the crew of a vehicle that is defined to', () => {
    const car = world.spawn(
      world.defineVehicle('safe', 'car', { destruction: { explosion: false, killOccupants: false } }),
    );
    const driver = world.crew(car);
    car.damage(1e6);
    expect([driver.state, driver.health, driver.pos.x > 3]).toEqual(['ground', 100, true]);
  });
});

it('a hull pushes characters out by the shortest way, unless it is in the air', () => {
  const tank = world.spawn('tank', 0, 0, 0, Math.PI / 2);
  const pushed = (x: number, z: number): number[] => {
    const point = new V(x, 0, z);
    tank.pushOut(point);
    return [point.x, point.z].map((value) => Math.round(value * 100) / 100 + 0);
  };
  expect([pushed(0, 0), pushed(-3.9, 0.5), pushed(0, 2.3)]).toEqual([
    [0, -2.25],
    [-4.05, 0.5],
    [0, 2.3],
  ]);
  tank.pos.y = 2.6;
  expect(pushed(0, 0)).toEqual([0, 0]);
  // On its side, and on its roof.
  for (const [roll, height, side] of [
    [Math.PI / 2, 1.8, 3],
    [Math.PI, 2.6, 2.25],
  ] as const) {
    tank.roll = roll;
    tank.pos.y = height;
    tank.syncGroup();
    expect(pushed(0, 1.7)).toEqual([0, side]);
  }
});

it.each([
  ['jumps at it', 7, 0],
  ['falls onto it', 1, 5],
])('whoever %s ends beside a tank, and is never thrown', (_way, z, y) => {
  world.spawn('tank');
  const character = world.character(0.5, z);
  character.pos.y = y;
  Object.assign(character.input, { moveY: 1, sprint: true });
  if (y > 0) character.setState('air');
  else character.jump();
  for (let n = 0; n < 90; n++) {
    const { x, z } = character.pos;
    world.pass(1 / 60);
    expect(Math.hypot(character.pos.x - x, character.pos.z - z)).toBeLessThan(0.2);
    if (y === 0) expect(character.pos.z).toBeGreaterThan(4);
  }
  expect(Math.abs(character.pos.x) > 2.2 || Math.abs(character.pos.z) > 4).toBe(true);
});

it("a car's camera stays above the ground, lags behind a turn of the view, and cuts after a pause", () => {
  const car = world.spawn('test.car');
  const from = (yaw: number, pitch = 0): V => car.camera(0, yaw, pitch, new V(), new Quaternion());
  expect(from(0, 1.4).y).toBe(1.2);
  world.pass(0.3);
  expect(from(0).toArray()).toEqual([0, 2.7, 7]);
  world.pass(0.1);
  expect(from(Math.PI).z).toBeCloseTo(7 - 14 * (1 - Math.exp(-1)));
});

it.each(['heli', 'tank'])("the hull of a %s doesn't cover its crew's crosshair, ahead and below", (type) => {
  const vehicle = world.spawn(type);
  vehicle.pos.y = 60;
  vehicle.syncGroup();
  const isCovered = (seat: number, pitch: number): boolean => {
    const rotation = new Quaternion();
    const point = vehicle.camera(seat, Math.PI, pitch, new V(), rotation);
    const step = new V(0, 0, -0.2).applyQuaternion(rotation);
    return Array.from({ length: 100 }, () => vehicle.hitTest(point.add(step))).includes(true);
  };
  for (const { index } of vehicle.seats)
    expect([0, -0.2, -0.4].map((pitch) => isCovered(index, pitch))).toEqual([false, false, false]);
});

it.each(['heli', 'jet', 'tank', 'test.car'])(
  'the camera of a %s is above the sea while that is',
  async (type) => {
    const sea = await openGround({ physics: false, sea: true });
    const vehicle = sea.spawn(type, 0, 0.5);
    const from = (): number => vehicle.camera(0, 0, 1.4, new V(), new Quaternion()).y;
    expect(from()).toBeGreaterThan(1);
    let last = from();
    for (; vehicle.pos.y > -15; vehicle.pos.y -= 0.05) {
      sea.time += 1;
      expect(last - from()).toBeLessThan(1);
      last = from();
    }
    expect(last).toBeLessThan(0);
  },
);

it("an occupant is told its own seat's weapons, and only the driver the controller's memory", () => {
  const tank = world.spawn('tank');
  const told = [world.crew(tank), world.crew(tank), world.character(9, 9)].map((viewer) => {
    const { fields } = world.replication.snapshot(viewer).entities.find(({ type }) => type === 'vehicle')!;
    return [fields.seatWeapons, 'controllerMemory' in fields];
  });
  expect(told).toMatchObject([
    [[{ id: 'tankCannon', ammo: null, unlimited: true }], true],
    [[{ id: 'tankMG', unlimited: false }], false],
    [undefined, false],
  ]);
});
