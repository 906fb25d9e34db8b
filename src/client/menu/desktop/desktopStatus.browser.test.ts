/*
 * Runs the game in a real browser with a fake desktop shell, and checks what the settings section
 * and the home page notice show. fakeShell() is installed before the page loads; the tests then
 * call its global `pushUpdate` with a revision and a step, and read the page. The revisions
 * matter, because a state counts only if it is newer than the shell's first answer, which is 3.
 */
import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';

/** Runs in the page: a shell whose downloads fail, and whose update state the test pushes. */
function fakeShell(): void {
  const listeners = new Set<(state: object) => void>();
  const updates = { revision: 3, state: 'unconfigured', message: 'No feed', enabled: false };
  Object.assign(globalThis, {
    zembrickDesktop: {
      getInfo: async () => ({ version: '1.2.3', development: false, updates }),
      onUpdate(listener: (state: object) => void) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      // The rejection is what brings up the failure text in the first test.
      downloadUpdate: () => Promise.reject(new Error('Offline')),
    },
    pushUpdate(revision: number, state: string) {
      for (const listener of listeners) listener({ revision, state, message: `Now ${state}`, enabled: true });
    },
  });
}

test('the desktop section follows the newest update state, and reports a failed action', async () => {
  const { page } = await openGame({ size: [900, 600], beforeLoad: fakeShell });
  await page.getByRole('button', { name: 'Settings' }).click();
  const section = page.locator('[data-desktop]');
  expect(await section.getByRole('heading').textContent()).toBe('Desktop 1.2.3');
  // Revision 2 is older than 3 and must be ignored. Otherwise the section would offer the
  // installation instead of the disabled check.
  await page.evaluate("pushUpdate(2, 'ready')");
  expect(await section.getByRole('button', { name: 'Check for updates' }).isDisabled()).toBe(true);

  await page.evaluate("pushUpdate(4, 'available')");
  await section.getByRole('button', { name: 'Download update' }).click();
  await section.getByText('Desktop action could not be completed. Try again.').waitFor();
  // A newer state replaces the failure text with its own message.
  await page.evaluate("pushUpdate(5, 'ready')");
  await section.getByText('Now ready').waitFor();
  await section.getByRole('button', { name: 'Restart and install update' }).waitFor();
});

test('the notice on the home page tells that a download has failed, but not that a check has', async () => {
  const { page } = await openGame({ size: [900, 600], beforeLoad: fakeShell });
  const notice = page.locator('[data-update-notice]');
  const pushed = async (revision: number, state: string) => {
    await page.evaluate(`pushUpdate(${revision}, '${state}')`);
    // Waits a frame for the page to render again, since count() doesn't wait for an element to
    // appear or go.
    await page.evaluate(() => new Promise(requestAnimationFrame));
    return (await notice.count()) > 0 ? notice.innerText() : '';
  };
  // No download came before this error, so it stays hidden. The same step after `downloading` is
  // shown below.
  expect(await pushed(4, 'error')).toBe('');
  expect(await pushed(5, 'downloading')).toContain('Now downloading');
  expect(await pushed(6, 'error')).toMatch(/Now error\s+Check for updates/);
  expect(await pushed(7, 'checking')).toContain('Now checking');
  expect(await pushed(8, 'current')).toBe('');
});
