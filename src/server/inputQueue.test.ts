import { expect, test } from 'vitest';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { IntentController } from '#simulation/playerInput/intentController.ts';
import { InputQueue } from './inputQueue.ts';

test('a press that lasts one input reaches the step, even when the step applies several inputs', () => {
  const world = new SmallWorld();
  world.state = 'play';
  const player = world.character();
  const controller = new IntentController(player, world);
  const queue = new InputQueue(20);
  let seq = 0;
  const inputAfter = (...intents: object[]) => {
    for (const intent of intents) queue.push(++seq, intent, 0);
    queue.apply(controller, 0);
    controller.update();
    return player.input;
  };
  const released = {
    moveY: 0,
    fire: false,
    fire2: false,
    useTool: false,
    controlActions: { jump: false, moveY: 0 },
  };
  const pressed = {
    moveY: 1,
    fire: true,
    fire2: true,
    useTool: true,
    controlActions: { jump: true, moveY: 1 },
  };
  expect(inputAfter(released, pressed, released)).toMatchObject({
    moveY: 0,
    fire: true,
    fire2: true,
    useTool: true,
    controlActions: { jump: true, moveY: 0 },
  });
  expect(inputAfter(released, released, released)).toMatchObject(released);
  expect(queue.ack).toBe(6);
});

test('an action that fails costs none of the inputs behind it', () => {
  const world = new SmallWorld();
  world.state = 'play';
  const player = world.character();
  player.reload = () => {
    throw new Error('no magazine');
  };
  const controller = new IntentController(player, world);
  const queue = new InputQueue(20);
  for (const seq of [1, 2, 3]) queue.push(seq, { moveY: seq / 3, actions: seq === 1 ? ['reload'] : [] }, 0);
  queue.apply(controller, 0);
  controller.update();
  expect([queue.ack, player.input.moveY]).toEqual([3, 1]);
});

test('a gap in the inputs stops a player who crawls, but gets nobody up', () => {
  const world = new SmallWorld();
  world.state = 'play';
  const player = world.character();
  const controller = new IntentController(player, world);
  const queue = new InputQueue(20);
  queue.push(1, { moveY: 1, crouch: true, prone: true }, 0);
  for (const now of [0, 1000]) queue.apply(controller, now);
  controller.update();
  expect(player.input).toMatchObject({ moveY: 0, crouch: true, prone: true });
  // Those who fly would sink.
  expect(player.input.controlActions).toEqual({});
});
