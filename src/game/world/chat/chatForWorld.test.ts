import { beforeEach, describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { VoicePolicy } from '#session/voice/voicePolicy.ts';
import type { Participant } from '../participant.ts';
import { SmallWorld } from '../testing/smallWorld.ts';
import { chatForWorld, type WorldChat } from './chatForWorld.ts';
import { communicationFor } from './communicationFor.ts';

class Radio extends GameMode {
  static override readonly communication = { radioAccess: 'carried' } as const;
}

let world: SmallWorld;
let chat: WorldChat;
let you: Participant;
let heard: string[];
beforeEach(() => {
  world = new SmallWorld();
  world.modes = { radio: Radio };
  world.reset();
  chat = chatForWorld(world);
  you = world.viewer!;
  heard = [];
  world.events.on('chat', ({ participant, message }) => heard.push(`${participant.name}: ${message.text}`));
});

it('delivers messages to every participant', () => {
  world.join({ name: 'Ann' });
  const guard = world.character(3, 0);
  expect(chatForWorld(world)).toBe(chat);
  expect(chat.sendFromParticipant(you, { text: '<b>hi</b>' })).toMatchObject({ recipients: 3 });
  expect(heard).toEqual(['You: <b>hi</b>', 'Ann: <b>hi</b>']);
  expect(chat.inbox(guard)).toHaveLength(1);
  expect(chat.sendFromNpc(guard, { text: 'Halt!' })).toMatchObject({ recipients: 2 });

  guard.setState('dead');
  expect(chat.sendFromNpc(guard, { text: 'Halt!' })).toMatchObject({ error: 'Unknown NPC' });
  world.reset();
  expect(chat.history(you)).toEqual([]);
});

it('knows who is near aboard a boat', () => {
  const boat = world.rowboat(20, 0);
  const sailor = world.character(0, 0);
  sailor.board(boat, new V(0, 0.4, 0));
  const say = (): unknown => chat.sendFromParticipant(you, { text: 'ahoy', channel: 'proximity' });
  expect(say()).toMatchObject({ recipients: 2 });
  boat.x = 200;
  boat.updatePose(0);
  world.time++;
  expect(say()).toMatchObject({ recipients: 1 });
});

describe('a message', () => {
  const send = (target: unknown): unknown => chat.sendFromSystem({ type: 'look', target });
  it('can reference characters and vehicles in the world', () => {
    const [car, boat] = [world.tank(9, 9), world.rowboat(20, 0)];
    const ghost = world.character(3, 3);
    chat.registry.defineType('look', { target: 'entity' });
    const id = (entity: object): number => world.replication.id(entity)!;
    const ghostId = id(ghost);
    world.removeCharacter(ghost);
    expect(send({ entity: `${id(car)}` })).toMatchObject({ message: { target: { entity: id(car) } } });
    for (const wrong of [ghost, { entity: ghostId }, { entity: id(boat) }, { entity: '' }, 'constructor']) {
      expect(send(wrong)).toMatchObject({ error: 'Invalid target' });
    }
  });

  it('can mark places on the map, at any height', () => {
    chat.registry.defineType('look', { target: 'position' });
    const { maxX } = world.bounds;
    expect(send({ x: maxX, y: 5000, z: 0 })).toMatchObject({ ok: true });
    expect(send({ x: maxX + 1, y: 0, z: 0 })).toMatchObject({
      error: 'Marked position is outside the playable area',
    });
  });
});

it('defers to the server in a replica world', () => {
  Object.assign(world, { remote: {} });
  expect(chat.sendFromParticipant(you, { text: 'hi' })).toMatchObject({ error: 'Unknown participant' });
  expect(chat.sendFromSystem({ text: 'hi' })).toMatchObject({ recipients: 0 });
});

it('reports failures and continues', () => {
  const errors: unknown[] = [];
  world.events.on('chatError', (event) => {
    errors.push(event);
    throw new Error('so does this');
  });
  chat.registry.defineHandler(
    'act',
    () => {
      throw new Error('broken');
    },
    'law',
  );
  chat.registry.defineType('act', { handler: 'law.act', command: 'act' });
  expect(chat.sendFromParticipant(you, { text: '/act' })).toMatchObject({ ok: true, handled: false });
  expect(errors).toEqual([{ message: 'broken', detail: { handler: 'law.act', message: 'm1' } }]);
  expect(world.problems).toEqual([
    'The chat handler law.act failed: broken',
    'A listener of "chatError" failed: so does this',
  ]);
});

it('measures voice range from head to head', () => {
  const voices = new VoicePolicy(world, () => communicationFor(world).settings.radioAccess);
  const [one, other] = [world.character(0, 0), world.character(15, 0)];
  expect(voices.route(one, other)).toBeUndefined();
  world.state = 'play';
  expect(voices.route(one, other)?.gain).toBeCloseTo(0.42, 2);
  expect(voices.route(one, other, true)).toBeUndefined();
});

it("follows the mode and the round's options", () => {
  expect(communicationFor(world).settings).toEqual({ textDefault: 'public', radioAccess: 'carried' });
  world.reset({ communication: { textDefault: 'proximity' } });
  expect(communicationFor(world).settings).toEqual({ textDefault: 'proximity', radioAccess: 'carried' });
});

it('merges invalid communication settings once, and again when they change', () => {
  const invalid = () => ({ radioAccess: 'sometimes' }) as never;
  const first = communicationFor(world, invalid());
  expect(first.settings).toEqual({ textDefault: 'public', radioAccess: 'equipped' });
  expect(first.problem).toContain('communication.radioAccess');
  expect(communicationFor(world, invalid())).toBe(first);
  expect(communicationFor(world, { radioAccess: 'always' })).toEqual({
    settings: { textDefault: 'public', radioAccess: 'always' },
  });
});
