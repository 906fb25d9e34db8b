import { beforeEach, expect, test, vi } from 'vitest';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { Participant } from '#game/world/participant.ts';
import type { ModeServices } from '../modeServices.ts';
import { ServiceRound } from '../testing/serviceRound.ts';
import type { RespawnServices } from './respawns.ts';

let round: ServiceRound;
let game: ModeServices;
let respawns: RespawnServices;
let ann: Participant;
let bob: Participant;

const spawn = (participant: Participant): void => {
  const mode = round.world.mode as GameMode;
  mode.spawnParticipant(participant, mode.participantSpot(participant));
};

beforeEach(() => {
  round = new ServiceRound();
  game = round.game;
  respawns = game.respawns;
  ann = round.world.join({ name: 'Ann' });
  bob = round.world.join({ name: 'Bob' });
  for (const participant of [ann, bob]) round.killAndContinue(participant);
});

test('a dead player respawns once, when the timer expires', () => {
  const back = vi.fn(spawn);
  respawns.schedule(ann, 3);
  respawns.schedule(bob, 0.5);
  respawns.update(1, { spawn: back });
  expect([ann.alive, bob.alive, respawns.remaining(ann)]).toEqual([false, true, 2]);
  respawns.update(1, { spawn: back });
  respawns.update(1, { spawn: back });
  respawns.update(1, { spawn: back });
  expect([ann.alive, respawns.remaining(ann), back.mock.calls.length]).toEqual([true, undefined, 2]);
});

test('a player that may not respawn yet waits at zero', () => {
  let mayThey = false;
  respawns.schedule(ann, 0);
  const rules = { spawn, canRespawn: () => mayThey };
  respawns.update(1, rules);
  expect([ann.alive, respawns.remaining(ann)]).toEqual([false, 0]);
  mayThey = true;
  spawn(ann);
  ann.character!.die();
  respawns.update(1, rules);
  expect([ann.alive, respawns.remaining(ann)]).toEqual([false, 0]);
  game.death.continue(ann, game.death.state(ann)!.id);
  respawns.update(0, rules);
  expect(ann.alive).toBe(true);
});

test('a pending respawn is cancelled by another spawn, or when the round is decided', () => {
  const back = vi.fn(spawn);
  respawns.schedule(ann, 1);
  respawns.schedule(bob, 1);
  spawn(ann);
  respawns.update(0.5, { spawn: back });
  expect([respawns.remaining(ann), respawns.remaining(bob)]).toEqual([undefined, 0.5]);
  game.match.finish('draw');
  respawns.update(5, { spawn: back });
  expect([respawns.remaining(bob), back.mock.calls.length]).toEqual([0.5, 0]);
});

test('a failed respawn is retried and blocks no other', () => {
  respawns.schedule(ann, 1);
  respawns.schedule(bob, 1);
  const broken = (participant: Participant) => {
    if (participant === ann) throw new Error('no room');
    spawn(participant);
  };
  expect(() => respawns.update(1, { spawn: broken })).toThrow('no room');
  expect([respawns.remaining(ann), bob.alive]).toEqual([0, true]);
  respawns.update(0, { spawn: (participant) => respawns.schedule(participant, 4) });
  expect(respawns.remaining(ann)).toBe(4);
});

test('rejects invalid arguments', () => {
  const rules = { spawn: () => respawns.update(1, rules) };
  respawns.schedule(ann, 0);
  expect(() => respawns.update(1, rules)).toThrow('Respawn update cannot run recursively');
  expect(() => respawns.update(1, {} as never)).toThrow('Respawn update needs spawn');
  expect(() => respawns.schedule(ann, -1)).toThrow('Respawn time must be finite and nonnegative');
  spawn(ann);
  expect(() => respawns.schedule(ann, 1)).toThrow('Cannot schedule a respawn for a living participant');
  bob.data.respawn = 'soon';
  expect(respawns.remaining(bob)).toBeUndefined();
  round.world.leave(bob);
  expect(() => respawns.schedule(bob, 1)).toThrow('Respawn requires a participant in this round');
  round.again();
  expect(() => respawns.update(1, { spawn })).toThrow('Mode API belongs to an inactive round');
});
