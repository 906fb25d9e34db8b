import { expect, it, test } from 'vitest';
import { rememberPlayerPreferences, savedPlayerPreferences } from './playerPreferences.ts';
import { memoryStorage } from './testing/memoryStorage.ts';

const KEY = 'zembrick.playerPreferences.v1';
const FORMER = 'zembrick.teamChoice.v1';

test('choices are remembered mode by mode, beside whatever else is saved', () => {
  const storage = memoryStorage({
    [KEY]: '{"modes":{"war":{"team":"red"},"__proto__":{"a":1}},"later":[1]}',
  });
  expect(rememberPlayerPreferences('war', { class: 'medic', team: 'blue' }, storage)).toEqual({
    team: 'blue',
    class: 'medic',
  });
  rememberPlayerPreferences('toString', { a: 1 }, storage);
  expect(savedPlayerPreferences('war', storage)).toEqual({ team: 'blue', class: 'medic' });
  expect(savedPlayerPreferences('valueOf', storage)).toEqual({});
  expect(JSON.parse(storage.getItem(KEY) ?? '')).toMatchObject({ later: [1], modes: { toString: { a: 1 } } });
});

test('the sides chosen in older versions are taken over once', () => {
  const former = `{"modes":{"war":{"team":"red","bad":[1],"long":"${'x'.repeat(129)}"},"modelId":{}}}`;
  const storage = memoryStorage({ [FORMER]: former });
  expect(savedPlayerPreferences('war', storage)).toEqual({ team: 'red' });
  expect(storage.getItem(KEY)).toBe('{"modes":{"war":{"team":"red"}}}');
  storage.setItem(FORMER, '{"modes":{"war":{"team":"blue"}}}');
  expect(savedPlayerPreferences('war', storage)).toEqual({ team: 'red' });
  const fresh = memoryStorage();
  expect(savedPlayerPreferences('war', fresh)).toEqual({});
  expect(fresh.getItem(KEY)).toBe('{"modes":{}}');
});

test('damaged and refusing storages lose nothing but themselves', () => {
  const torn = memoryStorage({ [KEY]: '{"modes":' });
  expect(savedPlayerPreferences('war', torn)).toEqual({});
  expect(torn.getItem(KEY)).toBe('{"modes":');
  rememberPlayerPreferences('war', { team: 'red' }, torn);
  expect(savedPlayerPreferences('war', torn)).toEqual({ team: 'red' });
  torn.refuse = true;
  expect(rememberPlayerPreferences('war', { class: 'medic' }, torn)).toEqual({ team: 'red', class: 'medic' });
  expect(savedPlayerPreferences('war', torn)).toEqual({ team: 'red' });
});

test('a mode keeps 32 choices', () => {
  const storage = memoryStorage();
  const full = Object.fromEntries(Array.from({ length: 32 }, (_, n) => [`c${n}`, n]));
  rememberPlayerPreferences('war', full, storage);
  expect(rememberPlayerPreferences('war', { more: 1, c0: true }, storage)).toEqual({ ...full, c0: true });
});

it.each([
  ['a mode', {}, 'Player preferences need a mode ID'],
  ['modelId', {}, 'Player preferences need a mode ID'],
  ['war', [], 'Player preferences need up to 32 scalar fields'],
  ['war', Object.fromEntries([...Array(33).keys()].map((n) => [n, n])), 'up to 32 scalar fields'],
  ['war', { team: 'x'.repeat(129) }, 'Invalid player preference: team'],
  ['war', { modelId: 'x' }, 'Invalid player preference: modelId'],
  ['war', { speed: Number.NaN }, 'Invalid player preference: speed'],
])('of %s it refuses %j', (mode, changes, sentence) => {
  expect(() => rememberPlayerPreferences(mode, changes, memoryStorage())).toThrow(sentence);
});
