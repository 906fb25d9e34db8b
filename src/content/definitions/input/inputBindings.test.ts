import { expect, test } from 'vitest';
import { fieldValue } from '../session/sessionField.ts';
import { actionName, CONTROL_KEYS, keyList, touchSpec } from './inputBindings.ts';

test('key lists hold up to eight codes that can be bound, each once', () => {
  expect(CONTROL_KEYS).toHaveLength(56);
  expect(keyList(['KeyA', 'KeyA', 'KeyB'])).toEqual(['KeyA', 'KeyB']);
  expect(keyList(['Tab'], true)).toEqual(['Tab']);
  for (const bad of [['Tab'], 'KeyA', CONTROL_KEYS.slice(0, 9), [5]]) {
    expect(() => keyList(bad)).toThrow('Invalid control bindings');
  }
});

test('action names exclude reserved object keys', () => {
  expect(['fire2', 'move_x'].every(actionName)).toBe(true);
  expect(['2fire', '', 'constructor', '__proto__', 'a'.repeat(33), 'a-b', 5].some(actionName)).toBe(false);
});

test.each([
  [[], 'Invalid touch definition'],
  [{ x: 101 }, 'Invalid touch position'],
  [{ size: 35, x: 101 }, 'Invalid touch size'],
  [{ mode: 'tap' }, 'Invalid touch mode'],
  [{ group: 'first' }, 'Invalid touch group'],
  [{ variants: { weapon: { variants: {} } } }, 'Invalid touch variants'],
  [{ variants: { always: {} } }, 'Invalid touch variants'],
  [{ variants: { tool: { x: -1 } } }, 'Invalid touch position'],
  [{ icon: 'x'.repeat(13) }, 'Invalid touch label/icon'],
  [{ when: 'never' }, 'Invalid touch context'],
  [{ colour: 1 }, 'Unknown touch option: colour'],
])('%j is refused: %s', (spec, message) => {
  expect(() => touchSpec(spec)).toThrow(message);
});

test('a touch presentation is copied and frozen', () => {
  const spec = { x: 5, variants: { tool: { label: 'Use' } } };
  const copy = touchSpec(spec);
  expect(copy).toEqual(spec);
  expect([copy, copy.variants, copy.variants?.tool].every(Object.isFrozen)).toBe(true);
});

const field = { id: 'f', label: 'F', path: 'f' };
test.each([
  [{ type: 'boolean', default: 1 }, 'true', true],
  [{ type: 'select', default: 3, options: [{ value: 2, label: 'Two' }] }, '2', 3],
  [{ type: 'select', default: 3, options: [{ value: 2, label: 'Two' }] }, 2, 2],
  [{ type: 'number', min: 0, max: 10, step: 3, default: 99 }, 10, 9],
  [{ type: 'number', min: 0, max: 10, step: 3, default: 99 }, 'many', 99],
  [{ type: 'number', default: 1 }, '4.4', 4],
])('%j with %j gives %j', (rule, value, expected) => {
  expect(fieldValue({ ...field, ...rule }, value)).toBe(expected);
});
