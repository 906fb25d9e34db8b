import { beforeEach, expect, test, vi } from 'vitest';
import type { Character } from '#simulation/characterEntity/character.ts';
import { roundChecks } from '../roundChecks.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { ServiceRound } from '../testing/serviceRound.ts';
import { type NpcControl, npcControls } from './npcControl.ts';

let round: ServiceRound;
let context: ServiceContext;
let bear: Character;
let control: NpcControl;
const brain = { mood: { hungry: true }, inspect: () => brain.mood, release: vi.fn(() => 'released') };

beforeEach(() => {
  round = new ServiceRound();
  const { world } = round;
  context = roundChecks(world, world.mode!, () => false);
  bear = world.character();
  bear.brain = brain;
  control = npcControls(context)(bear, brain);
});

test("a mode can inspect and stop an NPC's controller", () => {
  const seen = control.inspect() as typeof brain.mood;
  seen.hungry = false;
  expect([control.inspect(), control.release()]).toEqual([{ hungry: true }, 'released']);
});

test('the handle expires when the controller is replaced or the NPC is removed', () => {
  bear.brain = { release() {} };
  expect(() => control.release()).toThrow('NPC controller has been replaced');
  bear.brain = brain;
  round.world.removeCharacter(bear);
  expect(() => control.inspect()).toThrow('NPC controller has expired');
});

test('the handle expires with the round', () => {
  context.closing.dispose();
  expect(() => control.inspect()).toThrow('NPC controller has expired');
});
