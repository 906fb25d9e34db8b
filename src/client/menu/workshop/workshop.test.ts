import { afterEach, expect, test, vi } from 'vitest';
import { characterAction } from '../../models/characters/clips/characterAction.ts';
import { memoryStorage } from '../../settings/testing/memoryStorage.ts';
import { deleteOutfit, loadOutfit, savedOutfitNames, saveOutfit } from './savedOutfits.ts';
import { WORKSHOP_ACTIONS } from './workshopActions.ts';
import { WorkshopState } from './workshopState.ts';

const preset = (...outfit: unknown[]) => ({ version: 1, modelId: 'suit', outfit });

afterEach(() => void vi.unstubAllGlobals());

test('an outfit survives export and import', () => {
  const state = new WorkshopState();
  const given = preset(
    { id: 'tshirt', color: 0, pieces: ['cap'] },
    { id: state.catalog({ slot: 'shoes' })[0]?.[0] },
  );
  state.loadPreset(given);
  expect(state.exportPreset()).toStrictEqual(given);
});

test.each([
  [null, 'Invalid outfit preset or missing model'],
  [{ ...preset(), version: 2 }, 'Invalid outfit preset or missing model'],
  [{ ...preset(), modelId: 'constructor' }, 'Invalid outfit preset or missing model'],
  [preset(...Array(10).fill(null)), 'Invalid outfit preset or missing model'],
  [preset({ id: 'tshirt' }, { id: 'tshirt' }), 'Missing clothing or duplicate equipment slot: tshirt'],
  [preset({ id: 'rock' }), 'Missing clothing or duplicate equipment slot: rock'],
  [preset({ id: 'tshirt', color: 2 ** 24 }), 'Invalid clothing color'],
  [preset({ id: 'tshirt', color: 1.5 }), 'Invalid clothing color'],
  [preset({ id: 'tshirt', pieces: [1] }), 'Invalid gear pieces'],
])('preset %# is refused, and changes nothing', (given, message) => {
  const state = new WorkshopState();
  state.equip('tshirt', { color: 7 });
  const before = state.exportPreset();
  expect(() => state.loadPreset(given)).toThrow(message);
  expect(state.exportPreset()).toEqual(before);
});

test('the search matches slot ids, in any case', () => {
  const state = new WorkshopState();
  expect(state.catalog({ search: ' MASK ' })).toEqual(state.catalog({ slot: 'mask' }));
  expect(state.catalog({ search: '  ' })).toEqual(state.catalog());
});

test('thirty outfits can be saved, under any name', () => {
  const storage = memoryStorage();
  vi.stubGlobal('localStorage', storage);
  const state = new WorkshopState();
  expect(() => saveOutfit(state, ' ')).toThrow('Enter an outfit name first.');
  expect(() => loadOutfit(state, 'constructor')).toThrow('Choose a saved outfit.');
  for (let n = 1; n < 30; n++) saveOutfit(state, `Outfit ${n}`);
  state.equip('tshirt');
  saveOutfit(state, ' __proto__ ');
  expect(() => saveOutfit(state, 'One more')).toThrow('Remove a saved outfit first (30 maximum).');
  saveOutfit(state, 'Outfit 1');
  state.clear();
  loadOutfit(state, '__proto__');
  expect(state.inv.slots.shirt?.id).toBe('tshirt');
  deleteOutfit('__proto__');
  expect(savedOutfitNames()).toHaveLength(29);
  storage.refuse = true;
  expect(() => saveOutfit(state, 'New')).toThrow('Use Export JSON');
});

test('every preview animation plays the clip of its name', () => {
  const clips = Object.values(WORKSHOP_ACTIONS).map(({ character }) => characterAction(character));
  expect(clips).toEqual(Object.keys(WORKSHOP_ACTIONS));
});
