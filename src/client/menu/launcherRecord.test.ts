import { afterEach, expect, test, vi } from 'vitest';
import { memoryStorage } from '../settings/testing/memoryStorage.ts';
import { type InstalledContent, LAUNCHER_KEY, readLauncherChoices } from './launcherRecord.ts';

function read(saved: unknown, content: Partial<InstalledContent> = {}) {
  vi.stubGlobal('localStorage', memoryStorage({ [LAUNCHER_KEY]: JSON.stringify(saved) }));
  return readLauncherChoices({
    modeIds: ['war', 'race'],
    mapIds: ['city', 'flat'],
    loadedMap: 'city',
    requestedMode: undefined,
    isMapRequested: false,
    ...content,
  });
}

afterEach(() => void vi.unstubAllGlobals());

test.each([
  [[1], {}, { mode: 'war', map: 'city', optional: [], playerModel: '' }],
  [{ mode: 'race', map: 'flat' }, { requestedMode: 'gone' }, { mode: 'race', map: 'flat' }],
  [
    { mode: 'race', map: 'flat' },
    { requestedMode: 'war', isMapRequested: true },
    { mode: 'war', map: 'city' },
  ],
  [{ mode: 'gone', map: 'gone', playerModel: 'gone' }, {}, { mode: 'war', map: 'city', playerModel: '' }],
  [{ settings: 3, systems: ['a', 1], playerModel: 'suit' }, {}, { optional: ['a'], playerModel: 'suit' }],
  [{ playerTeam: 'red' }, {}, { playerChoices: new Map([['war', { team: 'red' }]]) }],
])('saved choices %j', (saved, content, expected) => {
  expect(read(saved, content)).toMatchObject(expected);
});
