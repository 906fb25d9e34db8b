import { expect, test } from 'vitest';
import { newMap } from '#content/documents/newDocument.ts';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { Perception } from '#simulation/npc/perception/perception.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';
import { Course } from '#testing/obstacleCourse.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import { addDummy, addNpc } from './testing/basicNpcs.ts';

const { bounds, terrain } = newMap({ size: 2048 }).data;
const PLAIN = { mapData: { bounds, terrain } };
const SEA = {
  mapData: {
    ocean: true,
    terrain: {
      ...newMap({ size: 128 }).data.terrain,
      heights: Array.from({ length: 17 * 17 }, (_, n) => (n < 17 * 9 ? 1 : -8)),
    },
  },
};

function crew(world: World, type: string, at: V, heading: number, seat = 0, enemy?: Character) {
  world.addVehicle(type, 'blue', 0, at, heading);
  const vehicle = world.vehicles.at(-1);
  const ai = addNpc(world, [at.x + 5, at.z], { enemy });
  if (!vehicle?.enter(ai.c, vehicle.seats[seat])) throw new Error('The NPC has no seat');
  return { vehicle, ai };
}

test.each([
  ['zembrick-vehicles.pickup', [-192, -32], [96, 64]],
  ['zembrick-vehicles.apc', [-112, 32], [16, -96]],
  ['tank', [-192, -32], [96, 64]],
] as const)(
  'an NPC drives a %s through the city, around corners',
  async (type, [startX, startZ], [goalX, goalZ]) => {
    const { world, step } = await createTestWorld({ map: 'city' });
    const { vehicle, ai } = crew(world, type, new V(startX, 2, startZ), Math.PI / 2);
    const goal = new V(goalX, 2, goalZ);
    step(0.5);
    ai.moveToward(goal.x, goal.z);
    for (let seconds = 0; seconds < 120 && vehicle.pos.distanceTo(goal) > 8; seconds++) step(1);
    expect(vehicle.pos.distanceTo(goal)).toBeLessThan(8);
    expect(vehicle.health).toBeGreaterThan(0.8 * vehicle.maxHealth);
  },
);

test('on a map with one start, an NPC drives about instead of parking there, and not off the map', async () => {
  const { world, step } = await createTestWorld({ mapData: newMap({ size: 128 }).data });
  const { vehicle } = crew(world, 'zembrick-vehicles.pickup', new V(3, 1, 3), 0);
  let farthest = 0;
  for (let seconds = 0; seconds < 60; seconds++) {
    step(1);
    farthest = Math.max(farthest, flatDistance(vehicle.pos, new V()));
  }
  expect(farthest).toBeGreaterThan(25);
  expect(vehicle.alive).toBe(true);
});

test('an NPC drives around a lake, and not along the parapet of its footbridge', async () => {
  const isLake = (n: number) => Math.abs((n % 17) - 8) < 2 && Math.abs(Math.floor(n / 17) - 8) < 6;
  const course = new Course().add('block', [0, -0.3, 0], [32, 0.4, 6]);
  for (const z of [-2.9, 2.9]) course.add('block', [0, 0.1, z], [32, 0.8, 0.2]);
  const { world, step } = await createTestWorld({
    mapData: {
      terrain: {
        ...newMap({ size: 128 }).data.terrain,
        heights: Array.from({ length: 17 * 17 }, (_, n) => (isLake(n) ? -4 : 0)),
      },
      water: [{ x: 0, z: 0, width: 32, depth: 96, level: -0.4 }],
      objects: course.objects,
    },
  });
  expect(world.tankNav.walkable(1, 3, 0.9)).toBe(false);
  const { vehicle, ai } = crew(world, 'zembrick-vehicles.pickup', new V(-45, 0, 20), Math.PI / 2);
  step(0.5);
  ai.moveToward(45, 20);
  for (let seconds = 0; seconds < 60 && vehicle.alive && vehicle.pos.x < 40; seconds++) step(1);
  expect([vehicle.alive, vehicle.pos.x > 40]).toEqual([true, true]);
});

test.each([
  ['pickup', 3, 'ahead', [-45, 0]],
  ['apc', 6, 'farther along the steep bank', [-22, -35]],
] as const)('an NPC in a %s crosses a bridge %i m wide that is %s', async (type, width, _where, [x, z]) => {
  const isRiver = (n: number) => Math.abs((n % 33) - 16) < 3;
  const { world, step } = await createTestWorld({
    mapData: {
      terrain: {
        width: 33,
        depth: 33,
        cell: 4,
        origin: [-64, 0, -64],
        heights: Array.from({ length: 33 * 33 }, (_, n) => (isRiver(n) ? -4 : 0)),
      },
      water: [{ x: 0, z: 0, width: 24, depth: 128, level: -0.4 }],
      objects: new Course().add('block', [0, -0.3, 0], [30, 0.4, width]).objects,
    },
  });
  const { vehicle, ai } = crew(world, `zembrick-vehicles.${type}`, new V(x, 0, z), z ? 0 : Math.PI / 2);
  step(0.5);
  ai.moveToward(-x, -z);
  for (let seconds = 0; seconds < 60 && vehicle.pos.y > -1 && vehicle.pos.x < 18; seconds++) step(1);
  expect(vehicle.pos.x).toBeGreaterThan(18);
});

test.each([
  ['heli', 25],
  ['jet', 130],
])('an NPC takes off in a %s and passes over its destination', async (type, within) => {
  const { world, step } = await createTestWorld(PLAIN);
  const { vehicle, ai } = crew(world, type, new V(20, 0, -700), 0);
  step(0.5);
  ai.moveToward(200, 100);
  let nearest = Infinity;
  for (let n = 0; n < 300 && nearest > within; n++) {
    step(0.25);
    nearest = Math.min(nearest, Math.hypot(vehicle.pos.x - 200, vehicle.pos.z - 100));
  }
  expect([vehicle.alive, nearest <= within, vehicle.altitude() > 15]).toEqual([true, true, true]);
});

test.each(['on its way to a destination', 'while it roams'])(
  'an NPC flies a helicopter over masts %s',
  async (way) => {
    const masts = new Course();
    for (let x = -60; x <= 60; x += 3) masts.add('block', [x, 0, 0], [1, 90, 1]);
    const { world, step } = await createTestWorld({
      mapData: { ...PLAIN.mapData, objects: masts.objects },
    });
    const { vehicle, ai } = crew(world, 'heli', new V(0, 0, -250), 0);
    step(0.5);
    const goal = new V(0, 0, 250);
    if (way === 'while it roams') Object.assign(ai.vehicleBrain ?? {}, { goalP: goal, stateT: 0 });
    else ai.moveToward(goal.x, goal.z);
    for (let seconds = 0; seconds < 60 && vehicle.pos.z < 50; seconds++) step(1);
    expect(vehicle.pos.z).toBeGreaterThan(50);
    expect(vehicle.health).toBe(vehicle.maxHealth);
  },
);

test.each([
  ['tank', 0, 60],
  ['tank', 1, 60],
  ['heli', 0, 60],
  ['heli', 1, 60],
  ['zembrick-vehicles.apc', 1, 12],
])('an NPC in a %s hits an enemy from seat %i at %i m', async (type, seat, distance) => {
  const { world, step } = await createTestWorld(PLAIN);
  const enemy = addDummy(world, 'red', 0, distance - 200);
  const { ai } = crew(world, type, new V(0, 0, -200), 0, seat, enemy);
  for (let seconds = 0; seconds < 40 && enemy.health === enemy.maxHealth; seconds++) {
    world.stealth.reveal(ai.c, enemy);
    step(1);
  }
  expect(enemy.health).toBeLessThan(enemy.maxHealth);
});

test('an NPC does not back into the sea with its tank, away from a close enemy', async () => {
  const { world, step } = await createTestWorld(SEA);
  const enemy = addDummy(world, 'red', 0, -25);
  enemy.scriptDamageProtected = true;
  const { vehicle, ai } = crew(world, 'tank', new V(0, 1, -15), Math.PI, 0, enemy);
  for (let seconds = 0; seconds < 15; seconds++) {
    world.stealth.reveal(ai.c, enemy);
    step(1);
  }
  // It backs off as far as there is room.
  expect(vehicle.pos.z).toBeGreaterThan(-12);
  expect(vehicle.pos.y).toBeGreaterThan(0.5);
});

test.each([0, 5])(
  'an idle NPC rides along in a crewed vehicle of its team on a bridge %i m up',
  async (height) => {
    const objects = [{ type: 'block', position: [30, height - 0.5, 10], size: [20, 1, 40] }] as const;
    const { world, step } = await createTestWorld({ mapData: { objects } });
    const driver = addDummy(world, 'blue', 30, 0);
    world.addVehicle('tank', 'blue', 0, new V(30, height, 0));
    world.vehicles[0]?.enter(driver);
    const ai = addNpc(world, [30, 20]);
    ai.c.placeOnGround(new V(30, height, 20));
    step(6);
    expect(ai.c.vehicle).toBe(driver.vehicle);
  },
);

test.each<[string, (world: World, player: Character) => void]>([
  ['gets out', (_world, player) => void player.vehicle?.exit(player)],
  ['leaves the game', (world, player) => world.removeCharacter(player)],
])('NPCs who ride along get out once the player %s, instead of taking the vehicle', async (_how, leave) => {
  const { world, player, step } = await createTestWorld();
  world.addVehicle('heli', player.team, 0, new V(0, 0.2, 0));
  const [vehicle] = world.vehicles;
  vehicle?.enter(player);
  const riders = [-6, 6].map((x) => addNpc(world, [x, 6]).c);
  for (const rider of riders) rider.team = player.team;
  step(5);
  expect(vehicle?.crew.length).toBe(2);
  leave(world, player);
  step(5);
  expect(vehicle?.crew).toEqual([]);
  for (const rider of riders) vehicle?.enter(rider);
  step(1);
  expect(vehicle?.crew).toEqual(riders);
});

test('nobody gets into a car that a player drives past them', async () => {
  const { world, player, step } = await createTestWorld();
  world.addVehicle('zembrick-vehicles.pickup', player.team, 0, new V(0, 0.2, -40));
  const [car] = world.vehicles;
  car?.enter(player);
  player.input.moveY = 1;
  const bystander = addNpc(world, [3, 0]).c;
  bystander.team = player.team;
  step(5);
  expect(car?.pos.z).toBeGreaterThan(10);
  expect(bystander.vehicle).toBeUndefined();
});

test('nobody takes the wheel when a player changes seats', async () => {
  const { world, player, step } = await createTestWorld();
  world.addVehicle('heli', player.team, 0, new V(0, 0.2, 0));
  const [vehicle] = world.vehicles;
  vehicle?.enter(player);
  vehicle?.switchSeat(player);
  const bystander = addNpc(world, [6, 6]).c;
  bystander.team = player.team;
  const place = bystander.pos.clone();
  step(5);
  expect(vehicle?.crew).toEqual([player]);
  // It would run to and fro beside the vehicle.
  expect(bystander.pos).toEqual(place);
});

test('a swimmer climbs into a near boat, takes the helm, and closes in on a target ashore', async () => {
  const { world, step } = await createTestWorld(SEA);
  const boat = world.addBoat('rowboat', { wood: 0, trim: 0 }, 0, 50, Math.PI);
  const enemy = addDummy(world, 'red', 0, -20);
  enemy.scriptDamageProtected = true;
  const ai = addNpc(world, [4, 54], { enemy });
  const states = new Set<string>();
  for (let n = 0; n < 100 && boat.z > 35; n++) {
    world.stealth.reveal(ai.c, enemy);
    if (ai.c.aboard && !ai.target) ai.face(enemy.pos);
    step(0.25);
    states.add(ai.c.state);
  }
  expect([...states]).toEqual(expect.arrayContaining(['swim', 'seat']));
  expect(boat.z).toBeLessThanOrEqual(35);
});

test.each([
  ['move', 'tank', 0, undefined],
  ['navigateVehicle', 'zembrick-vehicles.pickup', 0, undefined],
  ['navigateVehicle', 'heli', 0, undefined],
  ['move', 'heli', 0, 'use-vehicle-policy'],
  ['move', 'tank', 1, 'seat-cannot-drive'],
  ['navigateVehicle', 'heli', 1, 'seat-cannot-drive'],
  ['fire', 'tank', 1, 'use-vehicle-policy'],
  ['reload', 'tank', 1, 'unsupported-seat-action'],
])('the action %s in a %s, seat %i, is blocked by: %s', async (action, type, seat, reason) => {
  const { world, step } = await createTestWorld();
  const { vehicle, ai } = crew(world, type, new V(20, 0, -30), 0, seat);
  const target = { x: 35, y: 0, z: 20 };
  ai.controllerHost.propose({ id: 'order', actions: [{ type: action }], target });
  step(0.5);
  expect(ai.controllerHost.inspect().tasks.find(({ id }) => id === 'order')?.reason ?? undefined).toBe(
    reason,
  );
  if (reason) return;
  step(20);
  expect(flatDistance(vehicle.pos, target)).toBeLessThan(8);
  expect(vehicle.speed()).toBeLessThan(2);
});

test.each([
  ['a gunner fires', 1, true],
  ['a driver holds fire', 0, false],
])('on an attack task, %s', async (_, seat, isHit) => {
  const { world, step } = await createTestWorld();
  const enemy = addDummy(world, 'red', 20, 0);
  const { ai } = crew(world, 'tank', new V(20, 0, -30), 0, seat, enemy);
  const target = ai.targetScope.reference(enemy);
  ai.controllerHost.propose({ id: 'order', actions: [{ type: 'attack' }], target });
  world.stealth.reveal(ai.c, enemy);
  ai.face(enemy.pos);
  step(5);
  expect(enemy.health < enemy.maxHealth).toBe(isHit);
});

test('a jet pilot that sees far enough dives on a ground target, fires, and climbs away', async () => {
  const { world, step } = await createTestWorld(PLAIN);
  const enemy = addDummy(world, 'red', 100, 800);
  enemy.scriptDamageProtected = true;
  const { vehicle, ai } = crew(world, 'jet', new V(20, 0, -900), 0, 0, enemy);
  ai.perception = new Perception({ ...BASE_PROFILE, sight: 2000, viewCos: -1 }, () => enemy, world.random);
  const states = new Set<string | undefined>();
  let hasFired = false;
  for (let n = 0; n < 1200 && !(states.has('extend') && ai.vehicleBrain?.state === 'hunt'); n++) {
    world.stealth.reveal(ai.c, enemy);
    step(0.1);
    states.add(ai.vehicleBrain?.state);
    if (ai.c.input.fire) hasFired = true;
  }
  expect([...states]).toEqual(['start', 'hunt', 'dive', 'extend']);
  expect([hasFired, vehicle.alive, ai.vehicleBrain?.state]).toEqual([true, true, 'hunt']);
});
