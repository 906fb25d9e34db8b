/*
 * Checks how saved launcher choices are read, and how two windows save without undoing each
 * other's changes. read() fills a stubbed localStorage with one record and reads it back against a
 * small set of installed content, which a case can override in part.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { memoryStorage } from '../settings/testing/memoryStorage.ts';
import {
  type InstalledContent,
  LAUNCHER_KEY,
  launcherFields,
  readLauncherChoices,
  saveLauncherChoices,
} from './launcherRecord.ts';

const installed: InstalledContent = {
  modeIds: ['war', 'race'],
  mapIds: ['city', 'flat'],
  loadedMap: 'city',
  requestedMode: undefined,
  isMapRequested: false,
};

function read(saved: unknown, content: Partial<InstalledContent> = {}) {
  vi.stubGlobal('localStorage', memoryStorage({ [LAUNCHER_KEY]: JSON.stringify(saved) }));
  return readLauncherChoices({ ...installed, ...content });
}

afterEach(() => void vi.unstubAllGlobals());

// Each row holds the saved record, the overrides and the expected fields; fields left out are not
// compared. In the second row the requested mode isn't installed, so the saved `race` is used.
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
  [{ playerTeam: 'red' }, {}, { playerChoices: { war: { team: 'red' } } }],
])('saved choices %j', (saved, content, expected) => {
  expect(read(saved, content)).toMatchObject(expected);
});

test('two windows keep each other’s choices', () => {
  // The order matters: read() installs the storage, and the second window then reads the same
  // record.
  const [first, second] = [read({ playerTeam: 'red' }), readLauncherChoices(installed)];
  // launcherFields() copies the objects by mode, so adding `race` to the first window's values
  // leaves this snapshot unchanged.
  const before = launcherFields(first);
  first.values.race = { laps: 3 };
  saveLauncherChoices(installed, before, launcherFields(first));
  second.mode = 'race';
  second.values.war = { tickets: 50 };
  // The second window has never seen the first one's `race` settings, yet they must survive its
  // save. Its requested mode must not count as a saved choice either.
  saveLauncherChoices({ ...installed, requestedMode: 'war' }, before, launcherFields(second));
  expect(launcherFields(readLauncherChoices(installed))).toEqual({
    ...before,
    mode: 'race',
    settings: { race: { laps: 3 }, war: { tickets: 50 } },
    playerPreferences: { war: { team: 'red' } },
  });
});
