import { beforeEach, expect, test } from 'vitest';
import { ControlRegistry } from './controlRegistry.ts';

let registry: ControlRegistry;
beforeEach(() => {
  registry = new ControlRegistry();
});

const step = () => {};
const movement = { apiVersion: 1, step };
const camera = { apiVersion: 1, aim: 'none', update: step };
const input = (actions: object, more: object = {}) => ({ apiVersion: 1, actions, ...more });
const jump = { type: 'button', keys: ['Space', 'Space'] };

test('knows what ships with the program, and packages add to it', () => {
  const ids = (kind: 'inputs' | 'cameras' | 'movement') => registry.list(kind).map(({ id }) => id);
  expect(ids('inputs')).toEqual(['interface', 'shooter', 'vehicle']);
  expect(ids('cameras')).toEqual(['first', 'third', 'vehicle', 'spectator']);
  registry.define('movement', 'glide', movement, 'sky');
  expect(ids('movement')).toEqual(['humanoid', 'engine.noclip', 'glide']);
  expect(registry.describe('movement', 'glide')).toMatchObject({ owner: 'sky', label: 'glide' });
  registry.define('inputs', 'first', input({ jump }), 'sky');
  const { actions } = registry.describe('inputs', 'first');
  expect(actions?.jump).toMatchObject({ keys: ['Space'], label: 'Jump', touch: { x: 91 } });
  delete actions?.jump;
  expect(registry.get('inputs', 'first').actions.jump).toBeDefined();
});

test.each([
  ['cameras', 'first', camera, 'Invalid or duplicate control definition: first'],
  ['toString', 'a', movement, 'Invalid or duplicate control definition: a'],
  ['movement', '_a', movement, 'Invalid or duplicate control definition: _a'],
  ['movement', 'constructor', movement, 'Invalid or duplicate control definition: constructor'],
  ['movement', 'a', undefined, 'Unsupported controller API version'],
  ['movement', 'a', { ...movement, apiVersion: '1' }, 'Unsupported controller API version'],
  ['movement', 'a', { ...movement, label: 'a'.repeat(129) }, 'Invalid controller label'],
  ['movement', 'a', { ...movement, jump: 1 }, 'Invalid jump callback'],
  ['cameras', 'a', movement, 'Controller needs a step/update callback'],
  ['cameras', 'a', { ...camera, aim: undefined }, 'Invalid camera aim policy'],
  ['vehicles', 'a', { ...movement, kinds: ['boat', 'cart'] }, 'Invalid vehicle chassis kinds'],
  ['vehicles', 'a', { ...movement, groundedHint: { keys: 'W' } }, 'Invalid vehicle hint'],
  ['inputs', 'a', input({ moveX: jump }), 'Invalid standard action type'],
  ['inputs', 'a', input({ '1st': jump }), 'Invalid input action name'],
  ['inputs', 'a', input({ hop: { type: 'stick' } }), 'Unknown input action type'],
  ['inputs', 'a', input({ hop: { ...jump, keys: ['Tab'] } }), 'Invalid control bindings'],
  ['inputs', 'a', input({ hop: { ...jump, continuous: true } }), 'Continuous UI actions need a boolean'],
])('refuses %s %s %o', (kind, id, definition, problem) => {
  const before = Object.values(registry.tables).map(({ size }) => size);
  expect(() => registry.define(kind, id, definition, 'test')).toThrow(problem);
  expect(Object.values(registry.tables).map(({ size }) => size)).toEqual(before);
});

test('keeps the callbacks of a class instance, also in what is derived from it', () => {
  class Orbit {
    readonly apiVersion = 1;
    readonly aim = 'none';
    readonly distance: number = 5;
    update(): number {
      return this.distance;
    }
  }
  class Far extends Orbit {
    override readonly distance = 50;
    #turns = 0;
    look(): void {
      this.#turns++;
    }
    create(): object {
      return { turns: this.#turns };
    }
  }
  registry.define('cameras', 'far', new Far(), 'lens');
  registry.derive('cameras', 'near', 'far', { distance: 2 }, 'lens');
  const poses = ['far', 'near'].map((id) => registry.get('cameras', id).update({} as never, {}, 0));
  expect(poses).toEqual([50, 2]);
  const far = registry.get('cameras', 'far');
  far.look?.({} as never, {}, {} as never);
  expect(far.create?.()).toEqual({ turns: 1 });
});

test('derives definitions without touching the base', () => {
  registry.derive('cameras', 'wide', 'third', { label: 'Wide' }, 'lens');
  const { update, settings } = registry.get('cameras', 'third');
  expect(registry.get('cameras', 'wide')).toMatchObject({ label: 'Wide', update, settings });

  const changes = { reload: null, fire: { keys: ['KeyH'], touch: { x: 5 } } };
  registry.derive('inputs', 'calm', 'shooter', () => ({ actions: changes }), 'lens');
  const { actions } = registry.get('inputs', 'calm');
  expect(actions.reload).toBeUndefined();
  expect(actions.fire).toMatchObject({ type: 'button', label: 'Fire / use', keys: ['KeyH'] });
  expect(actions.fire?.touch).toMatchObject({ x: 5, y: 42 });

  const own: Record<string, unknown> = {};
  own.own = own;
  for (const bad of [() => [], null, { settings: own }]) {
    expect(() => registry.derive('cameras', 'bad', 'third', bad, 'lens')).toThrow(/^Control/);
  }
});

test('rejects only modes that need missing definitions', () => {
  registry.define('vehicles', 'cart', { apiVersion: 1, step, kinds: ['car'] }, 'farm');
  registry.define('vehicles', 'broken', { apiVersion: 1, step, input: 'reins' }, 'farm');
  const mode = (controls: object, views?: string[]) => () => registry.validateMode({ controls, views });
  expect(mode({ vehicles: { car: 'cart' }, ui: 'interface' }, ['first', 'third'])).not.toThrow();
  expect(() => registry.validateMode({})).not.toThrow();
  expect(mode({ vehicles: { tank: 'cart' } })).toThrow('Vehicle controller does not support tank');
  expect(mode({ vehicles: { car: 'broken' } })).toThrow('Unknown inputs controller: reins');
  expect(mode({ vehicles: { cart: 'cart' } })).toThrow('Invalid mode vehicle controller selection');
  expect(mode({ movement: 'toString' })).toThrow('Unknown movement controller: toString');
  expect(mode({ ui: 'shooter' })).toThrow('Mode UI input needs ui:true');
  expect(mode({}, ['first', 'first'])).toThrow('A mode needs distinct camera views');
});
