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
    const character = world.character(start.x, start.z, start.y);
    for (let part = 0; part < 15; part++) {
      character.yaw = random() * Math.PI * 2;
      if (random() < 0.3) character.jump();
      world.act(character, 2, { moveY: 1, sprint: random() < 0.5, crouch: random() < 0.2 });
      const { x, y, z } = character.pos;
      const stands = character.state !== 'ground' || Math.abs(y - world.groundHeight(x, z, y)) < 0.01;
      const isInWall = world.map
        .solidsAt(x, z)
        .some(({ rect, minY, maxY }) => y < maxY - 0.05 && y + 1 > minY && rect.contains(x, z));
      if (!stands || isInWall) astray.push(`${character.state} at ${x}, ${y}, ${z}`);
    }
    farthest = Math.max(farthest, character.pos.distanceTo(start));
  }
  expect(astray).toEqual([]);
  expect(farthest).toBeGreaterThan(40);
  expect(world.problems).toEqual([]);
});

test('lies on the pier, walks off its end into the sea, and swims ashore', () => {
  const [pier = new V()] = world.map.places('pier');
  const character = world.character(pier.x, pier.z, pier.y + 0.5);
  expect(world.act(character, 1, { prone: true }).stance).toBe('prone');
  world.act(character, 1);
  character.yaw = Math.PI;
  for (let n = 0; n < 30 && character.state !== 'swim'; n++) world.act(character, 1, { moveY: 1 });
  expect(character.state).toBe('swim');
  const shore = world.map.nearestLand(character.pos.x, character.pos.z) ?? pier;
  for (let n = 0; n < 14 && character.state === 'swim'; n++) {
    character.faceToward(shore);
    world.act(character, 1, { moveY: 1 });
  }
  expect(character.state).toBe('ground');
});
