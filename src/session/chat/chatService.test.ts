/*
 * Drives `ChatService` through a small fake game and checks what comes out: results, deliveries,
 * NPC inboxes, history and reported failures. A `Game` hands the service its adapters as closures
 * over its own fields, so a test changes the world by setting those fields and the next call sees
 * it. Messages go in mostly through `say` and `announce`, which flatten the outcome to an accepted
 * result or an error text. Time stands still unless a test moves `time`, which makes cooldowns,
 * windows and expiry exact. Tests build their own `Game`, so no state passes between them.
 */
import { describe, expect, it } from 'vitest';
import type { Vector3Like } from '#core/vector.ts';
import type { ChatBody, ChatFailure, ChatPlayer } from './chatAdapters.ts';
import { ChatService } from './chatService.ts';
import type { ChatEnvelope } from './message/chatEnvelope.ts';
import type { Accepted, ChatHandler, ChatHandlerEvent } from './message/chatHandler.ts';
import type { SendOptions } from './messageDraft.ts';
import type { MessageSettings } from './registry/messageType.ts';

/**
 * `alive` is redeclared without `readonly`. `at` is no part of the chat's own view of a body; the
 * service gets it through the `positionOf` adapter.
 */
interface Body extends ChatBody {
  alive: boolean;
  readonly at: Vector3Like;
}

/** A game with a few players, a guard NPC and a manual clock. */
class Game {
  /**
   * Seconds. Expected times count from here: a message sent at once has `at: 100`, and one that
   * expires after 10 s has `expiresAt: 110`.
   */
  time = 100;
  /**
   * Deliveries to players, in order. What NPCs receive is not here; tests read it with
   * `chat.inbox`.
   */
  readonly heard: [who: unknown, text: string][] = [];
  readonly failures: ChatFailure[] = [];
  /**
   * The x positions decide who is near: Ann at 0, the guard at 5 and Bob at 20 hear one another on
   * `proximity`, while Far at 100 does not.
   */
  readonly ann = player(1, 'Ann', 0);
  readonly bob = player(2, 'Bob', 20);
  readonly far = player(3, 'Far', 100);
  /**
   * `id` and `netId` differ on purpose of telling them apart: messages and entity references name
   * the guard as 70, not 7.
   */
  readonly guard: Body = { id: 7, netId: 70, name: 'Guard', alive: true, at: { x: 5, y: 0, z: 0 } };
  /**
   * Read again through the closure below, so pushing to this array makes a player join a running
   * game.
   */
  readonly players = [this.ann, this.bob, this.far];
  readonly npcs = [this.guard];
  readonly chat = new ChatService<Body, ChatPlayer<Body>>({
    participants: () => this.players,
    npcs: () => this.npcs,
    positionOf: ({ at }) => at,
    now: () => this.time,
    deliver: ({ name }, { text }) => {
      // Throws before the line is recorded, so a failed delivery leaves no entry in `heard`.
      if (name === 'Bob' && text === 'break') throw new Error('no line to Bob');
      this.heard.push([name, text]);
    },
    // Accepts 70 as number or string; another id, such as 71, resolves to nothing and makes the
    // target invalid.
    resolveEntity: (id) => (String(id) === '70' ? this.guard : undefined),
    validEntity: (entity) => entity === this.guard,
    // Only x is bounded, so `y: 9999` passes, and x = 1000 is the first whole number outside.
    validPosition: ({ x }) => x < 1000,
    // `undefined` stands for an NPC that can't take the task; the event reports it as
    // `unsupported`.
    proposeTask: (_npc, task) => (task === 'none' ? undefined : { status: 'proposed' }),
    onHandlerError: (_failure, where) => this.failures.push(where),
  });

  /**
   * `more` is spread last and adds options such as `channel` or `request`.
   */
  say(text: string, who = this.ann, more: object = {}): Accepted | string {
    return outcome(this.chat.sendFromParticipant(who, { text, ...more }));
  }

  /**
   * `id` tells system senders apart; it is left undefined where the test doesn't care.
   */
  announce(options: SendOptions, id?: string): Accepted | string {
    return outcome(this.chat.sendFromSystem(options, { id }));
  }

  /** Defines a message type and records its handler's events. */
  define(settings: MessageSettings, handler?: ChatHandler): ChatHandlerEvent[] {
    const events: ChatHandlerEvent[] = [];
    // The event is recorded before the handler runs, so it is kept even when the handler throws,
    // and nested replies appear outermost first.
    this.chat.registry.defineHandler('act', (event) => {
      events.push(event);
      return handler?.(event);
    });
    // `settings` comes last, so a test can replace any of these defaults, as the one with
    // `command: 'go'` does.
    this.chat.registry.defineType('act', { label: 'Act', command: 'act', handler: 'act', ...settings });
    return events;
  }
}

/**
 * The return type drops `readonly` from `character`, because tests take the body away to make a
 * player dead.
 */
function player(id: number, name: string, x: number): ChatPlayer<Body> & { character?: Body } {
  return { id, name, character: { alive: true, at: { x, y: 0, z: 0 } } };
}

/**
 * Returns the accepted result itself, not a copy; the test for retried requests compares it by
 * identity.
 */
const outcome = (result: { ok: boolean }): Accepted | string =>
  result.ok ? (result as Accepted) : (result as unknown as { error: string }).error;

const texts = (messages: readonly ChatEnvelope[]): string[] => messages.map(({ text }) => text);

describe('a typed line', () => {
  it('reaches everybody who may read it, its sender too', () => {
    const game = new Game();
    // The four recipients are three players, Ann among them, and the guard. The control character
    // is dropped and the outer whitespace trimmed.
    expect(game.say(' good\u0007 day\n ')).toEqual({
      ok: true,
      recipients: 4,
      message: {
        id: 'm1',
        channel: 'public',
        type: 'text',
        sender: { kind: 'participant', id: 1, name: 'Ann' },
        at: 100,
        text: 'good day',
        depth: 0,
      },
    });
    expect(game.heard.map(([who]) => who)).toEqual(['Ann', 'Bob', 'Far']);
    expect(texts(game.chat.inbox(game.guard))).toEqual(['good day']);
    // From Bob at 20, Ann is 20 away and the guard 15, but Far is 80 away; with Bob himself that
    // makes three.
    expect(game.say('near', game.bob, { channel: 'proximity' })).toMatchObject({ recipients: 3 });
  });

  it('of the dead reaches the dead', () => {
    const game = new Game();
    // A player without a body counts as dead: the living no longer read what Ann writes, which
    // leaves her as the one recipient.
    game.ann.character = undefined;
    expect(game.say('boo')).toMatchObject({ recipients: 1 });
    expect(game.say('boo', game.ann, { channel: 'proximity' })).toBe("You can't send to Nearby right now");
    expect(game.announce({ text: 'All hear this' })).toMatchObject({ recipients: 4 });
    expect(game.chat.channelsFor(game.ann)).toEqual([{ id: 'public', label: 'Public' }]);
  });

  // `constructor` exists on the prototype of plain objects, so this row fails if commands are
  // looked up there without an own-property check.
  it.each([
    ['', 'Type a message first'],
    ['\u0000 \t', 'Type a message first'],
    ['/constructor', 'Unknown command /constructor. Type /help for commands.'],
    ['/', 'Unknown command /. Type /help for commands.'],
    ['/act x', 'Count: enter a number. Usage: /act <count>'],
  ])('%j is refused', (line, error) => {
    const game = new Game();
    game.define({ args: [{ name: 'count', type: 'number', label: 'Count' }] });
    expect(game.say(line)).toBe(error);
    // A refused line leaves no trace: nothing is delivered and nothing enters the history.
    expect([game.heard, game.chat.history(game.ann)]).toEqual([[], []]);
  });

  it('loses its invisible characters, and keeps the joiners that words and emoji need', () => {
    const game = new Game();
    // U+200C shapes the Persian word and U+200D binds the two emoji into one, so removing either
    // would change what the reader sees. Alone, as in the last line of this test, a joiner counts
    // as no text.
    const joined = 'می\u200cخواهم 👩\u200d🚀';
    expect(game.say(`\u202e${joined}\u3164\u0007`)).toMatchObject({ message: { text: joined } });
    expect(game.say('\u202e\u200d\u3164')).toBe('Type a message first');
  });

  it('is truncated when too long', () => {
    const game = new Game();
    expect(game.say('x'.repeat(1_000_000))).toMatchObject({ message: { text: 'x'.repeat(240) } });
    // The error repeats the unknown command, so its length needs a bound too, or a huge line would
    // come back whole.
    expect((game.say(`/${'x'.repeat(1_000_000)}`) as string).length).toBeLessThan(5000);
  });

  it('is accepted only from a participant', () => {
    const game = new Game();
    // Same id and name, but another object: participants and NPCs are recognized by identity.
    expect(game.say('hi', player(1, 'Ann', 0))).toBe('Unknown participant');
    expect(game.say('hi', game.ann, { channel: 'constructor' })).toBe('Unknown channel "constructor"');
    expect(game.chat.sendFromNpc({ ...game.guard }, { text: 'hi' })).toEqual({
      ok: false,
      error: 'Unknown NPC',
    });
  });

  it('asks for help', () => {
    const game = new Game();
    game.chat.registry.defineChannel('team', { audience: 'sameTeam' });
    game.define({ args: [{ name: 'who', type: 'entity' }] });
    game.chat.registry.defineType('hidden', { command: 'hidden', channel: 'team' });
    // `hidden` is left out because it goes to the team channel, and Ann has no team.
    expect(game.chat.sendFromParticipant(game.ann, { text: '/help' })).toEqual({
      ok: true,
      help: [{ command: '/act <who>', label: 'Act' }],
    });
  });
});

describe('message validation', () => {
  const entity = { name: 'target', type: 'entity', required: false } as const;
  const place = { name: 'position', type: 'position', required: false } as const;
  // `extra` must not survive into the message; `y` is far out to show that only the game's own
  // rule limits it.
  const at = (x: number): object => ({ x, y: 9999, z: 0, extra: 'no' });
  // Rows are type settings, send options and the expected error. `JSON.parse` is needed to get
  // `__proto__` as an own key, since a literal would set the prototype. Depth 4 is one more than
  // `CHAT_LIMITS.replyDepth`; NaN is tried because a plain `depth > 3` is false for it.
  it.each<[MessageSettings, SendOptions, string]>([
    [{}, { type: 'toString' }, 'Unknown message type "toString"'],
    [{}, { args: [] }, 'Arguments must be an object'],
    [{}, { args: JSON.parse('{"__proto__": 1}') }, 'Unknown message argument'],
    [{ args: [{ name: 'a', type: 'text', label: 'A' }] }, {}, 'A is required'],
    [{ args: [{ name: 'a', type: 'text', label: 'A' }] }, { args: { a: {} } }, 'A: enter some text'],
    [{ args: [place] }, { args: { position: at(Number.NaN) } }, 'Invalid position'],
    [{ args: [place] }, { args: { position: at(2e6) } }, 'Invalid position'],
    [{ args: [entity] }, { args: { target: {} } }, 'Invalid entity'],
    [{ target: 'entity' }, { target: { entity: 71 } }, 'Invalid target'],
    [{ target: 'entity' }, {}, 'Act needs a target: select someone and try again'],
    [{ target: 'position' }, {}, 'Act needs a marked position: aim at a spot and try again'],
    [{ target: 'position' }, { target: at(1000) }, 'Marked position is outside the playable area'],
    [{}, { depth: 4 }, 'Reply chain is too deep'],
    [{}, { depth: Number.NaN }, 'Reply chain is too deep'],
    [{}, { request: 'no spaces' }, 'Invalid request ID'],
    [{}, { request: 'x'.repeat(65) }, 'Invalid request ID'],
  ])('%j %j', (settings, options, error) => {
    const game = new Game();
    game.define(settings);
    // Options are spread after `type`, so the `toString` row can replace it.
    expect(game.announce({ type: 'act', ...options })).toBe(error);
  });

  it('sends entity references instead of live entities', () => {
    const game = new Game();
    game.define({ target: 'entity', text: 'Look there', expiresAfterSeconds: 10, args: [{ ...place }] });
    const sent = game.announce({ type: 'act', target: { entity: 70 }, args: { position: at(3) } });
    const { message } = sent as Accepted;
    expect(message).toMatchObject({ text: 'Look there', target: { entity: 70 }, expiresAt: 110 });
    expect(message.args).toEqual({ position: { x: 3, y: 9999, z: 0 } });
    // Freezing is shallow, so the nested records are checked one by one; all readers share the
    // same message.
    expect([message, message.args, message.target, message.sender].every(Object.isFrozen)).toBe(true);
  });
});

describe('rate limiting', () => {
  it('enforces a cooldown between messages', () => {
    const game = new Game();
    game.chat.registry.defineChannel('slow', { cooldownSeconds: 10 });
    game.say('one');
    game.time += 0.1;
    // Waits are rounded up, so a remainder below one second still reads as 1 s.
    expect(game.say('two')).toBe('Wait 1 s');
    expect(game.say('two', game.bob)).toMatchObject({ ok: true });
    // Accepted only 0.1 s after Ann's line on the public channel, because channels keep separate
    // cooldowns.
    game.say('one', game.ann, { channel: 'slow' });
    game.time += 2.5;
    // 10 - 2.5 leaves 7.5 s, rounded up to 8.
    expect(game.say('two', game.ann, { channel: 'slow' })).toBe('Wait 8 s');
  });

  it('blocks a flood until the window has passed', () => {
    const game = new Game();
    // Sends at 100, 100.5 and so on to 103.5, which fills the burst of 8; the clock then stands at
    // 104.
    for (let n = 0; n < 8; n++, game.time += 0.5) expect(game.say('spam')).toMatchObject({ ok: true });
    expect(game.say('spam')).toBe('Slow down: too many messages');
    // The message of 100 is now exactly 5 s old and leaves the window, as the comparison is
    // strict. Seven remain, so one more fits and the next is refused.
    game.time = 105;
    expect(game.say('spam')).toMatchObject({ ok: true });
    expect(game.say('spam')).toBe('Slow down: too many messages');
  });

  it('deduplicates a retried request', () => {
    const game = new Game();
    // With a cooldown of 600 s, a retry that was treated as a new message would be refused with a
    // wait.
    const events = game.define({ command: 'go', cooldownSeconds: 600 });
    // A refusal isn't remembered under its request id, so the same id works once the line is
    // valid.
    expect(game.say('', game.ann, { request: 'r1' })).toBe('Type a message first');
    const first = game.say('/go', game.ann, { request: 'r1' });
    expect(first).toMatchObject({ ok: true, handled: true });
    expect(game.say('/go', game.ann, { request: 'r1' })).toBe(first);
    expect([events.length, game.heard.length]).toEqual([1, 3]);
    expect(game.say('/go', game.bob, { request: 'r1' })).not.toBe(first);
    game.chat.reset();
    // The reset forgets cooldowns and cached results, but message ids go on: Ann had m1 and Bob
    // m2.
    expect(game.say('/go', game.ann, { request: 'r1' })).toMatchObject({ message: { id: 'm3' } });
  });
});

describe('a handler', () => {
  it('replies to the recipients of the message', () => {
    const game = new Game();
    const replies: unknown[] = [];
    game.define({ channel: 'proximity' }, ({ reply }) =>
      replies.push(reply('Yes?'), reply({ type: 'text' })),
    );
    game.say('/act');
    expect(replies).toEqual([
      {
        ok: true,
        recipients: 3,
        message: expect.objectContaining({
          sender: { kind: 'system', id: 'engine', name: 'Act' },
          replyTo: 'm1',
          depth: 1,
          text: 'Yes?',
        }),
      },
      { ok: false, error: 'Type a message first' },
    ]);
    // The reply stays with those whom the original message reached, and Far was out of range.
    expect(game.heard.filter(([who]) => who === 'Far')).toEqual([]);
  });

  it('cannot exceed the reply depth', () => {
    const game = new Game();
    // The whole chain runs at one clock time, so a channel cooldown must not stop it.
    game.chat.registry.defineChannel('fast', { cooldownSeconds: 0 });
    const results: unknown[] = [];
    // `reply` runs the next handler before it returns, so results are pushed innermost first:
    // `results[0]` is the refusal at depth 4, while `events` starts at depth 0.
    const events = game.define({ channel: 'fast' }, ({ reply }) => results.push(reply({ type: 'act' })));
    game.say('/act');
    expect(events.map(({ message }) => message.depth)).toEqual([0, 1, 2, 3]);
    expect(results[0]).toEqual({ ok: false, error: 'Reply chain is too deep' });
  });

  it('may offer tasks to those who received the message', () => {
    const game = new Game();
    const events = game.define({ expiresAfterSeconds: 5 });
    game.say('/act');
    // Uses the event after its handler has returned; offers are still judged by the recipients and
    // the clock.
    const offer = (npc: object, task = 'go'): unknown => events[0]?.proposeTask(npc, task);
    expect(events[0]).toMatchObject({ npcs: [game.guard], participants: 3, senderRef: game.ann });
    expect(offer(game.guard)).toEqual({ status: 'proposed' });
    expect(offer(game.guard, 'none')).toEqual({ status: 'unsupported' });
    expect(offer({ ...game.guard })).toEqual({ status: 'rejected', reason: 'not a recipient' });
    // Expiry is inclusive: sent at 100 with 5 s to live, the message is expired at exactly 105.
    game.time += 5;
    expect([events[0]?.expired(), offer(game.guard)]).toEqual([true, { status: 'expired' }]);
  });

  it('is isolated when it throws or rejects', async () => {
    const game = new Game();
    game.define({}, () => {
      throw new Error('broken');
    });
    expect(game.say('/act')).toMatchObject({ handled: false, recipients: 4 });
    game.chat.registry.defineHandler('later', () => Promise.reject(new Error('broken')));
    game.chat.registry.defineType('later', { handler: 'later', command: 'later' });
    game.time++;
    // Sending is synchronous, so a handler that returns a promise counts as handled even if the
    // promise rejects later.
    expect(game.say('/later')).toMatchObject({ handled: true });
    // Lets the rejection be reported; before this, only the thrown error is in `failures`.
    await Promise.resolve();
    expect(game.failures).toEqual([
      { handler: 'act', message: 'm1' },
      { handler: 'later', message: 'm2' },
    ]);
  });
});

describe('a failure in package code', () => {
  it('does not block other recipients', () => {
    const game = new Game();
    game.say('break');
    expect(game.heard.map(([who]) => who)).toEqual(['Ann', 'Far']);
    expect(game.failures).toEqual([{ deliver: 'm1' }]);
  });

  it('in an audience rule fails closed', () => {
    const game = new Game();
    const { registry } = game.chat;
    const rules = {
      fails: () => {
        throw new Error('broken');
      },
      // A promise is truthy but not `true`, so it admits nobody. It doesn't throw either, which is
      // why only `fails` is reported below.
      later: () => Promise.resolve(false),
    };
    for (const [id, rule] of Object.entries(rules)) {
      registry.defineAudience(id, rule);
      registry.defineChannel(id, { audience: id });
      expect(game.say('hi', game.ann, { channel: id })).toMatch("You can't send to");
      // The system may write without passing the audience rule, but readers still have to, so the
      // message is accepted and reaches nobody.
      expect(game.announce({ text: 'hi', channel: id }, id)).toMatchObject({ recipients: 0 });
    }
    expect(new Set(game.failures.map(({ audience }) => audience))).toEqual(new Set(['fails']));
  });

  it('leaves references behind when it goes', () => {
    const game = new Game();
    const { registry } = game.chat;
    // The owner becomes a prefix of the id, hence `law.base` and `law.act` below. The two types
    // have no owner and outlive both.
    registry.defineChannel('base', {}, 'law');
    registry.defineHandler('act', () => {}, 'law');
    registry.defineType('a', { channel: 'law.base', command: 'a' });
    registry.defineType('b', { handler: 'law.act', command: 'b' });
    registry.disposeOwner('law');
    // A missing channel refuses the message, whereas a missing handler only leaves it unhandled.
    expect(game.say('/a')).toBe('Unknown channel "law.base"');
    expect(game.say('/b')).toMatchObject({ handled: false });
  });
});

describe('chat history', () => {
  it('is shown to late joiners unless private', () => {
    const game = new Game();
    game.say('to all');
    game.time++;
    game.say('to those near', game.ann, { channel: 'proximity' });
    game.time++;
    // `restrictTo` takes keys in the form that `partyKey` builds.
    game.announce({ text: 'to Ann alone', restrictTo: ['participant:1'] });
    // Stands where Ann stands, so distance can't be what hides the earlier `proximity` message
    // from this player.
    const late = player(4, 'Late', 0);
    game.players.push(late);
    expect(texts(game.chat.history(game.ann))).toEqual(['to all', 'to those near', 'to Ann alone']);
    expect(texts(game.chat.history(game.ann, 'proximity'))).toEqual(['to those near']);
    expect(texts(game.chat.history(late))).toEqual(['to all']);
    // Access is checked again on reading: Ann is dead now and loses the lines of living players,
    // even her own, but keeps the system's.
    game.ann.character = undefined;
    expect(texts(game.chat.history(game.ann))).toEqual(['to Ann alone']);
    game.chat.reset();
    expect(game.chat.history(late)).toEqual([]);
  });

  it('is bounded', () => {
    const game = new Game();
    game.chat.registry.defineChannel('short', { history: 2, cooldownSeconds: 0 });
    game.chat.registry.defineChannel('none', { history: 0, cooldownSeconds: 0 });
    game.chat.registry.defineType('brief', { expiresAfterSeconds: 1 });
    // Odd numbers go to `short` and even ones to `none`, so a history of 2 keeps 37 and 39.
    for (let n = 0; n < 40; n++, game.time++) {
      game.announce({ text: `${n}`, channel: n % 2 ? 'short' : 'none' });
    }
    expect(texts(game.chat.history(game.ann))).toEqual(['37', '39']);
    // The inbox holds 32 messages whatever their channel's history, so of 0 to 39 it keeps 8 to
    // 39.
    expect(texts(game.chat.inbox(game.guard))[0]).toBe('8');
    game.announce({ type: 'brief', text: 'now' });
    expect(texts(game.chat.inbox(game.guard)).at(-1)).toBe('now');
    // The brief message reaches its expiry of 141 and is hidden, which makes 39 the newest again.
    game.time++;
    expect(texts(game.chat.inbox(game.guard)).at(-1)).toBe('39');
    expect(texts(game.chat.history(game.ann))).not.toContain('now');
  });
});

it('lets NPCs send messages, but not to themselves', () => {
  const game = new Game();
  const result = game.chat.sendFromNpc(game.guard, { text: 'Halt!' });
  // The three players; unlike a player, an NPC doesn't receive its own line.
  expect(result).toMatchObject({
    recipients: 3,
    message: { sender: { kind: 'npc', id: 70, name: 'Guard' } },
  });
  expect(game.chat.inbox(game.guard)).toEqual([]);
});
