import { beforeEach, expect, test } from 'vitest';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { WalkingWorld } from '../../characterEntity/testing/walkingWorld.ts';
import { neutralInput } from '../../controls/characterInput.ts';
import { ControlRegistry } from '../../controls/controlRegistry.ts';
import type { MovementContext, MovementController } from '../../controls/movementController.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { TestBoat } from '../testing/testBoat.ts';

const STEP = 1 / 60;
let world: WalkingWorld;
let registry: ControlRegistry;
let character: Character;

beforeEach(() => {
  world = new WalkingWorld(kitMap((kit) => kit.solid(0, -3, 4, 1, 0, 0, 3)));
  registry = new ControlRegistry();
  world.packages = { ...world.packages, controls: registry };
  character = world.character();
});

function use(controller: Partial<MovementController>): void {
  const id = `test${Math.random()}`;
  const definition = { apiVersion: 1, step: () => {}, ...controller };
  registry.define('movement', id, definition, 'test');
  character.movementController = id;
}
/** Returns the error reported for one step of a controller. */
function problemOf(step: (context: MovementContext) => unknown): string | undefined {
  use({ step: step as MovementController['step'] });
  world.problems.length = 0;
  world.act(character, STEP, neutralInput());
  return world.problems[0]?.replace(/^.*?: /, '');
}

test('a controller moves its character as far as walls and the limit let it', () => {
  expect(problemOf((context) => context.move([0, 0, -3.3]))).toBeUndefined();
  expect(character.pos.z).toBeCloseTo(-2.05, 1);
  expect(character.moving).toBe(true);
  expect(problemOf((context) => context.move([0, 0, -3.3], { collision: false }))).toBeUndefined();
  expect(character.pos.z).toBeCloseTo(-5.35, 1);
  expect(problemOf(({ memory, input, actor }) => Object.assign(memory, { input, actor }))).toBeUndefined();
  expect(character.controllerState).toMatchObject({ input: { moveY: 0 }, actor: { state: 'ground' } });
});

test.each<[string, (context: MovementContext) => unknown]>([
  ['Only one default movement step per callback', (c) => [c.ground(), c.air()]],
  ['Motion state must be ground or air', (c) => c.motion('swim' as 'air')],
  ['Jump speed must be 0–100 m/s', (c) => c.launch(150)],
  ['Expected a bounded movement vector', (c) => c.move([0, Number.NaN, 0])],
  ['Movement exceeds the per-step limit', (c) => [c.move([3.3, 0, 0]), c.move([0.1, 0, 0])]],
  ['Movement query limit exceeded', (c) => Array.from({ length: 65 }, () => c.groundHeight(0, 0))],
  ['Query direction is zero', (c) => c.ray([0, 0, 0], [0, 0, 0], 5)],
  ['Invalid heading', (c) => c.face(Number.NaN)],
  ['Controller callbacks must be synchronous', () => Promise.reject(new Error('late'))],
  [
    'Controller state must be a JSON object up to 4096 characters',
    (c) => Object.assign(c.memory, { text: 'a'.repeat(5000) }),
  ],
])('"%s": the call leaves no trace, and the character walks on', (problem, step) => {
  character.controllerState = { kept: true };
  world.act(character, STEP);
  const told = problemOf((context) => {
    context.velocity([9, 9, 9]);
    context.motion('air');
    return step(context);
  });
  expect(told).toBe(problem);
  expect([character.state, character.vel.x, character.pos.x]).toEqual(['ground', 0, 0]);
  expect(character.controllerState).toEqual({ kept: true });
  expect(world.act(character, 1, { moveY: -1 }).pos.z).toBeCloseTo(3.5, 1);
  expect(world.problems).toHaveLength(1);
});

test('a context expires after its call, and an unknown controller falls back to the default', () => {
  let kept: MovementContext | undefined;
  expect(
    problemOf((context) => {
      kept = context;
    }),
  ).toBeUndefined();
  expect(() => kept?.actor).toThrow('Movement context expired');
  character.movementController = 'gone';
  expect(world.act(character, 1, { moveY: -1 }).pos.z).toBeCloseTo(3.5, 1);
  expect(world.problems).toEqual(['Movement controller gone failed: Unknown movement controller: gone']);
});

test('jumps cost what the mode says, if they happened', () => {
  world.modeClass = { stamina: { jump: { cost: 15, minimum: 30 } } };
  const jump = (controller: Partial<MovementController>): [unknown, string, number] => {
    use(controller);
    character.placeOnGround(character.pos);
    return [character.jump(), character.state, character.stamina];
  };
  const launch = (context: MovementContext): boolean => context.launch(5);
  expect(jump({ jump: (context) => context.standardJump() })).toEqual([true, 'air', 85]);
  expect(jump({ jump: (context) => launch(context) && false })).toEqual([false, 'air', 85]);
  expect(jump({ jump: (context) => void launch(context) as undefined })).toEqual([undefined, 'air', 70]);
  expect(jump({})).toEqual([undefined, 'ground', 70]);
  character.stamina = 25;
  expect(jump({ jump: () => true })).toEqual([false, 'ground', 25]);
});

test('a failed jump off a boat is rolled back', () => {
  const boat = new TestBoat(0, 8);
  character.board(boat, new V(0.5, 0.4, 1));
  boat.group.position.x = 30;
  boat.group.updateMatrixWorld();
  use({
    jump(context) {
      context.standardJump();
      throw new Error('no idea');
    },
  });
  expect([character.jump(), character.state, boat.passengers.size]).toEqual([true, 'air', 0]);
  // The same result as a default jump.
  expect([character.pos.x, character.vel.x]).toEqual([30.5, 3]);
});

test('developers fly through walls', () => {
  character.movementController = 'engine.noclip';
  world.act(character, 1, { controlActions: { moveY: 1, jump: true } });
  expect(character.pos.toArray()).toEqual(
    [0, 9 / Math.SQRT2, -9 / Math.SQRT2].map((at) => expect.closeTo(at)),
  );
});
