import { beforeEach, expect, test } from 'vitest';
import { flatDistance } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { TestBoat } from '../testing/testBoat.ts';
import { testCar } from '../testing/testCar.ts';

let world: WalkingWorld;
let boat: TestBoat;
let sailor: Character;

beforeEach(() => {
  world = new WalkingWorld(kitMap(() => {}, { heightAt: () => -9 }));
  world.water = 0;
  boat = new TestBoat(2, 0, 1);
  sailor = world.act(world.character(), 0.1);
});

test('climbs aboard, takes the helm, steers and gets up', () => {
  expect(sailor.state).toBe('swim');
  sailor.yaw = 0.5;
  expect(sailor.climb(boat)).toBe(true);
  expect(sailor.worldYaw()).toBeCloseTo(0.5);
  expect(sailor.model.group.parent).toBe(boat.group);
  world.act(sailor, 3, { moveX: 1 });
  expect(sailor.local.x).toBeLessThanOrEqual(1);
  expect(sailor.hitTest(boat.toWorld(sailor.local, new V()).setY(1))).toBe(true);

  expect(sailor.pos.distanceTo(boat.toWorld(sailor.local, new V()))).toBeLessThan(0.01);

  expect(sailor.sit(boat.helm)).toBe(true);
  const other = world.character();
  other.board(boat, new V());
  expect(other.sit(boat.helm)).toBe(false);
  world.act(sailor, 0.1, { moveY: 1, moveX: 0.5 });
  expect(boat.driven).toEqual([1, -0.5]);
  sailor.faceToward(new V(2, 1, -50));
  expect(sailor.lookDir(new V()).z).toBeLessThan(-0.9);
  expect([sailor.stand(), sailor.state, boat.helm.occupant]).toEqual([true, 'deck', undefined]);
});

test('climbs aboard beside those who have climbed in at the same place', () => {
  const friends = Array.from({ length: 5 }, () => world.act(world.character(), 0.1));
  for (const friend of friends) {
    expect(friend.climb(boat)).toBe(true);
    friend.sit(boat.helm);
  }
  const places = friends.map(({ seat, local }) => seat?.pos ?? local);
  const gaps = places.flatMap((one, index) =>
    places.slice(index + 1).map((other) => flatDistance(one, other)),
  );
  expect(Math.min(...gaps)).toBeGreaterThan(0.6);
});

test('jumps off with the speed of the boat, tired or not', () => {
  sailor.climb(boat);
  world.modeClass = { stamina: { jump: { cost: 20, whenExhausted: false } } };
  sailor.exhausted = true;
  expect(sailor.jump()).toBe(true);
  expect(sailor.vel.toArray()).toEqual([3, 6.4, 0]);
  expect(sailor.stamina).toBeGreaterThan(95);
  expect([sailor.state, boat.passengers.size, sailor.boat]).toEqual(['air', 0, undefined]);
  expect(sailor.model.group.parent).toBe(world.scene);
});

test('goes over the side of a sinking boat; the dead go down with it', () => {
  const victim = world.character();
  victim.board(boat, new V());
  victim.setState('dead');
  sailor.climb(boat);
  sailor.sit(boat.helm);
  for (const passenger of [victim, sailor]) passenger.onBoatSinking(boat);
  expect([...boat.passengers]).toEqual([victim]);
  expect([sailor.state, boat.helm.occupant]).toEqual(['swim', undefined]);
  expect(Math.abs(boat.toLocal(sailor.pos, new V()).x)).toBeGreaterThan(1.2);
});

test('a disposed character frees its seat, even if already marked as removed', () => {
  const gone: unknown[] = [];
  world.events.on('actorRemoved', ({ actor }) => gone.push(actor));
  sailor.climb(boat);
  sailor.sit(boat.helm);
  sailor.removed = true;
  sailor.dispose();
  sailor.dispose();
  expect([boat.helm.occupant, boat.passengers.size, gone]).toEqual([undefined, 0, [sailor]]);
  expect(sailor.model.group.parent).toBeNull();

  const driver = world.character();
  const { crew } = testCar(driver);
  expect(driver.velocity(new V()).toArray()).toEqual([1, 2, 3]);
  driver.dispose();
  expect(crew.size).toBe(0);
});

test.each<[string, (person: Character) => unknown]>([
  ['the ground', (person) => person.placeOnGround(new V(40, 0, 0))],
  ['another car', (person) => testCar(person)],
  ['another boat', (person) => person.board(new TestBoat(9, 9), new V())],
])('a character put onto %s leaves its previous seat', (_name, move) => {
  sailor.climb(boat);
  sailor.sit(boat.helm);
  move(sailor);
  expect([boat.helm.occupant, boat.passengers.size, sailor.seat]).toEqual([undefined, 0, undefined]);
  const driver = world.character();
  const { car, crew } = testCar(driver);
  move(driver);
  expect(crew.size).toBe(0);
  expect(driver.vehicle).not.toBe(car);
  expect(driver.model.group.visible).toBe(driver.vehicle === undefined);
});

test('dead characters are moved but not revived', () => {
  sailor.climb(boat);
  sailor.die();
  sailor.placeOnGround(new V(40, 0, 0));
  expect([sailor.state, sailor.pos.x, sailor.boat, sailor.hitTop]).toEqual([
    'dead',
    40,
    undefined,
    -Infinity,
  ]);
});
