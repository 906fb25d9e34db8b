import { describe, expect, test } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { NavGrid } from '../navigation/navGrid.ts';
import { PathService } from '../navigation/pathService.ts';
import type { Waypoint } from '../navigation/smoothPath.ts';
import { kitMap } from '../testing/kitMap.ts';
import { testDoor } from '../testing/testDoor.ts';
import { TestPerson, TestWorld } from '../testing/testWorld.ts';
import type { Actor } from '../world.ts';
import { DoorSystem } from './doorSystem.ts';
import type { DoorEvents, DoorHooks } from './doorWorld.ts';

const SOUTH = { x: 0.5, y: 0, z: -5 };
const NORTH = { x: 0.5, y: 0, z: 5 };

/** A wall across the map with a doorway in the middle, under an upper floor. */
function house(changes: Partial<MapObject> = {}) {
  const map = kitMap((kit) => {
    for (const x of [-8.2, 9.2]) kit.solid(x, 0, 16, 0.3, 0, 0, 3);
    kit.platform(0, 0, 32, 32, 0, 3.3);
  });
  const world = Object.assign(new TestWorld<DoorEvents>(map), {
    mode: {} as Partial<DoorHooks>,
    objectModels: { has: () => false },
  });
  const doors = new DoorSystem(world);
  const nav = new NavGrid(map);
  const door = doors.create(testDoor({ position: [0.5, 1, 0], size: [1.4, 2, 0.1], ...changes }));
  const person = new TestPerson(SOUTH.x, SOUTH.z);
  world.characters = [person];
  const route = (actor?: Actor, from = SOUTH, to = NORTH): Waypoint[] | undefined => {
    const paths = new PathService(nav, { budgetMs: Infinity });
    let result: Waypoint[] | undefined;
    const done = (found: typeof result): void => {
      result = found;
    };
    paths.request(from.x, from.z, to.x, to.z, done, { actor, fromY: from.y, toY: to.y });
    paths.update();
    return result;
  };
  return { world, doors, door, nav, person, route };
}

test('without doors a view is the grid itself, and its own for each character with them', () => {
  const { doors, nav, person } = house();
  expect(nav.forActor(person)).toBe(nav.forActor(person));
  expect(nav.forActor(person)).not.toBe(nav.forActor());
  expect(nav.forActor(person).blocked).toBe(nav.blocked);
  doors.clear();
  expect(nav.forActor(person)).toBe(nav);
});

describe('a closed door', () => {
  test('is passable for characters that may open it, and blocks the others', () => {
    const { doors, person, route, world } = house();
    expect(route(person)).toEqual([NORTH]);
    expect(route()).toBeUndefined();
    person.alive = false;
    expect(route(person)).toBeUndefined();
    person.alive = true;
    expect(route(person)).toEqual([NORTH]);
    doors.setLocked('door', true);
    expect(route(person)).toBeUndefined();
    world.mode.canUseDoor = () => true;
    doors.revision++;
    expect(route(person)).toEqual([NORTH]);
  });

  test('blocks standing in it too, but not on another floor', () => {
    const { person, route, nav } = house();
    expect(nav.forActor(person).nearestOpen(0.5, 0.2)).toMatchObject({ x: 0.5, z: 0.2 });
    const beside = nav.forActor().nearestOpen(0.5, 0.2);
    expect(Math.abs(beside?.z ?? 0)).toBeGreaterThan(0.6);
    expect(nav.forActor().walkable(0.5, 0.2)).toBe(false);
    expect(route(undefined, { ...SOUTH, y: 3.3 }, { ...NORTH, y: 3.3 })).toEqual([{ ...NORTH, y: 3.3 }]);
  });

  test('that is stuck while it opens blocks every character', () => {
    const { door, person, route, doors } = house();
    Object.assign(door, { target: 1, blocked: true, fraction: 0.2 });
    doors.pose(door);
    expect(route(person)).toBeUndefined();
    door.target = 0;
    expect(route(person)).toEqual([NORTH]);
  });
});

test('an open leaf stands in the way where it is, and nowhere else', () => {
  const { door, doors, route } = house({ properties: { swing: 'fixed' } });
  doors.setOpen('door', true);
  doors.update(1);
  expect(door.fraction).toBe(1);
  expect(route()).toEqual([NORTH]);
  // The leaf swung to the south, about the doorway's west side.
  const [a, b] = [
    { x: -2, y: 0, z: -1 },
    { x: 2, y: 0, z: -1 },
  ];
  expect(doors.segmentAllowed(undefined, a, b)).toBe(false);
  expect(doors.segmentAllowed(undefined, { ...a, z: 1 }, { ...b, z: 1 })).toBe(true);
  const around = route(undefined, a, b);
  expect(around?.length).toBeGreaterThan(1);
});

test('a walker opens the door on its way, waits for the leaf, and goes on', () => {
  const { doors, door, person, nav, world } = house();
  const view = nav.forActor(person);
  const seen: string[] = [];
  for (let step = 0; step < 600 && person.pos.z < NORTH.z; step++) {
    doors.update(1 / 60);
    const goes = doors.preparePassage(person, NORTH);
    if (!goes && seen.at(-1) !== 'waits') seen.push('waits');
    if (goes && seen.at(-1) !== 'walks') seen.push('walks');
    if (goes) person.pos.z += 3 / 60;
    else expect(person.pos.z).toBeGreaterThan(-2.5 - 0.6 - 0.1);
    expect(view.clear(person.pos.x, person.pos.z, NORTH.x, NORTH.z)).toBe(true);
  }
  expect(seen).toEqual(['walks', 'waits', 'walks']);
  expect(door).toMatchObject({ fraction: 1, blocked: false });
  expect(door.pos.z).toBeGreaterThan(0);

  // A character that may not open it keeps waiting.
  const locked = house({ properties: { locked: true } });
  locked.person.pos.z = -1.5;
  expect(locked.doors.preparePassage(locked.person, NORTH)).toBe(false);
  expect(locked.door.target).toBe(0);
  expect(world.problems).toEqual([]);
});

test('a search calls the mode hook once per door', () => {
  const { world, person, route, doors } = house();
  let asked = 0;
  world.mode.canUseDoor = () => {
    asked++;
    return false;
  };
  expect(route(person)).toBeUndefined();
  expect(asked).toBe(1);
  doors.revision++;
  route(person);
  expect(asked).toBe(2);
});
