import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { Brawler } from './testing/brawler.ts';
import { FiringRange } from './testing/firingRange.ts';

const WEAPONS = ['rifle', 'shotgun', 'glock', 'rpg', 'katana', 'grenade', 'smokeGrenade', 'rock'];

/** Fights with every kind of weapon among props, replacing the fallen. Returns the final state. */
async function fight(seed: number, steps: number) {
  const world = await new FiringRange({}, seed).withPhysics();
  const deaths = world.record('died');
  for (let n = 0; n < 6; n++) world.physics?.addProp('crate', new V(3 * n - 8, 0, -3), 0);
  const spawn = (n: number): Brawler => {
    const character = world.character(12 * Math.sin(n), 12 * Math.cos(n), 0, { team: `team${n}` });
    const brawler = new Brawler(character, WEAPONS[n] as string, n);
    world.controllers = [...world.controllers, brawler];
    return brawler;
  };
  let brawlers = WEAPONS.map((_, n) => spawn(n));
  for (let step = 0; step < steps; step++) {
    world.simulate(1 / 60);
    if (step % 300 === 0) brawlers = brawlers.map((brawler, n) => (brawler.c.alive ? brawler : spawn(n)));
  }
  return {
    deaths: deaths.length,
    characters: world.characters.map(({ pos, yaw, health, item }) => [...pos, yaw, health, item.ammo]),
    flying: [...world.projectiles.list, ...world.ordnance.list].map(({ mesh }) => [...mesh.position]),
    props: world.physics?.props.map(({ body }) => body.translation()),
    clouds: world.smoke.clouds,
    nextRandom: world.random(),
  };
}

test('the same seed and inputs give the same world after 10,000 steps of fighting', async () => {
  const first = await fight(7, 10_000);
  expect(first.deaths).toBeGreaterThan(20);
  expect(await fight(7, 10_000)).toEqual(first);
  expect((await fight(8, 300)).characters).not.toEqual((await fight(7, 300)).characters);
});
