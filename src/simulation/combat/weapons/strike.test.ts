// Shots in a full world, from the muzzle to the damaged target.
import { beforeEach, expect, it } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { loadEngine } from '#simulation/physics/engine.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { strike } from './strike.ts';

const { glock, shotgun } = ITEMS;

let world: SmallWorld;
let shooter: Character;

beforeEach(() => {
  world = new SmallWorld(kitMap((kit) => kit.solid(0, -10, 8, 1, 0, 0, 4, 'metal')));
  shooter = world.character(0, 2, 0, { team: 'blue' });
});

/** Fires from the eyes at a point. */
function shoot(at: V, gun = glock): void {
  const eyes = shooter.eyeWorld(new V());
  const direction = at.clone().sub(eyes).normalize();
  const { character, prop, point, distance } = world.hitscan(eyes, direction, gun.range, shooter);
  strike(shooter, gun, { character, prop, point, distance }, direction);
}

it('characters are hit where the bullet goes, through what they wear there', () => {
  const actor = world.character(0, -4);
  const zones: unknown[] = [];
  world.events.on('hurt', ({ zone, amount }) => zones.push([zone, Math.round(amount * 10) / 10]));
  shoot(new V(0, 1.8, -4));
  actor.inv.add(makeItem('heavyHelmet'));
  actor.health = 100;
  shoot(new V(0, 1.8, -4));
  shoot(new V(0, 0.4, -4));
  shoot(new V(0.36, 1.3, -4));
  shoot(new V(0, 1.3, -4), shotgun);
  shoot(new V(0, 2.4, -4));
  expect(zones).toEqual([
    ['head', 66],
    ['head', 30.4],
    ['legs', 19.5],
    ['arms', 18],
    ['thorax', 12],
  ]);
});

it('a shot still resolves when mode hooks and listeners throw', () => {
  const crowd = [-3, -4, -5].map((z) => world.character(0, z));
  // A falling body would shield the others.
  world.corpses.configure({ bodyLifetime: 0 });
  const broken = (): never => {
    throw new Error('no idea');
  };
  world.mode = {
    canDamage: broken,
    modifyHitZone: broken,
    modifyDamage: broken,
    onHurt: broken,
    onDeath: broken,
  };
  world.events.on('hurt', broken);
  world.events.on('died', broken);
  for (let n = 0; n < 6; n++) shoot(new V(0, 1.8, -8));
  expect(crowd.map(({ alive }) => alive)).toEqual([false, false, false]);
  expect(world.problems).toHaveLength(7);
});

it('objects take it, and pellets do half the damage', async () => {
  world.physics = new Physics(await loadEngine(), world);
  const post = world.objects.create(
    {
      label: 'Post',
      size: [1, 2, 1],
      color: 0x888888,
      physics: { mode: 'fixed', mass: 1 },
      components: { health: { maximum: 100 } },
    },
    { position: [3, 1, -5] },
  );
  world.pass(0.1);
  const { health } = world.objects.require(post);
  shoot(new V(3, 1, -5));
  shoot(new V(3, 1, -5), shotgun);
  expect([health, world.objects.require(post).health]).toEqual([100, expect.closeTo(100 - 30 - 12 / 2, 0)]);
  shoot(new V(3, 1, -5), { ...glock, ammo: '', damage: Infinity });
  expect(world.objects.has(post)).toBe(false);
  world.dispose();
});

it('hulls take an eighth, unless the gun says what they take', () => {
  const taken: unknown[] = [];
  const boat = { damage: (amount: number) => taken.push(amount) };
  const vehicle = { damage: (...hit: unknown[]) => taken.push(hit) };
  const end = { point: new V(), distance: 5 };
  strike(shooter, glock, { ...end, boat }, new V(0, 0, -1));
  strike(shooter, { ...glock, hullDamage: 7 }, { ...end, boat }, new V(0, 0, -1));
  strike(shooter, glock, { ...end, vehicle }, new V(0, 0, -1));
  expect(taken).toEqual([30 / 8, 7, [30, 'bullet', shooter]]);
});
