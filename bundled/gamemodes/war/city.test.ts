import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import { createTestWorld } from '#testing/testWorld.ts';
import type { Army } from './army.js';
import type { CapturePoint } from './capturePoint.js';
import { startForNpc } from './starts.js';

it('starts soldiers in the open, looking down a street, near vehicles of their side', async () => {
  const { world } = await createTestWorld({ map: 'city', mode: 'war', settings: { soldiers: 0 } });
  for (let n = 0; n < 16; n++) {
    const { character } = world.join({ name: `Player ${n}` });
    if (!character) throw new Error('No character');
    const view = world.rayStatic(character.eyeWorld(new V()), character.lookDir(new V()), 40);
    expect(view, `the view from ${character.pos.toArray()}`).toBeUndefined();
    const near = world.vehicles.filter(
      ({ team, pos }) => team === character.team && pos.distanceTo(character.pos) < 90,
    );
    expect(near.length).toBeGreaterThanOrEqual(3);
  }
});

it('parks vehicles where they stay whole, and replaces those that a side loses, also where somebody waits', async () => {
  const { world, step, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { soldiers: 0, civilians: 0 },
  });
  const parked = world.vehicles.map((vehicle) => ({ vehicle, at: vehicle.pos.clone() }));
  expect(parked.filter(({ vehicle }) => vehicle.team === 'neutral').length).toBeGreaterThan(10);
  const sideCars = world.vehicles.filter(({ kind, team }) => kind === 'car' && team !== 'neutral');
  expect(sideCars.map(({ team, def }) => `${team}: ${def.name}`)).toEqual([
    'hillside: Blue pickup truck',
    'hillside: Blue wheeled APC',
    'gardens: Red pickup truck',
    'gardens: Red wheeled APC',
  ]);
  step(4);
  const disturbed = parked.filter(
    ({ vehicle, at }) => vehicle.health < vehicle.maxHealth || vehicle.pos.distanceTo(at) > 2,
  );
  expect(disturbed.map(({ vehicle, at }) => `${vehicle.typeId} at ${at.toArray()}`)).toEqual([]);

  const helicopters = () => world.vehicles.filter(({ kind, alive }) => kind === 'heli' && alive);
  const [lost] = helicopters();
  const spot = lost?.pos.clone() ?? new V();
  lost?.destroy();
  step(1);
  expect(helicopters()).toHaveLength(1);
  player.placeOnGround(spot);
  step(50);
  expect(helicopters()).toHaveLength(2);
  expect([player.health, player.pos.distanceTo(spot) > 1]).toEqual([100, true]);
});

it('has blue and red vehicles only if these are the colours of both sides', async () => {
  const { world } = await createTestWorld({ map: 'city' });
  const [first, second] = world.map.bases;
  Object.assign(world.map, { bases: [{ ...first, color: 0x336699 }, second] });
  world.reset({ mode: 'war', settings: { soldiers: 0, civilians: 0 } });
  const cars = world.vehicles.filter(({ kind, team }) => kind === 'car' && team !== 'neutral');
  expect(cars.map(({ def }) => def.name)).toEqual([
    'Pickup truck',
    'Wheeled APC',
    'Pickup truck',
    'Wheeled APC',
  ]);
});

it('gives each side an armoured car that outlasts eight seconds under a machine gun', async () => {
  const { world } = await createTestWorld({ map: 'city', mode: 'war', settings: { soldiers: 0 } });
  const cars = world.vehicles.filter(({ def }) => def.name.endsWith('APC'));
  for (const car of cars) for (let shot = 0; shot < 88; shot++) car.damage(24, 'bullet');
  expect(cars.map(({ alive }) => alive)).toEqual([true, true]);
});

it('brings soldiers back beside a tank that blocks their lane', async () => {
  const { world, player } = await createTestWorld({ map: 'city', mode: 'war', settings: { soldiers: 0 } });
  const war = world.mode as unknown as { sides: { id: string; streets: { pos: V }[]; home: unknown }[] };
  const side = war.sides.find(({ id }) => id === player.team)!;
  side.streets = side.home = side.streets.slice(0, 1);
  const { at } = startForNpc(war, side);
  const tank = world.addVehicle('tank', side.id, 0, at);
  const next = startForNpc(war, side).at;
  expect(next.distanceTo(tank.pos)).toBeLessThan(9);
  expect(world.vehicleAt(next)).toBeUndefined();
});

it('spawns people away from an enemy in their streets, and out of sight', async () => {
  const { world, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { soldiers: 0, civilians: 0 },
  });
  const enemy = world.addCharacter({ team: 'gardens', shirt: 0 });
  enemy.placeOnGround(player.pos);
  const people = Array.from({ length: 16 }, (_, n) => world.join({ name: `Player ${n}` }).character);
  const starts = people
    .filter((character) => character !== undefined)
    .filter(({ team }) => team === player.team)
    .map((character) => ({
      distance: character.pos.distanceTo(enemy.pos),
      isSeen: world.lineOfSight(enemy.eyeWorld(new V()), character.eyeWorld(new V())),
    }));
  expect(starts).toHaveLength(8);
  expect(starts.filter(({ distance, isSeen }) => distance < 20 || (isSeen && distance < 100))).toEqual([]);
});

it('starts players where no enemy who runs round a corner sees them at once', async () => {
  const { world, step, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { soldiers: 0, civilians: 0 },
  });
  const enemy = world.addCharacter({ team: 'gardens', shirt: 0 });
  const isSeen = ({ character }: Participant) =>
    world.lineOfSight(enemy.eyeWorld(new V()), character!.eyeWorld(new V()));
  const seen = [
    { x: -112, z: 32, toward: 1 },
    { x: -112, z: -224, toward: 1 },
    { x: -80, z: -32, toward: -1 },
    { x: -80, z: -224, toward: -1 },
  ].map(({ x, z, toward }) => {
    enemy.placeOnGround({ x, y: 2, z });
    enemy.faceToward({ x: x + toward, y: 2, z });
    Object.assign(enemy.input, { moveY: 1, sprint: true });
    step(0.5);
    const people = Array.from({ length: 6 }, () => world.join({ prefs: { side: player.team } }));
    step(2);
    const count = people.filter(isSeen).length;
    for (const one of people) world.leave(one);
    return count;
  });
  expect(seen).toEqual([0, 0, 0, 0]);
});

it('lets no soldier appear before the eyes of an enemy player', async () => {
  const { world, step, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { civilians: 0 },
  });
  // All the streets in which the enemies start are in sight or too near.
  player.placeOnGround({ x: 96, y: 2, z: -112 });
  step();
  const enemies = world.characters.filter(({ team }) => team !== player.team);
  const isSeen = (enemy: Character) => world.lineOfSight(player.eyeWorld(new V()), enemy.eyeWorld(new V()));
  expect([enemies.length, enemies.filter(isSeen).length]).toEqual([12, 0]);
});

it('brings back a vehicle that was left behind, and gives a player who gets in the controls of a helicopter', async () => {
  const { world, step, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { soldiers: 0, civilians: 0 },
  });
  const tanks = () => world.vehicles.filter(({ kind, team }) => kind === 'tank' && team === 'gardens');
  const [tank] = tanks();
  const at = tank?.pos.clone() ?? new V();
  const driver = world.addCharacter({ team: 'gardens', shirt: 0 });
  tank?.enter(driver);
  driver.input.moveY = 1;
  step(4);
  expect(tank?.pos.distanceTo(at)).toBeGreaterThan(5);
  world.removeCharacter(driver);

  const heli = world.vehicles.find(({ kind, team }) => kind === 'heli' && team === player.team);
  const pilot = world.addCharacter({ team: player.team, shirt: 0 });
  expect([heli?.enter(pilot), heli?.enter(player)]).toEqual([true, true]);
  step();
  expect([heli?.driver === player, pilot.state]).toEqual([true, 'ground']);

  step(62);
  expect([tank?.removed, tanks().map(({ pos }) => pos.distanceTo(at) < 1)]).toEqual([true, [true]]);
});

it('keeps a tank that soldiers have manned for the players of their side, who get their seats on request', async () => {
  const { world, step, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { civilians: 0 },
  });
  const friend = world.join({ name: 'Friend', prefs: { side: player.team } }).character!;
  const tanks = world.vehicles.filter(({ kind }) => kind === 'tank');
  const tank = tanks.find(({ team }) => team === player.team)!;
  const enemyTank = tanks.find(({ team }) => team !== player.team)!;
  step(20);
  const soldiers = tank.crew;
  expect(soldiers).toHaveLength(2);
  const askFor = (vehicle: typeof tank, character: Character) => {
    const { x, y, z } = vehicle.pos;
    character.placeOnGround({ x: x + 4, y, z });
    character.faceToward(vehicle.pos);
    const offer = findInteraction(character, world);
    offer?.run();
    return offer?.label;
  };
  expect([askFor(enemyTank, player), askFor(tank, player), askFor(tank, friend)]).toEqual([
    undefined,
    'Get in: Tank (Driver and main gun)',
    'Get in: Tank (Machine gunner)',
  ]);
  step(5);
  expect(tank.crew).toEqual([player, friend]);
  expect(soldiers.map((soldier) => (soldier as Character).inVehicle)).toEqual([false, false]);

  tank.exit(player);
  step(10);
  expect(tank.crew).toEqual([friend]);
});

it("lets both sides' jets take off past the street lights", async () => {
  const { world, step } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { soldiers: 0, civilians: 0 },
  });
  const jets = world.vehicles.filter(({ kind }) => kind === 'jet');
  for (const jet of jets) {
    const pilot = world.addCharacter({ team: jet.team, shirt: 0 });
    jet.enter(pilot);
    pilot.input.moveY = 1;
  }
  step(5.5);
  expect(jets.map(({ health, pos }) => [health, pos.y > 15])).toEqual([
    [500, true],
    [500, true],
  ]);
});

it('fills both sides with soldiers, who fight within 30 s, take points and man vehicles', async () => {
  const { world, step, player } = await createTestWorld({ map: 'city', mode: 'war' });
  const shots: number[] = [];
  world.events.on('shot', () => shots.push(world.time));
  step();
  const count = (team: string) => world.characters.filter((character) => character.team === team).length;
  expect([count('hillside'), count('gardens'), count('neutral')]).toEqual([12, 12, 24]);
  // What bullets take part of; clothes alone show no armour in a player's HUD.
  expect(world.characters.filter(({ armor }) => armor > 0)).toEqual([player]);
  step(50);
  expect(shots[0]).toBeLessThan(30);
  expect(world.vehicles.some(({ driver }) => driver !== undefined && driver !== player)).toBe(true);
  expect((world.status(undefined).places as { owner?: string }[]).some(({ owner }) => owner)).toBe(true);
});

it('sends soldiers back to a place of theirs that a player is about to take', async () => {
  const { world, step, player } = await createTestWorld({
    map: 'city',
    mode: 'war',
    settings: { civilians: 0 },
  });
  const { armies, places } = world.mode as unknown as { armies: Army[]; places: CapturePoint[] };
  const park = places.find(({ id }) => id === 'park')!;
  Object.assign(park, { owner: 'gardens', side: 'gardens', progress: 1 });
  const [, gardens] = armies;
  const defenders = () => gardens!.squads.filter(({ objective }) => objective === park).length;
  step();
  expect(defenders()).toBe(0);
  player.placeOnGround(park.pos);
  gardens!.untilOrders = 0;
  step();
  expect(defenders()).toBe(1);
});
