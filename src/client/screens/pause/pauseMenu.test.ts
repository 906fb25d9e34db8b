import { afterEach, expect, test, vi } from 'vitest';
import type { PauseMenuHook } from './pauseEntries.ts';
import { PauseMenu, type PauseMenuHost } from './pauseMenu.ts';
import { serverRows } from './serverRows.ts';

afterEach(() => vi.restoreAllMocks());

function openMenu(pauseMenu: PauseMenuHook['pauseMenu'], fullscreen?: () => Promise<void>) {
  const host = {
    hud: () => ({ pauseMenu }),
    status: () => ({}),
    resume: () => menu.setOpen(false),
    pause: () => menu.setOpen(true),
    closeForEntry: vi.fn(),
    fullscreen,
  };
  const menu: PauseMenu = new PauseMenu(host as unknown as PauseMenuHost);
  menu.setOpen(true);
  return { menu, host };
}

test("only a mode's well-formed, unique entries of the Game tab are shown", () => {
  const { menu } = openMenu(() => [
    { id: 'a', label: 'First' },
    { id: 'a', label: 'Second' },
    { id: 'b' },
    null,
    { id: 'c', label: 'Elsewhere', tab: 'settings' },
  ]);
  expect(menu.entries.map(({ label }) => label)).toEqual(['First']);
});

test('a failing hook adds nothing; only an entry that returns false keeps the menu open', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const fail = () => {
    throw new Error('broken');
  };
  const { menu, host } = openMenu((entries) => entries.push({ id: 'a', label: 'A' }) && fail());
  expect([menu.entries, log.mock.calls[0]?.[0]]).toEqual([[], 'pauseMenu hook failed']);
  const closings = [() => false, () => {}, fail].map((run) => {
    menu.choose({ id: 'a', label: 'A', run });
    return host.closeForEntry.mock.calls.length;
  });
  expect(closings).toEqual([0, 1, 2]);
});

test('a refused fullscreen request is explained in the menu', async () => {
  const { menu } = openMenu(undefined, () => Promise.reject(new Error('denied')));
  await menu.resumeFullscreen();
  expect(menu.fullscreenStatus).toMatch(/^Fullscreen was unavailable/);
  expect(menu.open).toBe(true);
});

test("the session's settings are listed with their labels", () => {
  const sessionFields = [
    { id: 'night', label: 'Night', type: 'boolean', path: 'night', default: false },
    {
      id: 'size',
      label: '',
      type: 'select',
      path: 'size',
      default: 's',
      options: [{ value: 's', label: 'Small' }],
    },
    { id: 'lives', label: 'Lives', type: 'number', path: 'lives', default: 3, min: 1, max: 9 },
  ];
  const world = {
    modeId: 'duel',
    mode: { options: { settings: { night: true } } },
    map: { def: { id: 'yard' } },
  };
  expect(serverRows(world, { sessionFields }).slice(1).map(String)).toEqual([
    'Mode,duel',
    'Map,yard',
    'Night,On',
    'size,Small',
    'Lives,3',
  ]);
});
