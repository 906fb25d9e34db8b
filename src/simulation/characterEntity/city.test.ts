// Characters in the built-in city.
import { beforeAll, expect, test } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { waveHeight } from '#core/waves.ts';
import { builtCity } from '#testing/bench/city.ts';
import { WalkingWorld } from './testing/walkingWorld.ts';

let world: WalkingWorld;

beforeAll(async () => {
  world = new WalkingWorld(await builtCity());
  world.waveHeight = (x = 0, z = 0) => waveHeight(x, z, world.time);
});

test('wandering characters stay on the streets and out of walls', () => {
  const random = mulberry32(5);
  const { interest } = world.map;
  const astray: string[] = [];
  let farthest = 0;
  for (let n = 0; n < 60; n++) {
    const start = interest[Math.floor(random() * interest.length)] ?? new V();
    const person = world.person(start.x, start.z, start.y);
    for (let part = 0; part < 15; part++) {
      person.yaw = random() * Math.PI * 2;
      if (random() < 0.3) person.jump();
      world.act(person, 2, { moveY: 1, sprint: random() < 0.5, crouch: random() < 0.2 });
      const { x, y, z } = person.pos;
      const stands = person.state !== 'ground' || Math.abs(y - world.groundHeight(x, z, y)) < 0.01;
      const isInWall = world.map
        .solidsAt(x, z)
        .some(({ rect, minY, maxY }) => y < maxY - 0.05 && y + 1 > minY && rect.contains(x, z));
      if (!stands || isInWall) astray.push(`${person.state} at ${x}, ${y}, ${z}`);
    }
    farthest = Math.max(farthest, person.pos.distanceTo(start));
  }
  expect(astray).toEqual([]);
  expect(farthest).toBeGreaterThan(40);
  expect(world.problems).toEqual([]);
});

test('lies on the pier, walks off its end into the sea, and swims ashore', () => {
  const [pier = new V()] = world.map.places('pier');
  const person = world.person(pier.x, pier.z, pier.y + 0.5);
  expect(world.act(person, 1, { prone: true }).stance).toBe('prone');
  world.act(person, 1);
  person.yaw = Math.PI;
  for (let n = 0; n < 30 && person.state !== 'swim'; n++) world.act(person, 1, { moveY: 1 });
  expect(person.state).toBe('swim');
  const shore = world.map.nearestLand(person.pos.x, person.pos.z) ?? pier;
  for (let n = 0; n < 14 && person.state === 'swim'; n++) {
    person.faceToward(shore);
    world.act(person, 1, { moveY: 1 });
  }
  expect(person.state).toBe('ground');
});
