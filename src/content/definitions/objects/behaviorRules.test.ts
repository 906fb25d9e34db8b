import { describe, expect, it } from 'vitest';
import { OBJECT_BEHAVIOR_CATALOG } from './behaviorCatalog.ts';
import { objectAction, objectBehavior } from './behaviorRules.ts';

const rule = (changes: object) => ({ id: 'r', event: 'object.damaged', actions: [], ...changes });
const rules = (...list: object[]) => ({ version: 1, rules: list });
const acting = (...actions: object[]) => rules(rule({ actions }));
const when = (...conditions: object[]) => rules(rule({ conditions }));

describe('behaviour rules', () => {
  it.each([
    [null, 'behavior: expected version 1 and at most 64 rules'],
    [{ version: 2, rules: [] }, 'behavior: expected version 1 and at most 64 rules'],
    [{ version: 1, rules: [], note: '' }, 'behavior: expected version 1 and at most 64 rules'],
    [rules(...Array(65).fill(rule({}))), 'behavior: expected version 1 and at most 64 rules'],
    [rules(rule({ id: 'a b', event: 'x' })), 'behavior.rules[0].id: use a unique stable identifier'],
    [rules(rule({}), rule({})), 'behavior.rules[1].id: use a unique stable identifier'],
    [rules([]), 'behavior.rules[0].id: use a unique stable identifier'],
    [rules(rule({ event: 'toString', more: 1 })), 'behavior.rules[0].event: unsupported event'],
    [rules(rule({ more: 1, actions: 1 })), 'behavior.rules[0]: unsupported field'],
    [rules({ id: 'r', event: 'object.used' }), 'behavior.rules[0]: too many conditions/actions'],
    [acting(...Array(33).fill({ type: 'remove' })), 'behavior.rules[0]: too many conditions/actions'],
    [when(...Array(17).fill({ type: 'unlocked' })), 'behavior.rules[0]: too many conditions/actions'],
    [acting({ type: 'healthBelow' }), 'behavior.rules[0].actions[0].type: unsupported operation'],
    [acting({ type: 'constructor' }), 'behavior.rules[0].actions[0].type: unsupported operation'],
    [acting({ type: 'damage', radius: 2 }), 'behavior.rules[0].actions[0].radius: unsupported field'],
    [acting({ type: 'damage', toString: 2 }), 'behavior.rules[0].actions[0].toString: unsupported field'],
    [
      acting({ type: 'remove' }, { type: 'damage', amount: -1 }),
      'behavior.rules[0].actions[1].amount: invalid number',
    ],
    [acting({ type: 'emit', input: 'pulse' }), 'behavior.rules[0].actions[0].input: invalid enum'],
    [acting({ type: 'startTimer', name: '' }), 'behavior.rules[0].actions[0].name: invalid identifier'],
    [acting({ type: 'startTimer', restart: null }), 'behavior.rules[0].actions[0].restart: invalid boolean'],
    [acting({ type: 'replaceModel' }), 'behavior.rules[0].actions[0]: choose one replacement model'],
    [
      acting({ type: 'replaceModel', model: 'm', asset: 'a:b' }),
      'behavior.rules[0].actions[0]: choose one replacement model',
    ],
    [acting({ type: 'replaceModel', model: '' }), 'behavior.rules[0].actions[0].model: invalid modelId'],
    [acting({ type: 'replaceModel', asset: 'a' }), 'behavior.rules[0].actions[0].asset: invalid assetId'],
    [acting({ type: 'explode' }), 'behavior.rules[0]: Explode needs explosion capability'],
    [acting({ type: 'startTimer' }), 'behavior.rules[0]: Start timer needs timer capability'],
    [when({ type: 'healthBelow' }), 'behavior.rules[0].conditions[0].value: invalid number'],
    // Actions are validated before conditions, and rules in order.
    [
      rules(rule({ conditions: [{}], actions: [{}] })),
      'behavior.rules[0].actions[0].type: unsupported operation',
    ],
    [
      rules(rule({ conditions: [{}] }), rule({ id: 's', actions: [{}] })),
      'behavior.rules[0].conditions[0].type: unsupported operation',
    ],
    [acting({ type: 'damage', amount: Number.NaN }), 'Expected finite, acyclic JSON data'],
  ])('case %#: %j', (value, problem) => {
    expect(() => objectBehavior(value)).toThrow(new Error(problem));
  });

  it('are returned with their defaults applied', () => {
    const authored = acting(
      { type: 'startTimer' },
      { type: 'emit' },
      { type: 'replaceModel', asset: 'pack:a_1' },
    );
    expect(objectBehavior(authored, { timer: { duration: 1 } })).toEqual({
      version: 1,
      rules: [
        {
          id: 'r',
          event: 'object.damaged',
          conditions: [],
          actions: [
            { type: 'startTimer', name: 'fuse' },
            { type: 'emit', input: 'activate', value: true },
            { type: 'replaceModel', asset: 'pack:a_1' },
          ],
        },
      ],
    });
    expect(authored.rules[0]).toHaveProperty('actions', [
      { type: 'startTimer' },
      { type: 'emit' },
      { type: 'replaceModel', asset: 'pack:a_1' },
    ]);
  });

  it('check a single action on its own path', () => {
    expect(objectAction({ type: 'setOn' })).toEqual({ type: 'setOn', value: true });
    expect(() => objectAction({ type: 'fly' })).toThrow(new Error('action.type: unsupported operation'));
  });

  it('use a frozen catalogue', () => {
    const { actions } = OBJECT_BEHAVIOR_CATALOG;
    expect(Object.isFrozen(actions[0]?.inputs.disableDamage)).toBe(true);
    expect(actions.find(({ id }) => id === 'toggle')).toEqual({
      id: 'toggle',
      kind: 'action',
      label: 'Toggle powered state',
      help: 'Toggle powered state',
      inputs: {},
      capabilities: [],
      result: {
        type: 'result',
        fields: { ok: 'boolean', reason: 'optional string', action: 'optional action ID' },
      },
      authority: 'host',
      cancellation: 'immediate',
    });
  });
});
