import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Character } from '../characterEntity/character.ts';
import { makeItem } from '../inventory/item.ts';
import { IntentController } from './intentController.ts';

const profile = (actions: Record<string, object>, weapons = false) => ({ apiVersion: 1, weapons, actions });
const button = { type: 'button', keys: [] };

class PlayedWorld extends SmallWorld {
  override modeClass: { views?: string[] } | undefined = undefined;
}

let world: PlayedWorld;
let player: Character;
let controller: IntentController<typeof player>;
beforeEach(() => {
  world = new PlayedWorld();
  world.state = 'play';
  player = world.character();
  player.isPlayer = true;
  player.firingView = 'first';
  player.participant = { character: player };
  controller = new IntentController(player, world);
});

const submit = (intent: unknown) => {
  controller.submit(intent);
  controller.update();
  return player.input;
};

test('an intent moves a body no further than keys could', () => {
  const input = submit({
    moveX: -5,
    moveY: 5,
    lean: Number.NaN,
    sprint: true,
    crouch: 1,
    pitch: 2,
    yaw: 2 * Math.PI + 1,
    cameraEyeOffset: 3,
    controlActions: { moveX: 7, jump: 'yes', unknown: true },
  });
  expect(input).toMatchObject({ moveX: -1, moveY: 1, lean: 0, sprint: true, crouch: false });
  expect(input.controlActions).toMatchObject({ moveX: 1, moveY: 1, sprint: true, jump: false });
  expect(input.controlActions).not.toHaveProperty('unknown');
  expect([player.pitch, player.cameraEyeOffset]).toEqual([1.45, 0.7]);
  expect(player.yaw).toBeCloseTo(1, 10);
  for (const nonsense of [undefined, null, 'run', [], { moveX: '1', yaw: Infinity, actions: 'jump' }]) {
    submit(nonsense);
  }
  expect(input).toMatchObject({ moveX: -1, moveY: 1, sprint: true });
  submit({ yaw: 1e300 });
  expect(Math.abs(player.yaw)).toBeLessThanOrEqual(Math.PI);
});

test('the action queue is bounded, and each action runs once', () => {
  const jump = vi.spyOn(player, 'jump');
  const intent = { actions: ['fly', 'toString', ...Array(18).fill('jump')] };
  controller.submit(intent);
  expect(controller.actions).toHaveLength(14);
  for (const _ of 'ab') controller.submit({ actions: Array(20).fill('jump') });
  expect(controller.actions).toHaveLength(32);
  controller.update();
  controller.update();
  expect(jump).toHaveBeenCalledTimes(32);
});

test('an action that fails is not tried again', () => {
  player.jump = () => {
    throw new Error('no legs');
  };
  controller.submit({ actions: ['jump'] });
  expect(() => controller.update()).toThrow('no legs');
  expect(() => controller.update()).not.toThrow();
});

test('tools are turned for one step', () => {
  controller.submit({ toolRotate: [300, 0], toolWheel: -7 });
  expect(submit({ toolRotate: [300, -5] })).toMatchObject({ toolRotate: [400, -5], toolWheel: -1 });
  controller.update();
  expect(player.input).toMatchObject({ toolRotate: undefined, toolWheel: 0 });
});

describe('the trigger', () => {
  beforeEach(() => {
    player.attack = vi.fn();
  });
  it.each([
    ['revolver', 1],
    ['rifle', 3],
  ])('of a %s held for three steps fires %d times', (id, shots) => {
    player.heldOverride = makeItem(id);
    submit({ fire: true });
    submit({ fire: true });
    controller.update();
    expect(player.attack).toHaveBeenCalledTimes(shots);
  });
  it.each([
    [0.1, 1],
    [0.5, 0],
  ])('of a revolver clicked %d s too early fires %d times when that is ready', (cooldown, shots) => {
    player.heldOverride = makeItem('revolver');
    const attack = vi.mocked(player.attack).mockImplementation(() => player.cooldown === 0);
    player.cooldown = cooldown;
    submit({ fire: true });
    submit({ fire: false });
    player.cooldown = 0;
    attack.mockClear();
    for (const _ of 'abc') controller.update();
    expect(attack).toHaveBeenCalledTimes(shots);
  });
  it('does nothing in a profile without weapons', () => {
    world.packages.controls.define('inputs', 'stroll', profile({ fire: button }), 'test');
    player.inputProfile = 'stroll';
    expect(submit({ fire: true, moveY: 1, slot: 6, actions: ['attack', 'nextItem'] })).toMatchObject({
      fire: false,
      moveY: 0,
    });
    expect(player.attack).not.toHaveBeenCalled();
  });
});

test('another input profile drops what was meant for the old one', () => {
  submit({ moveY: 1, sprint: true, yaw: 1 });
  world.packages.controls.define(
    'inputs',
    'own',
    profile({ moveY: { ...button, type: 'axis', negative: [], positive: [] }, sprint: button }),
    'test',
  );
  player.inputProfile = 'own';
  expect(submit({})).toMatchObject({ moveY: 0, sprint: false });
  expect(submit({ moveY: 1 })).toMatchObject({ moveY: 1 });
});

it.each([
  [undefined, 'third', 'start'],
  [['first', 'third'], 'third', 'third'],
  // Scopes use the first-person view.
  [['third'], 'first', 'first'],
  [['first'], 'unknown', 'start'],
  [['first'], 'toString', 'start'],
])('with the views %j the view %s leads to %s', (views, asked, expected) => {
  world.modeClass = views && { views };
  player.firingView = 'start';
  submit({ firingView: asked });
  expect(player.firingView).toBe(expected);
});

test('the crosshair aim point is limited in range', () => {
  world.modeClass = { views: ['third'] };
  submit({ firingView: 'third', cameraAim: [10, 2, 0], cameraEyeOffset: 0.5 });
  expect(player.cameraAimPoint).toEqual(new V(10, 2, 0));
  expect(player.cameraEyeOffset).toBe(0);
  submit({ cameraAim: [1600, 0, 0] });
  expect(player.cameraAimPoint).toEqual(new V(10, 2, 0));
  submit({ cameraAim: null });
  expect(player.cameraAimPoint).toBeUndefined();
});

test('a screen of the mode leaves only looking', () => {
  const mode = { inputLocked: (participant: object) => participant === player.participant };
  const jump = vi.spyOn(player, 'jump');
  submit({ moveY: 1, prone: true });
  world.mode = mode;
  expect(submit({ moveY: 1, yaw: 0.5, actions: ['jump'], slot: 2 })).toMatchObject({
    moveY: 0,
    prone: false,
  });
  expect(player.yaw).toBe(0.5);
  world.mode = undefined;
  controller.update();
  expect(player.input.moveY).toBe(0);
  expect(jump).not.toHaveBeenCalled();
  expect(submit({ moveY: 1 }).moveY).toBe(1);
});

test('ignores intents while dead or while the world is not playing', () => {
  submit({ moveY: 1 });
  world.state = 'over';
  expect(submit({ moveY: 1 }).moveY).toBe(0);
  world.state = 'play';
  controller.update();
  expect(player.input.moveY).toBe(0);
  submit({ moveY: 1 });
  player.setState('dead');
  expect(submit({ moveY: 1 }).moveY).toBe(0);
});

test('number keys take items in hand', () => {
  player.inv.add(makeItem('revolver'));
  player.inv.add(makeItem('rifle'));
  expect(player.item.id).toBe('rock');
  const held = (intent: object) => {
    submit(intent);
    return player.item.id;
  };
  expect([held({ slot: 1 }), held({ slot: 2 }), held({ slot: 3 })]).toEqual(['rifle', 'rifle', 'revolver']);
  const next = { actions: ['nextItem'] };
  expect([held(next), held(next), held({ actions: ['previousItem'] })]).toEqual(['rock', 'rifle', 'rock']);
  expect([held({ slot: 11 }), held({ slot: 2.5 }), held({ slot: 1 })]).toEqual(['rock', 'rock', 'rifle']);
});
