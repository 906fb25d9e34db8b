import { beforeEach, describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { loadEngine } from '#simulation/physics/engine.ts';
import { Physics } from '#simulation/physics/physics.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { SmallWorld } from '../testing/smallWorld.ts';

const AHEAD = new V(0, 0, -1);

describe('a shot on land', () => {
  let world: SmallWorld;
  let shooter: Character;
  /** From the shooter's eyes. */
  const shoot = (direction = AHEAD, range = 30) =>
    world.hitscan(shooter.eyeWorld(new V()), direction.clone().normalize(), range, shooter);

  beforeEach(() => {
    world = new SmallWorld(kitMap((kit) => kit.solid(0, -10, 8, 1, 0, 0, 4, 'metal')));
    shooter = world.character(0, 2);
  });

  it('hits the first character on its way, at the entry point', () => {
    const [near, far] = [world.character(0, -4), world.character(0, -3)];
    const hit = shoot();
    expect(hit).toMatchObject({ character: far, effect: 'blood' });
    expect(hit.distance).toBeCloseTo(5 - far.radius, 0);
    expect(hit.point.z).toBeCloseTo(2 - hit.distance, 9);
    far.setState('dead');
    expect(shoot().character).toBe(near);
  });

  it('misses beside and above characters, and above prone ones', () => {
    const actor = world.character(0.6, -4);
    expect(shoot().effect).toBe('metal');
    actor.pos.x = 0;
    actor.prone = 1;
    actor.updateHitbox();
    expect(shoot().effect).toBe('metal');
    expect(shoot(new V(0, -1.4, -6))).toMatchObject({ character: actor });
    actor.prone = 0;
    actor.updateHitbox();
    expect(shoot(new V(0, 0.6, -6)).character).toBeUndefined();
  });

  it('stops at a wall, but hits a character touching it', () => {
    const wall = shoot();
    expect(wall).toEqual({ point: expect.anything(), distance: expect.closeTo(11.5), effect: 'metal' });
    const behind = world.character(0, -12);
    expect(shoot().character).toBeUndefined();
    behind.pos.z = -9.2;
    behind.updateHitbox();
    expect(shoot().character).toBe(behind);
  });

  it('ends in the ground or the sky, and ignores an invalid origin', () => {
    expect(shoot(new V(0, -1, -1))).toMatchObject({ effect: 'dirt' });
    expect(shoot(new V(0, -1, -1)).distance).toBeCloseTo(shooter.eyeHeight * Math.SQRT2, 1);
    expect(shoot(new V(0, 1, 0))).toEqual({ point: expect.anything(), distance: 30 });
    expect(world.hitscan(new V(Number.NaN, 1, 0), AHEAD, 30, shooter)).toMatchObject({ distance: 0 });
  });

  it("hits vehicles, except the shooter's", () => {
    const [own, other] = [world.tank(0, 2), world.tank(0, -5.6)];
    // From inside the hull, so that the shot has to pass through it.
    own.seatEye = (_, out) => out.set(0, 1, 2);
    own.enter(shooter);
    expect(shoot()).toMatchObject({ vehicle: other, effect: 'metal', distance: expect.closeTo(4, 0) });
    other.removed = true;
    expect(shoot().vehicle).toBeUndefined();
  });

  it('hits props and fixed objects, which take the hit', async () => {
    world.physics = new Physics(await loadEngine(), world);
    const crate = world.physics.addProp('crate', new V(0, 0, -5));
    const barrel = world.physics.addProp('barrel', new V(-3, 0, -5));
    const definition = {
      label: 'Post',
      size: [1, 2, 1],
      color: 0x888888,
      physics: { mode: 'fixed', mass: 1 },
    };
    const post = world.objects.create(definition, { position: [3, 1, -5] });
    world.pass(0.5);
    const low = shoot(new V(0, -1.2, -7));
    expect(low).toMatchObject({ prop: crate, effect: 'wood' });
    expect(shoot(new V(-3, -1.2, -7))).toMatchObject({ prop: barrel, effect: 'metal' });
    const hit = shoot(new V(3, -0.6, -7));
    expect(hit.prop).toMatchObject({ object: world.objects.require(post) });
    world.dispose();
  });
});

describe('a shot at sea', () => {
  it('hits boats on high lakes', () => {
    const lake = { heightAt: () => 11, waterHeightAt: () => 20 };
    const world = new SmallWorld(kitMap(() => {}, lake));
    const boat = world.rowboat();
    const shooter = world.character(0, 10);
    expect(world.hitscan(new V(0, 25, 0), new V(0, -1, 0), 9, shooter).boat).toBe(boat);
  });

  it('splashes, and hits the hulls of others', () => {
    const world = new SmallWorld(kitMap(() => {}, { size: 100, heightAt: () => -9, ocean: true }));
    const [own, other] = [world.rowboat(0, 0), world.rowboat(0, -12)];
    const sailor = world.character();
    sailor.board(own, new V(0, 0.4, 0));
    const eyes = sailor.eyeWorld(new V());
    const shoot = (x: number, y: number, z: number) =>
      world.hitscan(eyes, new V(x, y, z).normalize(), 200, sailor);
    expect(shoot(0, -0.15, -1)).toMatchObject({ boat: other, effect: 'wood' });
    const splash = shoot(1, -0.2, 0);
    expect(splash.effect).toBe('splash');
    expect(splash.point.y).toBeCloseTo(world.waveHeight(splash.point.x, splash.point.z), 1);
    expect(world.hitscan(eyes, new V(0, -1, 0), 20, sailor)).toMatchObject({ effect: 'splash' });
  });
});
