import { beforeEach, expect, test } from 'vitest';
import { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';
import type { RoundResult } from '#game/world/rounds/runningMode.ts';
import { ServiceRound } from '../testing/serviceRound.ts';

let round: ServiceRound;
let ann: Participant;

beforeEach(() => {
  round = new ServiceRound();
  ann = round.world.join({ name: 'Ann' });
});

test('a player respawns only when dead, and only with a spawn position', () => {
  const { players, match } = round.game;
  const first = ann.character!;
  expect(players.list()).toEqual([ann]);
  expect(players.list()).not.toBe(round.world.participants);
  expect([players.respawn(ann, { x: 3, y: 0, z: 3 }), ann.character]).toEqual([false, first]);
  round.killAndContinue(ann);
  // The default `join` keeps an existing character.
  expect([players.respawn(ann), ann.character]).toEqual([false, first]);
  expect(() => players.respawn(ann, { x: Number.NaN, y: 0, z: 3 })).toThrow(
    'Expected a finite world position',
  );
  expect(players.respawn(ann, { x: 3, y: 0, z: 3 })).toBe(true);
  expect(ann.character).not.toBe(first);
  expect(ann.character!.pos.x).toBeCloseTo(3, 0);
  expect([match.participantOf(ann.character!), match.participantOf(round.world.character())]).toEqual([
    ann,
    undefined,
  ]);
  for (const other of [undefined, {}, { ...ann }]) {
    expect(() => players.respawn(other as Participant)).toThrow('Participant does not belong to this round');
  }
});

test("a player can't respawn before continuing from the death screen", () => {
  round.game.death.configure({ continueDelay: 0 });
  ann.character!.die();
  const { respawn } = round.game.players;
  expect(respawn(ann, { x: Number.NaN, y: 0, z: 3 })).toBe(false);
  round.killAndContinue(ann);
  expect(respawn(ann, { x: 3, y: 0, z: 3 })).toBe(true);
});

test('a mode may ask for the player behind every killer, also one that is missing or gone', () => {
  const { match } = round.game;
  const killers: unknown[] = [];
  round.world.events.on('died', ({ killer }) => killers.push(match.participantOf(killer)));
  const [first, second, third] = [1, 2, 3].map(() => round.world.character());
  first!.die();
  second!.lastAttacker = ann.character;
  second!.die();
  third!.lastAttacker = ann.character;
  round.world.leave(ann);
  third!.die();
  expect(killers).toEqual([undefined, ann, undefined]);
});

test('a mode can respawn players as soon as they continue', () => {
  class Reviving extends GameMode {
    override onDeathContinue(participant: Participant): void {
      this.game.players.respawn(participant, this.participantSpot(participant));
    }
  }
  const reviving = new ServiceRound(undefined, Reviving);
  const bob = reviving.world.join({ name: 'Bob' });
  const first = bob.character;
  reviving.killAndContinue(bob);
  expect([bob.alive, bob.character === first]).toEqual([true, false]);
});

test('a round is decided once', () => {
  const { match } = round.game;
  expect([match.result, match.winner, match.ended]).toEqual([undefined, undefined, false]);
  for (const result of ['won', 'constructor', undefined]) {
    expect(() => match.finish(result as RoundResult)).toThrow('Invalid round result');
  }
  match.finish('win', ann);
  match.finish('draw', 'red');
  expect([match.result, match.winner, match.ended]).toEqual(['win', { id: ann.id, label: 'Ann' }, true]);
  round.world.state = 'play';
  round.world.pass(2.7);
  expect([round.world.state, round.game.playing]).toEqual(['over', false]);
  expect(round.again().match.ended).toBe(false);
  expect(() => match.ended).toThrow('Mode API belongs to an inactive round');
});

test.each([
  [undefined, undefined],
  ['red', 'red'],
  [7, 7],
  [
    { id: 'red', name: 'Red' },
    { id: 'red', label: 'Red' },
  ],
  [
    { id: 3, def: { name: 'Tank' } },
    { id: 3, label: 'Tank' },
  ],
  [{ id: 3, label: 5, name: 'Ann' }, { id: 3 }],
])('a winner %j is reported as %j', (winner, told) => {
  round.game.match.finish('over', winner);
  expect(round.game.match.winner).toEqual(told);
});

test('scores belong to a character, and only increase unless they are set', () => {
  const { scores } = round.game;
  const body = ann.character!;
  scores.add(body, 3);
  scores.add(round.game.actors.reference(body), 2);
  expect(scores.get(body)).toBe(5);
  for (const points of [-1, Number.NaN, '3' as never]) {
    expect(() => scores.add(body, points)).toThrow('Expected a nonnegative duration');
    expect(() => scores.set(body, points)).toThrow('Expected a nonnegative duration');
  }
  scores.set(body, 1);
  round.killAndContinue(ann);
  round.game.players.respawn(ann, { x: 0, y: 0, z: 0 });
  expect([scores.get(body), scores.get(ann.character!)]).toEqual([1, 0]);
});

test('the mode sets the health fraction above which health regenerates', () => {
  const { health } = round.game;
  health.setRegeneration({ above: 0.5 });
  for (const rule of [{ above: 1.5 }, {}, undefined]) {
    expect(() => health.setRegeneration(rule as never)).toThrow('Regeneration threshold must be 0–1');
  }
  expect((round.world.mode as GameMode).regenAbove).toBe(0.5);
});
