/*
 * Checks the behavior rules from the outside: each test places objects with authored rules in a
 * test world, causes events by damage, impacts, signals or time, and reads the outcome from
 * inspect or the recorded changes. Two helpers carry most of it, one that turns short tuples into
 * a full definition and one that places the definitions and hands back the world. The groups go
 * from single rules, through rules that set each other off and the limits that end them, to timers
 * and single actions run without a rule. Many expected numbers depend on the order of rules and on
 * the wave's limits.
 */
import { describe, expect, it } from 'vitest';
import type { ObjectRule } from '#content/definitions/objects/behaviorCatalog.ts';
import type { AuthoredObject, ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { ObjectTestWorld } from '../testing/objectTestWorld.ts';

/** Shorthand for an authored rule. */
type Rule = [event: string, actions: object[], conditions?: object[]];

/**
 * Rules are numbered from 0 in the order given, so a lastError that names 'rule-1' means the
 * second tuple. The cast lets tests write actions and conditions as loose objects.
 */
const ruled = (components: ObjectComponents, ...rules: Rule[]): AuthoredObject => ({
  label: 'Thing',
  size: [1, 1, 1],
  color: 0,
  physics: { mode: 'none' },
  components,
  behavior: {
    version: 1,
    rules: rules.map(([event, actions, conditions = []], n) => ({
      id: `rule-${n}`,
      event: `object.${event}`,
      actions,
      conditions,
    })) as unknown as ObjectRule[],
  },
});
const health = { maximum: 100 };
const lamp = { light: { type: 'point', color: 0, intensity: 1, range: 1, on: false } } as const;

/**
 * Ids count from 1, as in the recorded changes, so at(1) is the first definition. Taking the
 * changes once here drops those of the placement itself.
 */
const place = (...definitions: AuthoredObject[]) => {
  const world = new ObjectTestWorld();
  const handles = definitions.map((definition) => world.objects.create(definition));
  world.takeChanges();
  return { world, objects: world.objects, at: (id: number) => handles[id - 1]! };
};

describe('rules', () => {
  it('run for an event whose conditions all hold, in their order', () => {
    const { world, objects, at } = place(
      ruled(
        { health, ...lamp },
        [
          'damaged',
          [{ type: 'setOn' }],
          [
            { type: 'healthBelow', value: 50 },
            { type: 'damageSource', value: 'bullet' },
          ],
        ],
        ['damaged', [{ type: 'toggle' }, { type: 'toggle' }], [{ type: 'unlocked' }]],
        ['impact', [{ type: 'damage', amount: 1 }], [{ type: 'impactAbove', value: 100 }]],
      ),
    );
    // Leaves out the first change, the record of the damage, so that only what the rules did is
    // compared.
    const shoot = (source: string) => {
      objects.damage(at(1), 30, { source });
      return world.takeChanges().slice(1);
    };
    const flicker = ['1 changed true', '1 changed false'];
    // Health goes from 100 to 70, which is not below 50, so only the second rule runs and toggles
    // twice. The next shot goes from 70 to 40 and crosses 50, which puts a setOn before the two
    // toggles.
    expect(shoot('bullet')).toEqual(flicker);
    // Only what crosses the value downward counts.
    expect(shoot('bullet')).toEqual(['1 changed true', '1 changed false', '1 changed true']);
    // From 40 to 10 the value 50 is not crossed again, so the first rule stays silent. The lamp
    // was left on, so the two toggles now begin with false.
    expect(shoot('bullet')).toEqual(['1 changed false', '1 changed true']);
    // The bound itself counts: a force of 99 does nothing, 100 takes one point, and health goes
    // from 10 to 9.
    for (const force of [99, 100]) objects.impact(at(1), { force });
    expect(objects.inspect(at(1)).health).toBe(9);
  });

  it('compare the current health of their own object after a pulse or a timer', () => {
    // Neither event carries an earlier health, so the condition looks at the current value alone.
    // The first object is at 20 - 5 = 15 when its timer ends, the second at 10 when the pulse
    // arrives, and both are under 25.
    const lowHealth = [{ type: 'healthBelow', value: 25 }];
    const { world, objects, at } = place(
      ruled(
        { health: { maximum: 100, initial: 20 }, timer: { duration: 1 }, ...lamp },
        ['damaged', [{ type: 'emit' }, { type: 'startTimer' }]],
        ['timerFinished', [{ type: 'setOn' }], lowHealth],
      ),
      ruled({ health: { maximum: 100, initial: 10 }, ...lamp }, [
        'activated',
        [{ type: 'setOn' }],
        lowHealth,
      ]),
    );
    objects.connect(at(1), at(2), 'activate');
    objects.damage(at(1), 5);
    // Just past the timer's duration of 1, so it has expired.
    world.run(1.1);
    expect([1, 2].map((id) => objects.inspect(at(id)).on)).toEqual([true, true]);
  });

  it('begin when the object is placed', () => {
    const { objects, at } = place(ruled(lamp, ['created', [{ type: 'setOn' }]]));
    expect(objects.inspect(at(1)).on).toBe(true);
    // Inside a transaction the created rule waits: the lamp is still off within the callback and
    // on once the transaction has returned.
    const [placed] = objects.transaction(() => {
      const handle = objects.create(ruled(lamp, ['created', [{ type: 'setOn' }]]));
      expect(objects.inspect(handle).on).toBe(false);
      return [handle];
    });
    expect(objects.inspect(placed!).on).toBe(true);
  });

  it('stop at what fails, and say so; the others go on', () => {
    const { objects, at } = place(
      ruled(
        { health },
        ['damaged', [{ type: 'setOn' }, { type: 'remove' }]],
        ['damaged', [{ type: 'damage', amount: 5 }]],
      ),
    );
    // The first rule fails at setOn, as the object has no light, and never gets to remove. The
    // second still runs: 100 - 10 - 5 = 85. Its own damage doesn't start the rules again, because
    // the chain already holds that event for this object.
    objects.damage(at(1), 10);
    expect(objects.inspect(at(1))).toMatchObject({
      health: 85,
      lastError: { rule: 'rule-0', ok: false, action: 'setOn', reason: 'Unsupported object input' },
    });
  });

  it('end with their object', () => {
    const { world, objects, at } = place(
      ruled(
        { health, ...lamp },
        ['damaged', [{ type: 'remove' }, { type: 'setOn' }]],
        ['damaged', [{ type: 'setOn' }]],
      ),
    );
    // The damage counts as done although the object is gone afterwards. Neither the setOn after
    // the removal nor the second rule leaves a change.
    expect(objects.damage(at(1), 10)).toBe(true);
    expect(world.takeChanges()).toEqual(['1 damaged 10', '1 removed']);
  });
});

describe('rules that feed each other', () => {
  it('handle each event once per object in a chain', () => {
    const echo = ruled({ interaction: true }, ['activated', [{ type: 'emit' }, { type: 'startTimer' }]]);
    const ping = ruled({ health }, ['damaged', [{ type: 'damage', amount: 1 }]]);
    // The spread replaces the components of echo to add the timer that its startTimer action
    // needs.
    const { objects, at } = place(
      { ...echo, components: { interaction: true, timer: { duration: 1 } } } as never,
      ping,
    );
    // Linked to itself, so its pulse comes straight back as a second activated event, which the
    // chain check drops.
    objects.connect(at(1), at(1), 'activate');
    objects.activate(at(1));
    objects.damage(at(2), 1);
    expect(objects.inspect(at(1)).timers).toHaveLength(1);
    // One point from the call and one from the rule: 100 - 1 - 1 = 98. The damaged event raised by
    // the rule's own damage is not answered.
    expect(objects.inspect(at(2)).health).toBe(98);
  });

  it.each([
    // Toggles per pulse: one hits the event limit, three hit the action limit.
    [1, 1024, undefined],
    [3, 2048, 'Behavior wave action limit reached'],
  ])('stop at the wave limits, and the world keeps running: %j', (flips, most, reason) => {
    // A toggle is run without passing on the trace, so each one begins a new chain and the cycle
    // check can't end this loop. Only the wave limits do.
    const loop = ruled({ switch: { initial: false } }, [
      'activated',
      Array.from({ length: flips }, () => ({ type: 'toggle' })),
    ]);
    const { world, objects, at } = place(loop, loop, ruled(lamp, ['activated', [{ type: 'setOn' }]]));
    // Links each switch to itself and to the other, so every toggle feeds more events than the one
    // it answers.
    for (const from of [1, 2]) for (const to of [1, 2]) objects.connect(at(from), at(to), 'activate');
    objects.activate(at(1));
    // With one toggle per event, 1024 events make 1024 changes. With three, 682 events use 2046
    // actions, the next event takes the last two, and its third toggle is refused, which leaves
    // 2048 changes.
    expect(world.takeChanges()).toHaveLength(most);
    const reasons = [1, 2].map((id) => objects.inspect(at(id)).lastError?.reason);
    // The action limit ends the wave at once, so the error stands on whichever object was being
    // answered. The event limit leaves no error on either.
    expect(reasons.find(Boolean)).toBe(reason);
    // A new event is still answered, which shows that the stopped wave has reset its processing
    // flag and left no queue behind.
    objects.activate(at(3));
    expect(objects.inspect(at(3)).on).toBe(true);
  });
});

describe('timers', () => {
  // The actions give no name while the last condition asks for 'fuse', so the test also depends on
  // that being the name of an unnamed timer.
  const fused = (restart: boolean) =>
    ruled(
      { timer: { duration: 1, restart }, ...lamp },
      ['activated', [{ type: 'startTimer' }]],
      ['deactivated', [{ type: 'cancelTimer' }]],
      ['timerFinished', [{ type: 'setOn' }], [{ type: 'timerName', value: 'fuse' }]],
    );

  it('run on the world’s clock, and may start anew', () => {
    const { world, objects, at } = place(fused(false), fused(true), fused(false));
    for (const id of [1, 2, 3]) objects.activate(at(id));
    world.run(0.5);
    // At 0.5 the first timer keeps its end at 1, the second starts anew and ends at 1.5, and the
    // third is cancelled. Hence only the first lamp is on at 1.1, and the second joins it at 1.6.
    for (const id of [1, 2]) objects.activate(at(id));
    objects.signal(at(3), 'deactivate');
    const areOn = () => [1, 2, 3].map((id) => objects.inspect(at(id)).on);
    world.run(0.6);
    expect(areOn()).toEqual([true, false, false]);
    world.run(0.5);
    expect(areOn()).toEqual([true, true, false]);
    expect(objects.inspect(at(2)).timers).toEqual([]);
  });

  it('end at 32 for an object', () => {
    // The names t0 to t31 fill all 32 places, so the unnamed timer of the second rule is the 33rd
    // and fails.
    const actions = Array.from({ length: 32 }, (_, n) => ({ type: 'startTimer', name: `t${n}` }));
    const { objects, at } = place(
      ruled({ timer: { duration: 1 } }, ['activated', actions], ['activated', [{ type: 'startTimer' }]]),
    );
    objects.activate(at(1));
    expect(objects.inspect(at(1)).lastError).toMatchObject({
      rule: 'rule-1',
      reason: 'Object timer limit reached',
    });
    expect(objects.inspect(at(1)).timers).toHaveLength(32);
  });

  it('forget who started them once that person is gone', () => {
    const { world, objects, at } = place(
      ruled(
        { timer: { duration: 1 }, health },
        ['activated', [{ type: 'startTimer' }]],
        ['timerFinished', [{ type: 'damage', amount: 5 }]],
      ),
    );
    objects.activate(at(1), { instigator: world.character(0, 0) });
    // Empties the world while the timer still runs. The expiry must do its damage all the same,
    // 100 - 5 = 95, without the character who activated the object.
    world.characters = [];
    world.run(1.1);
    expect(objects.inspect(at(1))).toMatchObject({ health: 95 });
  });
});

describe('a single action', () => {
  it.each<[object, string | undefined, string]>([
    [{ type: 'fly' }, 'fly', 'action.type: unsupported operation'],
    [{ type: 'setOn' }, 'setOn', 'Unsupported object input'],
    [{ type: 'explode' }, 'explode', 'Object has no explosion capability'],
    [{ type: 'startTimer' }, 'startTimer', 'Object has no timer capability'],
    [{ type: 'release' }, 'release', 'Release requires a physical object'],
    [{}, undefined, 'action.type: unsupported operation'],
  ])('%j fails in its result alone', (action, type, reason) => {
    const { objects, at } = place(ruled({}));
    // A direct action reports its failure only in what it returns. The lastError is written when a
    // wave runs rules, which doesn't happen here.
    expect(objects.action(at(1), action)).toEqual({ ok: false, action: type, reason });
    expect(objects.inspect(at(1))).not.toHaveProperty('lastError');
  });

  it('sends to linked objects what the link says', () => {
    const { objects, at } = place(ruled({ interaction: true }), ruled(lamp), ruled(lamp), ruled({}));
    objects.connect(at(1), at(2), 'toggle');
    objects.connect(at(1), at(3), 'deactivate');
    objects.connect(at(1), at(4), 'on');
    const emit = (input: string) => objects.action(at(1), { type: 'emit', input });
    expect(emit('activate')).toEqual({ ok: true });
    const state = () => [2, 3, 4].map((id) => objects.inspect(at(id))).map(({ on, active }) => [on, active]);
    expect(state()).toEqual([
      [false, true],
      [false, false],
      [false, true],
    ]);
    // The emit fails as a whole, yet the first lamp is on afterwards: links are served in turn,
    // and what was already delivered is not taken back.
    expect(emit('power')).toMatchObject({ ok: false, reason: 'Unsupported object input' });
    expect(state()[0]).toEqual([true, true]);
  });
});
