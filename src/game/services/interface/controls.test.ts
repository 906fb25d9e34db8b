/*
 * Tests the control, stance and voice services against a real round, through the same `game`
 * object that modes use. Each test starts with a new round and one joined player, Ann. Tests that
 * need other mode rules build a second round from `Upright`, and one starts the next round to see
 * which settings carry over.
 */
import { beforeEach, expect, test } from 'vitest';
import { GameMode } from '#game/modes/gameMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

/**
 * Differs from the default mode in the two static settings under test: no prone, and a radio for
 * everyone.
 */
class Upright extends GameMode {
  static override readonly stances = { prone: false } as const;
  static override readonly communication = { radioAccess: 'always' } as const;
}

let round: ServiceRound;
let game: ModeServices;
let ann: Character;

beforeEach(() => {
  round = new ServiceRound();
  game = round.game;
  ann = round.world.join({ name: 'Ann' }).character!;
});

test("input is read through the character's profile, and released with it", () => {
  const { input } = game.controls;
  // Deliberately untidy input: `moveX` is beyond its range and `sprint` is a number. Reading
  // clamps 3 to 1 and takes the non-boolean sprint as false, while crouch comes from
  // `controlActions`.
  Object.assign(ann.input, { moveX: 3, sprint: 1, aim: true, controlActions: { crouch: true } });
  expect(input.read(ann)).toMatchObject({ moveX: 1, sprint: false, aim: true, crouch: true });
  // "constructor" exists on every plain object, so this also shows that inherited names are not
  // taken for profiles.
  expect(() => input.assign(ann, 'constructor')).toThrow('Unknown inputs controller: constructor');
  // The failed assignment changed nothing: the profile is still the default and aim is still held.
  expect([input.get(ann), ann.input.aim]).toEqual(['shooter', true]);
  input.assign(ann, 'vehicle');
  expect([input.get(ann), ann.input.aim, ann.input.moveX]).toEqual(['vehicle', false, 0]);
});

test('the mode sets the movement controller', () => {
  const { movement, cameras } = game.controls;
  expect(movement.get(ann)).toBe('humanoid');
  // Memory left by the old controller, which must not reach the new one; assigning replaces it
  // with an empty object.
  ann.controllerState = { speed: 3 };
  movement.assign(ann, 'engine.noclip');
  expect([movement.get(ann), ann.controllerState]).toEqual(['engine.noclip', {}]);
  expect(() => movement.assign(ann, 'flying')).toThrow('Unknown movement controller: flying');
  expect(cameras().map(({ id }) => id)).toEqual(['first', 'third']);
});

test('characters go prone only where the mode allows it', () => {
  const { stance } = game;
  expect([stance.canProne(ann), stance.set(ann, 'prone'), ann.input.prone]).toEqual([true, true, true]);
  // Crouching clears prone, as the two flags are never set together by `set`.
  expect([stance.set(ann, 'crouch'), ann.input.prone, ann.input.crouch]).toEqual([true, false, true]);
  expect(() => stance.set(ann, 'sit' as never)).toThrow('Unknown stance');
  const upright = new ServiceRound(undefined, Upright);
  const bob = upright.world.character();
  // A refusal is a false result, not an error, and the stance stays as it was.
  expect([upright.game.stance.set(bob, 'prone'), upright.game.stance.get(bob)]).toEqual([false, 'stand']);
});

test('the mode says who hears whom', () => {
  const { voice } = game;
  const channels = [{ id: 'west', label: 'West', team: 'west' }];
  expect(voice.configure({ channels, range: 9 })).toMatchObject({ enabled: true, range: 9 });
  expect(() => voice.configure({ range: 0.5 })).toThrow('Invalid voice settings');
  // The channel belongs to team west, so Ann can select it only after she joins that faction
  // below.
  expect(() => voice.select(ann, 'west')).toThrow('Radio channel is not available');
  game.factions.set(ann, 'west');
  voice.mute(ann);
  expect(voice.inspect(ann)).toMatchObject({ range: 9, channel: 'west', muted: true, radio: false });
  voice.mute(ann, false);
  expect([voice.select(ann, 'west'), voice.inspect(ann).muted]).toEqual(['west', false]);
  expect(() => voice.mute(ann, 'yes' as never)).toThrow('Mute expects a boolean');
  // Voice settings last for one round: the next has the default range and no channels.
  const next = round.again().voice;
  expect(next.inspect(round.world.character())).toMatchObject({ range: 30, channels: [] });
});

test('the mode can declare radios', () => {
  const upright = new ServiceRound(undefined, Upright);
  expect(upright.game.voice.inspect(upright.world.character()).radio).toBe(true);
});
