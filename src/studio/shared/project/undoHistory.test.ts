import { expect, test } from 'vitest';
import { jsonLength } from '#core/plainData.ts';
import { UndoHistory } from './undoHistory.ts';

test.each([
  ['steps', { steps: 2 }, ['ccc', 'bb']],
  ['characters', { steps: 9, characters: 9 }, ['ccc', 'bb']],
  ['characters, but never the newest', { steps: 9, characters: 1 }, ['ccc']],
])('drops the oldest states beyond its limit of %s', (_limit, limits, kept) => {
  const history = new UndoHistory<string>(limits);
  for (const state of ['a', 'bb', 'ccc']) history.checkpoint(state);
  expect([1, 2, 3].flatMap(() => history.undo('') ?? [])).toEqual(kept);
});

test('an embedded file that every step shares counts once', () => {
  const model = 'x'.repeat(100);
  const history = new UndoHistory<object>({ steps: 12, characters: 200 });
  for (let speed = 0; speed < 12; speed++) history.checkpoint({ model, speed });
  expect(history.undoSteps).toBe(12);
});

test('steps are copies, and an edit ends redo', () => {
  const history = new UndoHistory<{ list: number[] }>({ steps: 5 });
  const state = { list: [1] };
  history.checkpoint(state);
  state.list.push(2);
  const undone = history.undo(state) ?? state;
  expect([undone, history.redoSteps]).toEqual([{ list: [1] }, 1]);
  history.checkpoint(undone);
  expect(history.redo(undone)).toBeUndefined();
});

test('sizes are those of compact JSON', () => {
  const value = { 'a"': [1.5, null, [], {}, 'line\n'], b: true };
  expect(jsonLength(value)).toBe(JSON.stringify(value).length);
});
