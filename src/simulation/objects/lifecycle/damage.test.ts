/*
 * Tests damage, blasts, release and contacts against a complete ObjectTestWorld, made anew before
 * each test. Actions go through world.objects or through the hit target stored on a body, and
 * results are read from snapshots (inspect), live records (require) and the change log. Reading
 * that log with takeChanges also empties it, so a second call shows just what happened since the
 * first. Time passes only in world.run, which the tests call where motion, door swings or delayed
 * explosions matter.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { AuthoredObject, ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import { type MutableVector3Tuple, V } from '#core/vector.ts';
import type { ObjectHandle } from '../state/objectRecord.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';
import type { HitTarget } from './hitTarget.ts';

const { 'engine.crate': crate, 'engine.trigger': area } = BUILTIN_OBJECTS;
/**
 * Without components it has no health and cannot be damaged. The behavior key is left out entirely
 * when no rules are given.
 */
const sign = (components: ObjectComponents = {}, rules?: object[]): AuthoredObject => ({
  label: 'Sign',
  size: [1, 2, 0.2],
  color: 0,
  components,
  ...(rules && { behavior: { version: 1, rules } as AuthoredObject['behavior'] }),
});

let world: ObjectTestWorld;
beforeEach(async () => {
  world = await ObjectTestWorld.create();
});
afterEach(() => world.physics?.dispose());

/**
 * The cast hides a missing body, so use this only for objects that have one.
 */
const targetOf = (handle: ObjectHandle) => world.objects.require(handle).body?.userData as HitTarget;
const north = new V(0, 0, -1);

describe('damage', () => {
  it('takes health, then the object', () => {
    const { objects } = world;
    const handle = objects.create(crate);
    const shooter = world.character(1, 1);
    // Tracked so that the damage context can name the shooter by its number, 2, instead of by
    // reference.
    world.replication.track('character', shooter);
    let context: unknown;
    world.events.on('objectChanged', (change) => {
      if (change.event === 'damaged') context = change.context;
    });
    expect(objects.damage(handle, 0)).toBe(false);
    targetOf(handle).hit(new V(0, 0, 0.5), north, 60, { instigator: shooter });
    expect(context).toEqual({ source: 'bullet', instigatorId: 2, position: [0, 0, 0.5] });
    // The push follows from the 60 damage of the hit: 60 * 0.35 / 20 gives 1.05, along -Z as
    // `north` points.
    expect(objects.require(handle).body?.linvel().z).toBeCloseTo((-60 * 0.35) / 20);
    // The crate has 100 - 60 = 40 health left, so this hit takes it to exactly 0. With no rule for
    // zero health, it is removed in the same call.
    expect(objects.damage(handle, 40)).toBe(true);
    expect(world.takeChanges()).toEqual([
      '1 created',
      '1 damaged 60',
      '1 damaged 40',
      '1 destroyed',
      '1 removed',
    ]);
    expect(objects.has(handle)).toBe(false);
    expect(world.physics?.rw.bodies.len()).toBe(0);
  });

  it('counts once for several pellets that destroy', () => {
    const target = targetOf(world.objects.create(crate));
    // Health goes 100, 40, 0, and the third pellet strikes a target whose object is already gone.
    // That leaves five changes: created, two damaged, destroyed and removed.
    for (let pellet = 0; pellet < 3; pellet++) target.hit(new V(), north, 60);
    expect(world.takeChanges()).toHaveLength(5);
  });

  // The amount is checked before the context, so the first two rows fail with an empty context.
  // Infinity fails because the upper bound is Number.MAX_VALUE.
  it.each<[string, number, object, string]>([
    ['less than nothing', -1, {}, 'Invalid object damage'],
    ['endless', Infinity, {}, 'Invalid object damage'],
    ['of another kind', 1, { source: 'laser' }, 'Invalid damage source'],
    ['by a stranger', 1, { instigator: {} }, 'Object instigator belongs to a different world'],
    ['at no place', 1, { position: [0] }, 'Invalid impact location'],
    ['for a list', 1, [], 'Invalid object event context'],
  ])('%s is refused', (_, amount, context, problem) => {
    const handle = world.objects.create(crate);
    expect(() => world.objects.damage(handle, amount, context)).toThrow(new Error(problem));
    expect(world.objects.inspect(handle).health).toBe(100);
  });

  it('counts where the definition and the mode allow it', () => {
    const { objects } = world;
    // Damage given without a source does not count as 'bullet', so this object refuses it.
    const tough = objects.create(sign({ health: { maximum: 10, sources: ['bullet'] } }));
    expect(objects.damage(tough, 1)).toBe(false);
    expect(objects.damage(objects.create(sign()), 1)).toBe(false);
    const asked: unknown[] = [];
    world.mode = {
      canDamageObject: (...question) => {
        asked.push(question);
        return false;
      },
    };
    expect(objects.damage(tough, 1, { source: 'bullet' })).toBe(false);
    // Exactly one question is expected, and it carries the health from before the damage.
    expect(asked).toMatchObject([[{ id: tough.id, health: 10 }, 1, { source: 'bullet', instigator: null }]]);
    world.mode = {
      canDamageObject: () => {
        throw new Error('Oops');
      },
    };
    // A hook that throws counts as consent: the damage is applied and the failure is reported.
    expect(objects.damage(tough, 1, { source: 'bullet' })).toBe(true);
    expect(world.problems).toEqual(['The mode hook canDamageObject failed: Oops']);
  });

  it('counts after what the mode did while it was asked', () => {
    const { objects } = world;
    const handle = objects.create(crate);
    // Answers are used up in order. The outer call for 10 asks first, and its answer deals 30
    // through a nested call, which the second answer permits: 100 becomes 70. The outer call then
    // reads the health again and leaves 60. The third answer removes the object while it is being
    // asked about, so that call returns false and logs no damage.
    const hasRuleFor: (() => unknown)[] = [
      () => objects.damage(handle, 30),
      () => true,
      () => objects.remove(handle),
    ];
    world.mode = { canDamageObject: () => hasRuleFor.shift()?.() !== false };
    expect(objects.damage(handle, 10)).toBe(true);
    expect(objects.inspect(handle).health).toBe(60);
    world.takeChanges();
    expect(objects.damage(handle, 10)).toBe(false);
    expect(world.takeChanges()).toEqual(['1 removed']);
  });

  it('leaves what has rules for its end', () => {
    const { objects } = world;
    const rules = [
      {
        id: 'end',
        event: 'object.zeroHealth',
        actions: [{ type: 'remove' }],
        conditions: [{ type: 'damageSource', value: 'bullet' }],
      },
    ];
    // The rule's condition asks for a bullet, which this damage is not, so its remove action does
    // not run. Having a rule for the event is still enough to keep the object. The 99 is cut off
    // at 0 health, and a second hit finds nothing left to take.
    const handle = objects.create(sign({ health: { maximum: 10 } }, rules));
    expect([objects.damage(handle, 99), objects.damage(handle, 99)]).toEqual([true, false]);
    expect(objects.inspect(handle)).toMatchObject({ health: 0, damageable: false });
  });
});

describe('a blast', () => {
  it('does less with the distance, and little behind a wall', async () => {
    const wall = await ObjectTestWorld.create((kit) => kit.solid(-1, 0, 0.1, 4, 0, 0, 9));
    const health = [world, wall].map(({ objects }) => {
      const handle = objects.create(crate, { position: [-2, 1, 0] });
      objects.blast(new V(0, 1, 0), { damage: 100, radius: 4, push: 100 });
      return objects.inspect(handle).health;
    });
    // In the open the crate loses 71.875. Behind the wall it loses 17.96875, a quarter of that.
    expect(health).toEqual([28.125, 82.03125]);
    // afterEach disposes only the shared world, so this second one is disposed here.
    wall.physics?.dispose();
  });

  it('also damages a large object at its far end, but not one beside it', () => {
    const { objects } = world;
    // The wall is 20 long and the blast is 9 along it, so its centre lies beyond the radius of 4
    // although its face is 0.1 away. The wall at z = 8 begins at 7.5, which is 8.1 from the blast
    // and out of reach.
    const wall = { ...sign({ health: { maximum: 100 } }), size: [20, 4, 1] } as const;
    const health = [0, 8].map((z) => {
      const handle = objects.create(wall, { position: [0, 2, z], rotation: [0, Math.PI, 0] });
      objects.blast(new V(9, 2, -0.6), { damage: 100, radius: 4, push: 0 });
      return objects.inspect(handle).health;
    });
    expect(health).toEqual([75, 100]);
  });

  it('is not occluded by its target’s own corner', () => {
    const { objects } = world;
    // The signs stand 20 apart, so neither blast, with its radius of 4, reaches the other one. If
    // the turned sign's corner shielded it, its health would be higher than the first's.
    const health = [0, Math.PI / 4].map((yaw, n) => {
      const handle = objects.create(sign({ health: { maximum: 100 } }), {
        position: [n * 20, 1, 0],
        rotation: [0, yaw, 0],
      });
      objects.blast(new V(n * 20 + 2, 1, 0), { damage: 50, radius: 4, push: 0 });
      return objects.inspect(handle).health;
    });
    expect(health[1]).toBe(health[0]);
  });

  it('throws loose things up and away, but not what exploded', () => {
    const { objects } = world;
    const bomb = objects.create(
      sign({ explosion: { damage: 10, radius: 5, push: 100 }, health: { maximum: 100 } }),
      { position: [0, 1, 0] },
    );
    const [near, above, far] = [
      [2, 1, 0],
      [0, 1, 0],
      [9, 1, 0],
    ].map((position) => objects.create(crate, { position: position as MutableVector3Tuple }));
    // The second explosion reports success but has no effect: the crate at the centre ends at 90,
    // not 80. The bomb does not damage itself either.
    for (let n = 0; n < 2; n++) expect(objects.action(bomb, { type: 'explode' })).toEqual({ ok: true });
    const speed = (handle?: ObjectHandle) => objects.require(handle!).body?.linvel();
    expect(objects.inspect(bomb)).toMatchObject({ exploded: true, health: 100 });
    expect(speed(near)?.x).toBeGreaterThan(2);
    expect(speed(near)?.y).toBeGreaterThan(0.4);
    // This crate shares the bomb's position, so there is no sideways direction and it goes
    // straight up.
    expect(speed(above)).toMatchObject({ x: 0, y: 5, z: 0 });
    expect(speed(far)).toMatchObject({ x: 0, y: 0, z: 0 });
    expect(objects.inspect(above!).health).toBe(90);
  });

  it('sets off a pile of bombs over several steps', () => {
    const { objects } = world;
    const burst = {
      id: 'burst',
      event: 'object.zeroHealth',
      actions: [{ type: 'explode' }, { type: 'remove' }],
    };
    const bomb = sign({ health: { maximum: 10 }, explosion: { damage: 99, radius: 5 } }, [burst]);
    // All 50 share one place, so each explosion can set off the others. Exploding them within one
    // call chain would nest deeply, hence the limit per step checked below.
    const [first] = Array.from({ length: 50 }, () => objects.create(bomb, { position: [0, 1, 0] }));
    const explode = vi.spyOn(world, 'explode');
    objects.damage(first!, 99);
    const explosions: number[] = [];
    // Each entry is the running total before a step, so the difference between neighbours is what
    // went off in between.
    for (; objects.all().length > 0; world.run(1 / 60)) explosions.push(explode.mock.calls.length);
    // Extra time would reveal an explosion still waiting after the last bomb is gone, and the
    // total must stay at one per bomb.
    world.run(1);
    expect(Math.max(...explosions.map((count, n) => count - (explosions[n - 1] ?? 0)))).toBeLessThan(10);
    expect(explode).toHaveBeenCalledTimes(50);
  });

  it('continues when rules remove its targets and its instigator has left', () => {
    const { objects } = world;
    const handles = [1, 2, 3].map((x) => objects.create(crate, { position: [x, 1, 0] }));
    // The first crate destroyed takes the third with it in the middle of the blast, so the blast
    // meets a target that has since been removed. The has check keeps a later event from removing
    // it twice.
    world.events.on('objectChanged', ({ event }) => {
      const last = handles[2];
      if (event === 'destroyed' && last && objects.has(last)) objects.remove(last);
    });
    objects.blast(new V(), { damage: 1000, radius: 9, push: 0, instigator: world.character(0, 0) });
    expect(objects.all()).toEqual([]);
    world.characters = [];
    const left = objects.create(crate);
    objects.blast(new V(), { damage: 10, radius: 9, push: 0, instigator: undefined });
    expect(objects.inspect(left).health).toBe(90);
  });
});

describe('breaking loose', () => {
  it('lets a fixed object fall, once', () => {
    const { objects } = world;
    const handle = objects.create(sign({ health: { maximum: 10 } }), { position: [0, 5, 0] });
    const other = objects.create(sign(), { position: [0, 8, 0] });
    objects.joint(handle, other);
    expect(objects.release(handle, { disableDamage: true, impulse: new V(20, 0, 0) })).toBe(true);
    expect(objects.release(handle)).toBe(false);
    expect(objects.jointList()).toEqual([]);
    // Both signs stood over this spot. The released one no longer counts as a map solid, which
    // leaves the other.
    expect(world.map.solidsAt(0, 0)).toHaveLength(1);
    expect(objects.damage(handle, 1)).toBe(false);
    world.run(3);
    const { position, health, damageable } = objects.inspect(handle);
    expect([health, damageable]).toEqual([10, false]);
    expect(position[0]).toBeGreaterThan(1);
    // The sign is 2 tall, so upright on the ground its centre is at about 1.
    expect(position[1]).toBeLessThan(1.1);
    objects.freeze(handle);
    objects.freeze(handle, false);
  });

  it('takes the impulse of the object’s own contact, not of one that it is linked to', () => {
    const { objects } = world;
    const rule = (event: string, type: string) => ({
      id: type,
      event: `object.${event}`,
      actions: [{ type }],
    });
    // Emit comes before release, so the contact activates the linked notice as well. The notice is
    // released too but must stay at speed 0, since the impulse of 20 belongs to the gate's
    // contact.
    const gate = objects.create(sign({}, [rule('impact', 'emit'), rule('impact', 'release')]));
    const notice = objects.create(sign({}, [rule('activated', 'release')]), { position: [5, 5, 0] });
    objects.connect(gate, notice, 'activate');
    objects.impact(gate, { force: 9000, impulse: new V(20, 0, 0) });
    const speeds = [gate, notice].map((handle) => objects.require(handle).body?.linvel().x);
    expect(speeds).toEqual([expect.closeTo(2), 0]);
  });

  it('takes a door off its hinges where it has swung to', () => {
    const { objects, doors } = world;
    const leaf = objects.create(sign({ door: {} }), { position: [0, 1, 0] });
    objects.signal(leaf, 'on');
    world.run(1);
    // Read before the release, which takes the door out of the list. The loose object must start
    // from this swung position, not from where it was placed.
    const { x, z } = doors.list[0]!.pos;
    expect(objects.release(leaf)).toBe(true);
    expect(doors.list).toEqual([]);
    const { position, frozen, ...snapshot } = objects.inspect(leaf);
    expect(position).toEqual([expect.closeTo(x), 1, expect.closeTo(z)]);
    expect([frozen, 'door' in snapshot]).toEqual([false, false]);
    world.run(1);
    expect(world.scene.children).toHaveLength(1);
  });

  it('needs a body, and a push that can be measured', () => {
    const { objects } = world;
    expect(() => objects.release(objects.create(area))).toThrow('Release requires a physical object');
    const handle = objects.create(sign());
    expect(() => objects.release(handle, { impulse: new V(Number.NaN) })).toThrow(
      'Invalid object event context',
    );
    // The bad impulse is refused before anything changes, so the object stays fixed and can still
    // be released later.
    expect(objects.inspect(handle)).toMatchObject({ released: false, frozen: true });
  });
});

describe('a contact', () => {
  it('is measured, emitted, and handled by rules', () => {
    const { objects } = world;
    const rules = [
      {
        id: 'break',
        event: 'object.impact',
        conditions: [{ type: 'impactAbove', value: 1000 }],
        actions: [{ type: 'release' }, { type: 'damage', amount: 4 }],
      },
    ];
    // Health accepts only collision damage, so the rule's damage action works only if it passes on
    // the source of the contact.
    const post = objects.create(sign({ health: { maximum: 10, sources: ['collision'] } }, rules), {
      position: [0, 1, 0],
    });
    const ram = objects.create(crate, { position: [0, 1, 2] });
    objects.require(ram).body?.setLinvel(new V(0, 0, -15), true);
    expect(() => objects.impact(post, { force: -1 })).toThrow('Invalid measured contact force');
    // 999 is below the rule's threshold of 1000, so neither action runs. The ram's real collision
    // during world.run has to exceed it.
    objects.impact(post, { force: 999 });
    expect(objects.inspect(post)).toMatchObject({ released: false, health: 10 });
    world.run(0.5);
    const { released, position, health } = objects.inspect(post);
    expect([released, health! < 10]).toEqual([true, true]);
    expect(position[2]).toBeLessThan(-0.5);
    // The ram has no part in the post's rule, yet it must log an impact of its own: a contact is
    // reported to both objects.
    expect(world.takeChanges().some((line) => line.startsWith(`${ram.id} impact`))).toBe(true);
  });
});
