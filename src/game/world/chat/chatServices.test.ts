import { beforeEach, describe, expect, it } from 'vitest';
import { GameMode } from '#game/modes/gameMode.ts';
import type { SendResult } from '#session/chat/message/chatHandler.ts';
import type { Participant } from '../participant.ts';
import { SmallWorld } from '../testing/smallWorld.ts';
import { chatForWorld, type WorldChat } from './chatForWorld.ts';
import { type ChatServices, createChatServices, type OwnChatEvent } from './chatServices.ts';

class Big_War extends GameMode {}

let world: SmallWorld;
let chat: WorldChat;
let law: ChatServices;
let you: Participant;
const modeChat = (): ChatServices => (world.mode as GameMode).game.chat;

beforeEach(() => {
  world = new SmallWorld();
  world.modes = { 'Big-War': Big_War };
  world.reset();
  chat = chatForWorld(world);
  law = createChatServices(chat, { owner: 'law' });
  you = world.viewer!;
});

const said = (result: SendResult): unknown => (result.ok ? result.message.sender : result.error);

describe('a package', () => {
  it('speaks in its own name, or as one of its characters', () => {
    const guard = world.character(3, 0, 0, { name: 'Guard' });
    expect(said(law.send({ text: 'Order!', name: 'The judge' }))).toEqual({
      kind: 'system',
      id: 'law',
      name: 'The judge',
    });
    expect(said(law.send({ text: 'Halt!', from: guard }))).toMatchObject({ kind: 'npc', name: 'Guard' });
    expect(said(law.send({ text: 'Halt!', from: you.character }))).toBe('Unknown NPC');
    expect(law.inbox(guard).map(({ text }) => text)).toEqual(['Order!']);
    expect(law.history(you).map(({ text }) => text)).toEqual(['Order!', 'Halt!']);
  });

  it('addresses one player, and nobody by a field that does not exist', () => {
    const guest = world.join({ name: 'Guest' });
    const whisper = { text: 'You spy', restrictTo: [`participant:${guest.id}`] };
    expect(law.send(whisper)).toMatchObject({ recipients: 1 });
    expect([you, guest].map((who) => law.history(who).length)).toEqual([0, 1]);
    expect(() => law.send({ text: 'You spy', to: guest } as never)).toThrow('unknown field "to"');
    expect(() => law.send({ text: 'Team only', chanel: 'team' } as never)).toThrow('unknown field "chanel"');
    expect(law.history(you)).toEqual([]);
  });

  it('passes on a message that it has received, with fields of its own', () => {
    const heard = law.send({ text: 'Fire!', chance: 1 } as never);
    const own = { color: 'red', next: 5, restrictTo: undefined, channel: 'proximity' };
    const passedOn = heard.ok && law.send({ ...heard.message, ...own });
    expect(passedOn).toMatchObject({ ok: true, message: { text: 'Fire!', channel: 'proximity' } });
  });

  it('has namespaced ids, whatever characters its own id contains', () => {
    const club = createChatServices(chat, { owner: 'myClub' });
    expect([law.channels.define('team'), club.channels.define('team')]).toEqual(['law.team', 'myclub.team']);
    expect(law.channelsFor(you).map(({ id }) => id)).toContain('myclub.team');
    expect(() => law.handlers.define('act', 'act' as never)).toThrow('Chat handler must be a function');
  });
});

describe('a mode', () => {
  it('handles player requests until its round ends', () => {
    const events: OwnChatEvent[] = [];
    const { handlers, declare, messages } = modeChat();
    const handler = handlers.define('answer', (event) => {
      events.push(event);
      event.reply('On our way');
    });
    expect(handler).toBe('mode.big-war.answer');
    declare({ messages: [{ id: 'call', command: 'call', handler: 'answer', text: 'Help!' }] });
    expect(chat.sendFromParticipant(you, { text: '/call' })).toMatchObject({ handled: true });
    expect(events[0]).toMatchObject({ message: { text: 'Help!' }, participants: 1 });
    expect(events[0]).not.toHaveProperty('senderRef');
    expect(law.messages.list().some(({ command }) => command === '/call')).toBe(true);

    world.reset();
    expect(law.messages.list().some(({ command }) => command === '/call')).toBe(false);
    expect(chat.registry.handler(handler)).toBeUndefined();
    expect(() => messages.define('late')).toThrow('Mode API belongs to an inactive round');
    expect(events).toHaveLength(1);
  });

  it('gets listening NPCs as handles, and can give them tasks', () => {
    const guard = world.character(3, 0);
    const { handlers, declare } = modeChat();
    const { actors, npc } = (world.mode as GameMode).game;
    npc.control(guard, () => ({ think() {} }));
    const task = { id: 'halt', actions: [{ type: 'hold' }] };
    const offers: unknown[] = [];
    handlers.define('answer', ({ npcs: [heard], proposeTask }) =>
      offers.push(heard, proposeTask(heard, task)),
    );
    declare({ messages: [{ id: 'call', command: 'call', handler: 'answer' }] });
    chat.sendFromParticipant(you, { text: '/call' });
    expect(offers).toEqual([actors.reference(guard), { status: 'proposed' }]);
    expect(npc.agent(guard).tasks.cancel('halt')).toBe(true);
  });

  it('keeps its install-time declarations in a rematch', () => {
    const atInstallation = createChatServices(chat, { owner: 'mode.Big-War' });
    atInstallation.declare({ messages: [{ id: 'wave', command: 'wave', text: 'Hi' }] });
    for (let round = 0; round < 2; round++) {
      expect(chat.sendFromParticipant(you, { text: '/wave' })).toMatchObject({ ok: true });
      modeChat().channels.define('team');
      world.reset();
    }
    expect(chat.registry.channel('mode.big-war.team')).toBeUndefined();
  });

  it('talks only with those in its round', () => {
    const { send, inbox, history, channelsFor } = modeChat();
    const ghost = world.character();
    world.removeCharacter(ghost);
    expect(() => send({ text: 'hi', from: ghost })).toThrow('Actor does not belong to this round');
    expect(() => inbox(undefined)).toThrow('Actor does not belong to this round');
    for (const ask of [history, channelsFor]) {
      expect(() => ask({ id: 1 })).toThrow('Participant does not belong to this round');
    }
  });
});
