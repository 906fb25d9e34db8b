// Shots at targets where a remote player saw them.
import { beforeEach, expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { hitZone } from '#simulation/combat/hitZones.ts';
import { PoseHistory } from '#simulation/lagCompensation/poseHistory.ts';
import { SmallWorld } from '../testing/smallWorld.ts';

const RATE = 20;
const DELAY = 0.2;

let world: SmallWorld;
let history: PoseHistory;
let shooter: Character;
let target: Character;

beforeEach(() => {
  world = new SmallWorld();
  history = new PoseHistory(RATE, 0.4);
  shooter = world.character(0, 10);
  target = world.character(0, 0);
  world.seenBy = (attacker) => history.seenAt(world.time - DELAY, attacker);
  record();
});

/** Lets time pass without any movement. */
function record(seconds = 1): void {
  for (let n = seconds * RATE; n > 0; n--) {
    world.time += 1 / RATE;
    for (const character of world.characters) character.updateHitbox();
    history.record(world);
  }
}

/** Shoots at a point beside the target's first position, at a height. */
const shootAt = (x: number, y: number) => {
  const origin = new V(x, y, 10);
  return world.hitscan(origin, new V(0, 0, -1), 30, shooter);
};

test('a target is hit between two records, and the hit is where it is now', () => {
  target.pos.x = 1;
  record(1 / RATE);
  world.time += DELAY - 0.5 / RATE;
  expect(shootAt(0.9, 1).character).toBe(target);
  expect(shootAt(0.1, 1).character).toBe(target);
  expect(shootAt(0, 1).character).toBeUndefined();
  const { point, distance } = shootAt(0.5, 1);
  expect([point.x, point.y, distance]).toEqual([
    expect.closeTo(1),
    expect.closeTo(1),
    expect.closeTo(9.55, 1),
  ]);
});

test.each<[string, () => void]>([
  ['died', () => target.setState('dead')],
  ['was teleported', () => target.placeOnGround(new V(30, 0, 0))],
  ['got into a vehicle', () => world.tank(20, 0, 'neutral').enter(target)],
  ['was removed', () => world.removeCharacter(target)],
])('a target is not hit who %s meanwhile', (_, change) => {
  expect(shootAt(0, 1).character).toBe(target);
  change();
  record(1 / RATE);
  expect(shootAt(0, 1).character).toBeUndefined();
});

test.each<[string, Partial<Character>, Partial<Character>, number, number, string]>([
  ['upright who now lies', {}, { prone: 1 }, 0, 1.8, 'head'],
  ['upright who now crouches', {}, { crouch: 1 }, 0, 1.8, 'head'],
  ['crouching who is now upright', { crouch: 1 }, { crouch: 0 }, 0, 1.18, 'head'],
  ['leaning who is now upright', { lean: 0.45 }, {}, 0.45, 1.8, 'head'],
  ['upright who now leans', {}, { lean: 0.45 }, 0, 1.8, 'head'],
  ['turned around since', {}, { yaw: Math.PI }, 0.35, 1.2, 'arms'],
  ['turned aside since', {}, { yaw: Math.PI / 2 }, 0, 1.3, 'thorax'],
  ['lying who now stands', { prone: 1, yaw: Math.PI }, { prone: 0, yaw: 0 }, 0, 0.3, 'head'],
])('a body that was %s is hit in the zone that the shooter saw', (_, then, now, x, y, zone) => {
  Object.assign(target, then);
  record();
  Object.assign(target, { lean: 0, prone: 0 }, now);
  record(1 / RATE);
  const { character, point } = shootAt(x, y);
  expect([character, hitZone(target, point, new V(0, 0, -1))]).toEqual([target, zone]);
});

test('a shot at the legs of someone who now lies on a hillside does not hit the head', () => {
  Object.assign(world.map, { heightAt: (_x: number, z: number) => -0.4 * z });
  target.prone = 1;
  record(1 / RATE);
  const { character, point } = shootAt(0, 0.3);
  expect([character, hitZone(target, point)]).toEqual([target, 'legs']);
});

test('someone who lay facing uphill and has turned since is hit where the head was', () => {
  Object.assign(world.map, { heightAt: (_x: number, z: number) => -0.4 * z });
  target.prone = 1;
  record();
  target.yaw = Math.PI;
  record(1 / RATE);
  const { character, point } = shootAt(0, 0.7);
  expect([character, hitZone(target, point)]).toEqual([target, 'head']);
});

test('who sits in a vehicle was shown it, and what drives beside it, later than the rest', () => {
  const tanks = [0, 6, 60].map((x) => world.tank(x, 20));
  tanks[0]?.enter(shooter);
  for (let n = 0; n < 8; n++) {
    for (const { group } of tanks) group.position.z++;
    record(1 / RATE);
  }
  const { hull } = history.seenAt(world.time - 4 / RATE, shooter, world.time - 2 / RATE);
  const metresBehind = tanks.map((tank) => tank.group.position.z - (hull(tank)?.position.z ?? 0));
  expect(metresBehind.map(Math.round)).toEqual([2, 2, 4]);
});
