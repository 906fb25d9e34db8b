import { expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { FiringRange, WALL_Z } from '../testing/firingRange.ts';

const SHELL = { direct: 60, splash: { damage: 100, radius: 6 } };

test('a shell leaves its own vehicle, hits another directly, and its blast reaches a third', () => {
  const world = new FiringRange();
  const tanks = [world.tank(0, 0), world.tank(30, 0), world.tank(28, 5)];
  const crew = world.character();
  tanks[1]?.enter(crew);
  world.ordnance.fire({
    pos: new V(0, 0.5, 0),
    vel: new V(160, 0, 0),
    def: SHELL,
    owner: undefined,
    vehicle: tanks[0],
  });
  world.pass(1, 0.1);
  expect(tanks.map(({ health }) => health)).toEqual([1400, 1340, expect.closeTo(1326, 0)]);
  expect([crew.health, world.ordnance.list.length]).toEqual([100, 0]);
});

test('a shell damages the boat that it hits', () => {
  const world = new FiringRange();
  const boat = world.rowboat(0, -10, Math.PI / 2);
  const pos = new V(0, boat.pos.y + 0.3, 0);
  world.ordnance.fire({ pos, vel: new V(0, 0, -160), def: SHELL, owner: undefined });
  world.pass(0.5);
  expect(boat.maxHp - boat.hp).toBe(SHELL.direct);
});

test('a shell explodes at loose things in its way', async () => {
  const world = await new FiringRange().withPhysics();
  const explosions = world.record('explosion');
  world.physics?.addProp('crate', new V(0, 0, -10));
  world.ordnance.fire({ pos: new V(0, 0.5, 0), vel: new V(0, 0, -160), def: SHELL, owner: undefined });
  world.pass(0.5);
  expect(explosions.map(({ pos }) => pos.z)).toEqual([expect.closeTo(-9.5, 0)]);
});

test('an endless blast kills, and flings what is loose no farther than a strong one', async () => {
  const world = await new FiringRange().withPhysics();
  const victim = world.dummy(2, -10);
  const crate = world.physics?.addProp('crate', new V(0, 0, -12));
  world.explode(new V(0, 0.3, -10), { damage: Infinity, radius: 4 });
  world.pass(1);
  expect([victim.alive, Math.hypot(...Object.values(crate?.body.translation() ?? {})) < 50]).toEqual([
    false,
    true,
  ]);
});

test('the wall that a shell hits covers only those behind it', () => {
  const world = new FiringRange();
  for (const z of [WALL_Z + 3, WALL_Z - 3]) world.dummy(2, z);
  const hurt = world.record('hurt');
  world.ordnance.fire({ pos: new V(0, 1.3, -20), vel: new V(0, 0, -160), def: SHELL, owner: undefined });
  world.pass(1);
  expect(hurt.map(({ amount }) => amount)).toEqual([expect.closeTo(55, 0), expect.closeTo(13.6, 0)]);
});

test('lying on a floor is no better cover than lying on the ground', () => {
  const taken = [false, true].map((hasFloor) => {
    const world = new SmallWorld(kitMap((kit) => hasFloor && kit.platform(0, 0, 20, 20, 0, 0.2)));
    const character = world.character(0, 0, 0.2);
    character.input.prone = true;
    world.pass(1);
    expect(character.stance).toBe('prone');
    world.explode(new V(0, character.pos.y, 3), { damage: 50, radius: 7 });
    return character.maxHealth - character.health;
  });
  expect(taken[1]).toBeCloseTo(taken[0] ?? 0);
});

test('a shell that hits a ceiling hurts those below more than those on the floor above', () => {
  const world = new SmallWorld(kitMap((kit) => kit.platform(0, 0, 20, 20, 0, 3)));
  const [below, above] = [0, 3].map((y) => Object.assign(world.character(2, 0, y), { health: 1000 }));
  world.ordnance.fire({ pos: new V(0, 1, 0), vel: new V(0, 160, 0), def: SHELL, owner: undefined });
  world.pass(0.1);
  expect(above?.pos.y).toBeCloseTo(3);
  expect(1000 - (below?.health ?? 0)).toBeGreaterThan(50);
  expect(1000 - (above?.health ?? 0)).toBeLessThan(25);
});

test('a frozen bomb hurts people as much as a loose one, but not those behind a wall', async () => {
  const world = await new FiringRange().withPhysics();
  const people = [WALL_Z + 3, WALL_Z - 2].map((z) => world.dummy(0, z));
  const lost = [false, true].map((frozen) => {
    const bomb = world.objects.create(
      {
        label: 'Bomb',
        size: [0.6, 0.9, 0.6],
        color: 0,
        physics: { mode: 'dynamic' },
        components: { explosion: { damage: 100, radius: 6 } },
      },
      { position: [0, 0.45, WALL_Z + 0.31] },
    );
    world.objects.freeze(bomb, frozen);
    for (const person of people) person.health = 1000;
    world.objects.action(bomb, { type: 'explode' });
    world.objects.remove(bomb);
    return people.map(({ health }) => Math.round(1000 - health));
  });
  expect(lost[0]?.[0]).toBeGreaterThan(50);
  expect(lost[0]?.[1]).toBeLessThan(25);
  expect(lost[1]).toEqual(lost[0]);
});

test.each([
  [0.3, 0.4],
  [0.42, 0.5],
])('a bench from %f to %f m over a grenade is no cover for those around', (bottom, top) => {
  const world = new SmallWorld(kitMap((kit) => kit.solid(0, 0, 2, 0.6, 0, bottom, top)));
  const victim = Object.assign(world.character(0, 2), { health: 1000 });
  world.explode(new V(0, 0.05, 0), { damage: 100, radius: 6 });
  expect(1000 - victim.health).toBeGreaterThan(50);
});

test.each([
  ['a dropped bomb explodes on the ground', SHELL, 1],
  ['a round without a warhead ends on the ground', {}, 0],
  ['a shell that hits nothing expires', { ...SHELL, gravity: 0 }, 0],
  ['a shell of extreme speed does not stall the step', { ...SHELL, gravity: -1e12 }, 0],
])('%s', (_name, def, count) => {
  const world = new FiringRange();
  const explosions = world.record('explosion');
  world.ordnance.fire({ pos: new V(0, 20, 0), vel: new V(), def, owner: undefined, look: 'bomb' });
  world.pass(12.2, 0.1);
  expect([explosions.length, world.ordnance.list.length]).toEqual([count, 0]);
});

test('a hook that clears the round during a blast stops the other shells', () => {
  const world = new FiringRange();
  const explosions = world.record('explosion');
  world.mode = { onExplosion: () => world.clearRound() };
  for (const x of [0, 9])
    world.ordnance.fire({ pos: new V(x, 0, 0), vel: new V(), def: SHELL, owner: undefined });
  world.pass(1);
  expect(explosions).toHaveLength(1);
});

test('a shell whose owner has left spares its team and is still credited', () => {
  const world = new FiringRange();
  world.friendlyFire = false;
  const owner = world.armed('rock', { x: 20 });
  world.armed('rock', { x: 2 });
  const enemy = world.dummy(-2, 0);
  const hurt = world.record('hurt');
  world.ordnance.fire({ pos: new V(0, 5, 0), vel: new V(), def: SHELL, owner });
  owner.removed = true;
  world.pass(2);
  expect(world.characters.includes(owner)).toBe(false);
  expect(hurt.map(({ character, attacker }) => [character === enemy, attacker === owner])).toEqual([
    [true, true],
  ]);
});
