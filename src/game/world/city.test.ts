// Simulates one minute in the bundled city.
import { beforeAll, expect, it } from 'vitest';
import { Guard } from '#core/guard.ts';
import { V } from '#core/vector.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import { builtCity } from '#testing/bench/city.ts';
import { createOnMap } from '../createWorld.ts';
import { Wanderer } from './testing/wanderer.ts';
import type { World } from './world.ts';

const problems: string[] = [];
let world: World;
beforeAll(async () => {
  const guard = new Guard((message) => problems.push(message));
  world = await createOnMap(await builtCity(), { guard });
});

it('characters walk through it, doors and switches work, and dropped items come to rest', () => {
  const { map, doors, objects, physics } = world;
  world.state = 'play';
  world.daylight.start(8);
  physics?.spawnProps(map.def);
  const wanderers = map.interest
    .filter((_, n) => n % 7 === 0)
    .map((spot, n) => {
      const person = world.addCharacter({ team: 'neutral', shirt: 0xffffff });
      person.placeOnGround(spot);
      return new Wanderer(world, person, n);
    });
  world.controllers = wanderers;

  const [place = new V()] = map.places('plaza');
  doors.create(testDoor({ position: [place.x, place.y + 1, place.z] }));
  const { get } = world.objectDefinitions;
  const make = (id: string, x: number, y: number) =>
    objects.create(get.call(world.objectDefinitions, id), { position: [place.x + x, place.y + y, place.z] });
  const [lamp, button, crate] = [
    make('engine.lamp', 2, 1),
    make('engine.button', 3, 1),
    make('engine.crate', 4, 3),
  ];
  objects.connect(button, lamp);
  const starts = wanderers.map(({ c }) => c.pos.clone());

  let travelled = 0;
  for (let step = 0; step < 60 * 60; step++) {
    world.simulate(1 / 60);
    if (step === 60) doors.setOpen('door', true);
    if (step === 120) objects.signal(button, 'power', true);
    if (step % 600 !== 599) continue;
    for (const { c } of wanderers) {
      const { x, y, z } = c.pos;
      const isInWall = map
        .solidsAt(x, z)
        .some(({ rect, minY, maxY }) => y < maxY - 0.05 && y + 1 > minY && rect.contains(x, z));
      if (isInWall || !(Math.abs(y - world.groundHeight(x, z, y)) < 0.05)) {
        problems.push(`${c.state} at ${x.toFixed(2)}, ${y.toFixed(2)}, ${z.toFixed(2)}`);
      }
    }
  }
  for (const [n, { c }] of wanderers.entries()) travelled += c.pos.distanceTo(starts[n] ?? c.pos);

  expect(problems).toEqual([]);
  expect(wanderers.length).toBeGreaterThan(50);
  expect(travelled / wanderers.length).toBeGreaterThan(60);
  expect(wanderers.reduce((sum, { arrivals }) => sum + arrivals, 0)).toBeGreaterThan(5);
  expect(doors.require('door').fraction).toBe(1);
  expect(objects.inspect(lamp).on).toBe(true);
  expect(objects.inspect(crate).position[1]).toBeCloseTo(place.y + 0.5, 1);
  expect(physics?.props.length).toBeGreaterThan(150);
  expect([world.tick, Math.round(world.time)]).toEqual([3600, 60]);
  expect(world.daylight.hour).toBeGreaterThan(8);
  expect(world.replication.records.size).toBeGreaterThan(200);
});
