import { describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import type { RadioAccess } from '../chat/communicationSettings.ts';
import { radioContext } from './radio.ts';
import { type VoiceActor, type VoiceOptions, VoicePolicy } from './voicePolicy.ts';

const radio = { def: { kind: 'tool', tool: 'radio' } };
const gun = { def: { kind: 'gun' } };
const channels = [
  { id: 'All', label: 'Everybody' },
  { id: 'west', label: 'West', team: 'west' },
];

type Changes = Partial<Omit<VoiceActor, 'pos'>> & { readonly carries?: readonly { readonly def: object }[] };

const actor = (x = 0, { carries = [radio], ...changes }: Changes = {}): VoiceActor => ({
  alive: true,
  seated: false,
  pos: new V(x, 0, 0),
  item: gun,
  inv: { version: 0, all: () => carries },
  ...changes,
});

function policy(options: Partial<VoiceOptions> = {}, access: RadioAccess = 'equipped'): VoicePolicy {
  const made = new VoicePolicy({ playing: true }, () => access);
  made.configure(options);
  return made;
}

describe('proximity voice', () => {
  it.each([
    [0, 1],
    [7.5, 0.698],
    [15, 0.42],
    [27, 0.056],
  ])('carries %d m with a gain of %d', (distance, gain) => {
    const route = policy().route(actor(), actor(distance));
    expect(route).toEqual({ gain: expect.closeTo(gain, 3), channel: '' });
  });

  it('reaches nobody else', () => {
    const one = actor();
    const rules = policy();
    expect(rules.route(one, actor(30))).toBeUndefined();
    expect(rules.route(one, one)).toBeUndefined();
    expect(rules.route(one, undefined)).toBeUndefined();
    expect(policy({ enabled: false }).route(one, actor())).toBeUndefined();
    expect(new VoicePolicy({ playing: false }, () => 'always').route(one, actor())).toBeUndefined();
    rules.muted.add(one);
    expect(rules.route(one, actor())).toBeUndefined();
    expect(rules.route(actor(), one)).toBeDefined();
    expect(rules.state(one).muted).toBe(true);
  });

  it('keeps the dead from the living', () => {
    const [dead, ghost] = [actor(0, { alive: false }), actor(1, { alive: false })];
    expect(policy().route(dead, ghost)).toBeDefined();
    expect(policy().route(dead, actor())).toBeUndefined();
    expect(policy().route(actor(), dead)).toBeUndefined();
    expect(policy({ dead: 'silent' }).route(dead, ghost)).toBeUndefined();
  });
});

describe('radio voice', () => {
  const speaker = (changes?: Changes): VoiceActor => actor(0, { item: radio, ...changes });
  it.each<[string, RadioAccess, VoiceActor, VoiceActor, boolean]>([
    ['from a hand to a bag', 'equipped', speaker(), actor(5000), true],
    ['from a bag', 'equipped', actor(), actor(), false],
    ['from a bag that will do', 'carried', actor(), actor(), true],
    ['to nobody without one', 'carried', speaker(), actor(0, { carries: [gun] }), false],
    ['without any', 'always', actor(0, { carries: [] }), actor(0, { carries: [] }), true],
    ['from a seat', 'always', speaker({ seated: true }), actor(), false],
  ])('%s', (_case, access, from, to, arrives) => {
    const route = policy({ channels }, access).route(from, to, true);
    expect(route).toEqual(arrives ? { gain: 1, channel: 'All' } : undefined);
  });

  it('stays on its channel', () => {
    const rules = policy({ channels });
    const [west, east] = [speaker({ team: 'west' }), actor(0, { team: 'east' })];
    expect([rules.channels(west).length, rules.channels(east).length, rules.channels().length]).toEqual([
      2, 1, 1,
    ]);
    expect(() => rules.select(east, 'west')).toThrow('Radio channel is not available');
    rules.select(west, 'west');
    expect(rules.route(west, east, true)).toBeUndefined();
    rules.configure({ channels: channels.slice(0, 1) });
    expect(rules.state(west)).toMatchObject({ channel: 'All', radio: true });
    expect(rules.route(west, east, true)).toEqual({ gain: 1, channel: 'All' });
    rules.configure({ channels: [] });
    expect(rules.route(west, east, true)).toBeUndefined();
  });

  it('notices a radio that is picked up', () => {
    const things: { def: object }[] = [];
    const inv = { version: 0, all: () => things };
    const rules = policy();
    expect(rules.hasRadio(actor(0, { inv }))).toBe(false);
    things.push(radio);
    inv.version++;
    expect(rules.hasRadio(actor(0, { inv }))).toBe(true);
  });
});

describe('settings', () => {
  const many = Array.from({ length: 33 }, (_, n) => ({ id: `c${n}`, label: 'C' }));
  it.each<[string, object]>([
    ['Invalid voice settings', { volume: 1 }],
    ['Invalid voice settings', { range: 501 }],
    ['Invalid voice settings', { dead: 'loud' }],
    ['Invalid voice settings', { enabled: 1 }],
    ['Voice supports at most 32 channels', { channels: many }],
    ['Voice supports at most 32 channels', { channels: 'all' }],
    ['Invalid radio channel', { channels: [null] }],
    ['Invalid radio channel', { channels: [channels[0], channels[0]] }],
    ['Invalid radio channel', { channels: [{ id: 'a', label: ' ' }] }],
    ['Invalid radio channel', { channels: [{ id: 'a', label: 'A', team: '' }] }],
  ])('%s: %j', (message, options) => {
    const rules = policy({ channels });
    expect(() => rules.configure(options)).toThrow(message);
    expect(rules.configure({ range: 10 })).toEqual({ enabled: true, range: 10, dead: 'separate', channels });
  });
});

describe('choosing a radio channel', () => {
  const voiceState = { enabled: true, channels, radio: true };
  it.each<[string, object, boolean]>([
    ['a radio in hand', { player: actor(0, { item: radio }) }, true],
    ['a radio in a bag', { player: actor() }, false],
    ['a radio in a bag that will do', { player: actor(), access: 'carried' }, true],
    [
      'no radio at all',
      { player: actor(), access: 'carried', voiceState: { ...voiceState, radio: false } },
      false,
    ],
    ['nobody', {}, false],
    ['a dead player', { player: actor(0, { alive: false }), access: 'always' }, false],
    ['a driver', { player: actor(0, { seated: true }), access: 'always' }, false],
    ['no channel', { player: actor(), access: 'always', voiceState: { ...voiceState, channels: [] } }, false],
  ])('with %s', (_case, context, possible) => {
    expect(radioContext({ voiceState, ...context })).toBe(possible);
  });
});
