/*
 * Exercises the registry through its public methods: how ids are qualified and resolved, which
 * settings are refused or truncated, how commands are claimed, and how an owner's entries are
 * added and removed together. Each test builds its own `ChatRegistry`, so no state carries over.
 * Tests of failures compare the keys of the registry's tables before and after, to show that a
 * refused call leaves no entry behind. The last group calls the built-in audience rules directly
 * with hand-made parties.
 */
import { describe, expect, it } from 'vitest';
import { BUILT_IN_AUDIENCES } from './audiences.ts';
import type { ChannelSettings } from './chatChannel.ts';
import { type ChatDeclaration, ChatRegistry } from './chatRegistry.ts';
import type { MessageSettings } from './messageType.ts';

/**
 * Flattens the keys of the five tables into one list, so a single `toEqual` detects an entry added
 * to or missing from any of them. It compares keys only, not the entries' contents.
 */
const listed = ({ channels, types, handlers, audiences, commands }: ChatRegistry): string[] =>
  [channels, types, handlers, audiences, commands].flatMap((table) => [...table.keys()]);

describe('names', () => {
  it('are namespaced by their owner', () => {
    const registry = new ChatRegistry();
    expect(registry.defineChannel('help', {}, 'npc')).toMatchObject({ id: 'npc.help', label: 'help' });
    expect(registry.defineChannel('npc.more', {}, 'npc').id).toBe('npc.more');
    // Without an owner, the dotted id is kept as it stands; with an owner, it has to start with
    // that owner's prefix.
    expect(registry.defineChannel('npc.ours').id).toBe('npc.ours');
    expect(registry.defineChannel('a-b-9', {}, 'mode.war').id).toBe('mode.war.a-b-9');
  });

  // One character over the limit: a local id is a letter plus at most 47 more characters.
  const long = 'x'.repeat(49);
  it.each([
    ['Help', 'npc', 'Chat ID "Help" must be short lowercase letters, digits or dashes'],
    ['9x', 'npc', 'Chat ID "9x" must be'],
    ['a_b', 'npc', 'Chat ID "a_b" must be'],
    [long, 'npc', `Chat ID "${long}" must be`],
    [undefined, 'npc', 'Chat ID "undefined" must be'],
    ['ui.help', 'npc', '"ui.help" is outside npc\'s namespace'],
    ['help', 'Npc', 'Chat owner "Npc" must be a package ID'],
    ['help', '', 'Chat owner "" must be a package ID'],
    ['public', undefined, 'Channel "public" is already defined'],
  ])('refuse %s of %s', (id, owner, message) => {
    const registry = new ChatRegistry();
    const before = listed(registry);
    // `toThrow` with a string looks for a substring, so the table above can give just the start of
    // a message.
    expect(() => registry.defineChannel(id as string, {}, owner)).toThrow(message);
    expect(listed(registry)).toEqual(before);
  });

  it('resolve within the same owner first', () => {
    const registry = new ChatRegistry();
    // Creates `a.team` and `b.team`. The bare name `team` then means `b.team` to owner b, while
    // owner c, who has neither, must get an error.
    for (const owner of ['a', 'b']) registry.defineAudience('team', () => true, owner);
    expect(registry.defineChannel('one', { audience: 'team' }, 'b').audience).toBe('b.team');
    // Another owner's audience is reachable by its full id, and `sameTeam` falls back to the
    // built-in one because b defines none.
    expect(registry.defineChannel('two', { audience: 'a.team', send: 'sameTeam' }, 'b')).toMatchObject({
      audience: 'a.team',
      send: 'sameTeam',
    });
    expect(() => registry.defineChannel('three', { audience: 'team' }, 'c')).toThrow(
      'Unknown audience "team"',
    );
    expect(() => registry.defineChannel('three', { send: 'x' }, 'c')).toThrow('Unknown send audience "x"');
    // The channel `one` exists, but as `b.one`, so c can't reach it by its bare name.
    expect(() => registry.defineType('four', { channel: 'one' }, 'c')).toThrow('Unknown channel "one"');
    // `toString` is inherited by plain objects; a lookup that followed the prototype chain would
    // find it.
    expect(() => registry.defineType('four', { handler: 'toString' }, 'c')).toThrow('Unknown handler');
  });
});

describe('settings', () => {
  it('have defaults', () => {
    // `toEqual` ignores undefined properties, so the unset `send` isn't listed.
    expect(new ChatRegistry().defineChannel('usual', {}, 'npc')).toEqual({
      id: 'npc.usual',
      label: 'usual',
      audience: 'everyone',
      range: 30,
      maxLength: 240,
      history: 50,
      cooldownSeconds: 0.25,
      lateHistory: false,
      owner: 'npc',
    });
  });

  // Only undefined selects a default. Null, a numeric string and NaN are refused rather than
  // converted, and 0, 1001 and 201 lie just outside their ranges.
  it.each<[string, object]>([
    ['range must be 1–1000', { range: 0 }],
    ['range must be 1–1000', { range: 1001 }],
    ['range must be 1–1000', { range: null }],
    ['maxLength must be 1–500', { maxLength: '20' }],
    ['history must be 0–200', { history: 201 }],
    ['cooldownSeconds must be 0–60', { cooldownSeconds: Number.NaN }],
  ])('of a channel: %s', (message, settings) => {
    expect(() => new ChatRegistry().defineChannel('one', settings as ChannelSettings)).toThrow(message);
  });

  // Makes lists one over a limit: 9 for the 8 args, 33 for the 32 choices.
  const choices = (count: number): string[] => Array.from({ length: count }, (_, n) => `choice ${n}`);
  it.each<[string, object]>([
    ['cooldownSeconds must be 0–600', { cooldownSeconds: 601 }],
    ['expiresAfterSeconds must be 1–3600', { expiresAfterSeconds: 0 }],
    ['law.one: target must be "position" or "entity"', { target: 'place' }],
    ['law.one: args must be a list of at most 8', { args: {} }],
    ['law.one: args must be a list of at most 8', { args: choices(9) }],
    ['law.one: each arg needs a unique name', { args: [null] }],
    ['law.one: each arg needs a unique name', { args: [{ name: 'constructor', type: 'text' }] }],
    [
      'law.one: each arg needs a unique name',
      {
        args: [
          { name: 'a', type: 'text' },
          { name: 'a', type: 'text' },
        ],
      },
    ],
    [
      'law.one: arg type must be text, number, integer, boolean, choice, entity, position',
      { args: [{ name: 'a' }] },
    ],
    [
      'law.one: a choice arg lists 1–32 choices',
      { args: [{ name: 'a', type: 'choice', choices: choices(33) }] },
    ],
    ['law.one min must be -1000000000–1000000000', { args: [{ name: 'a', type: 'number', min: '1' }] }],
    ['law.one maxLength must be 1–240', { args: [{ name: 'a', type: 'text', maxLength: 241 }] }],
    ['Command "two words" must look like /word', { command: 'two words' }],
    ['/help is reserved', { command: '/Help' }],
  ])('of a message type: %s', (message, settings) => {
    const registry = new ChatRegistry();
    const before = listed(registry);
    expect(() => registry.defineType('one', settings as MessageSettings, 'law')).toThrow(message);
    // A refused type must not leave its command or any other entry registered.
    expect(listed(registry)).toEqual(before);
  });

  it('truncate overlong texts', () => {
    // The emoji takes two UTF-16 units, so the text has 241. A cut at 240 would keep half of it;
    // dropping that half leaves the 239 letters expected below.
    const type = new ChatRegistry().defineType('one', {
      label: 'l'.repeat(60),
      text: `${'t'.repeat(239)}😀`,
      args: [{ name: 'a', type: 'choice', choices: ['c'.repeat(40)] }],
    });
    expect([type.label.length, type.text, type.args[0]?.choices?.[0]?.length]).toEqual([
      48,
      't'.repeat(239),
      32,
    ]);
  });
});

describe('commands', () => {
  it('call one type each', () => {
    const registry = new ChatRegistry();
    // The slash and the capitals are removed before the command is stored, and lookups ignore case
    // as well.
    expect(registry.defineType('call', { command: '/Report' }, 'law').command).toBe('report');
    expect(registry.command('REPORT')?.id).toBe('law.call');
    expect(registry.command('constructor')).toBeUndefined();
    expect(() => registry.defineType('other', { command: 'report' }, 'npc')).toThrow(
      'Command /report is claimed by "law.call" (law); "npc.other" (npc) cannot also use it',
    );
    // 25 letters, one more than a command word may have.
    expect(() => registry.claimCommand('a'.repeat(25), 'law.call', 'law')).toThrow('must look like /word');
  });
});

describe('an owner', () => {
  const declaration: ChatDeclaration = {
    channels: [{ id: 'dispatch', range: 200 }],
    messages: [{ id: 'call', channel: 'dispatch', command: 'call' }],
  };

  it('declares all or nothing', () => {
    const registry = new ChatRegistry();
    const before = listed(registry);
    // The second message reuses `call`, so the failure comes after valid entries in the same
    // declaration. Those must be undone too, or declaring the valid version below would clash with
    // leftovers.
    const messages = [...(declaration.messages ?? []), { id: 'again', command: 'call' }];
    expect(() => registry.declare('law', { ...declaration, messages })).toThrow('Command /call is claimed');
    expect(() => registry.declare('law', { channels: 'dispatch' } as never)).toThrow('lists its channels');
    expect(listed(registry)).toEqual(before);
    registry.declare('law', declaration);
    // The bare `dispatch` resolved to the channel from the same declaration. `describe` shows the
    // command with its slash, although the type stores it without one.
    expect(registry.describe().messages.at(-1)).toMatchObject({ channel: 'law.dispatch', command: '/call' });
  });

  it('is disposed with all its entries, and no others', () => {
    const registry = new ChatRegistry();
    // `lawyers` starts with `law`, so this entry would vanish if disposal compared bare prefixes
    // instead of whole owner ids.
    registry.defineChannel('kept', {}, 'lawyers');
    const before = listed(registry);
    registry.defineAudience('police', () => true, 'law');
    registry.defineHandler('answer', () => {}, 'law');
    registry.declare('law', declaration);
    registry.disposeOwner('law');
    expect(listed(registry)).toEqual(before);
  });

  it('leaves nothing behind when its installation fails', () => {
    const registry = new ChatRegistry();
    const before = listed(registry);
    // The capture has to precede the owner's first definition, since `restore` returns to the
    // state at this point.
    const restore = registry.capture();
    registry.defineAudience('police', () => true, 'law');
    registry.declare('law', declaration);
    restore();
    expect(listed(registry)).toEqual(before);
  });
});

describe('audience rules', () => {
  const alive = {
    kind: 'participant',
    id: 1,
    name: '',
    alive: true,
    team: 'west',
    position: { x: 0, y: 0, z: 0 },
  };
  // Exactly 30 away, the default range, which still counts as within reach.
  const far = { ...alive, id: 2, position: { x: 30, y: 0, z: 0 } };
  // 31 away along y alone, which shows that all three axes count.
  const tooFar = { ...far, position: { x: 0, y: 31, z: 0 } };
  const dead = { ...alive, id: 3, alive: false };
  const nowhere = { ...alive, id: 4, position: undefined };
  // Shares id 1 with `alive`, so the `self` case passes only because `partyKey` includes the kind:
  // `system:1` against `participant:1`.
  const system = { ...nowhere, kind: 'system', id: 1, team: undefined };
  const other = { ...alive, team: 'east' };
  // Two undefined teams are equal under `===`; the rule must refuse them all the same.
  const homeless = { ...alive, team: undefined };

  it.each([
    ['everyone', alive, dead, true],
    ['aliveSeparated', alive, far, true],
    ['aliveSeparated', dead, dead, true],
    ['aliveSeparated', dead, alive, false],
    ['aliveSeparated', system, dead, true],
    ['proximity', alive, far, true],
    ['proximity', alive, tooFar, false],
    ['proximity', alive, dead, false],
    ['proximity', nowhere, nowhere, false],
    ['proximity', system, tooFar, true],
    ['sameTeam', alive, far, true],
    ['sameTeam', alive, other, false],
    ['sameTeam', alive, dead, false],
    ['sameTeam', homeless, homeless, false],
    ['self', alive, alive, true],
    ['self', alive, system, false],
  ] as const)('%s: case %#', (audience, sender, reader, reads) => {
    // Sets no range, so the proximity cases run with the default of 30.
    const channel = new ChatRegistry().defineChannel('one', { audience });
    expect(BUILT_IN_AUDIENCES[audience](sender as never, reader as never, channel)).toBe(reads);
  });
});
