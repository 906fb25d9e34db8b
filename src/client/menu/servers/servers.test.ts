/*
 * Drives the server browser, the row helpers and the join form without a page. Browser tests start
 * a real `ServerBrowser` on a mocked bridge, move a fake clock to trigger scans, and then check
 * rows, status and call counts. Form tests replace the menu with a plain object and look at what
 * reaches its `onJoin`. Storage is a map shared by the whole file and emptied before each test, so
 * a test can seed saved values or read what was written.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { mergeServerLists } from '#session/servers/serverList.ts';
import type { ScanResult } from '../desktop/desktopBridge.ts';
import { JoinForm } from './joinForm.ts';
import { recentServers } from './recentServers.ts';
import { ServerBrowser } from './serverBrowser.ts';
import { groupByMode, sortServers } from './serverRows.ts';

const stored = new Map<string, string>();
// The fake clock also drives `Date.now`, by which the scanner decides whether the internet list is
// due. `document` is stubbed because the scan timer reads `document.hidden`.
beforeEach(() => {
  stored.clear();
  vi.useFakeTimers();
  vi.stubGlobal('document', { hidden: false });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key),
    setItem: stored.set.bind(stored),
  });
});
// Puts the real clock and globals back, so that no stub reaches the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The address follows from the name, so two listings of one name are the same server to the merge
 * unless `fields` gives another address.
 */
const listing = (name: string, fields = {}) => ({
  name,
  address: `${name}:27500`,
  mode: 'war',
  players: 1,
  maxPlayers: 4,
  ...fields,
});
const found = (...servers: object[]): ScanResult => ({ servers, warnings: [] });

/**
 * Returns a browser whose first scan has finished. The mocks spread `lan` and `internet` anew on
 * each call, so a test that changes its array changes what the next scan finds.
 */
async function openBrowser(lan: object[] = [], internet: object[] = [], masterUrl = 'https://list.test') {
  const bridge = {
    discoverServers: vi.fn(async () => found(...lan)),
    internetServers: vi.fn(async () => found(...internet)),
  };
  const onJoin = vi.fn();
  const browser = new ServerBrowser({
    bridge,
    masterUrl,
    onJoin,
    // No mode counts as installed here.
    modeLabel: () => undefined,
    onConnectByAddress() {},
  });
  browser.start();
  // Advancing by zero runs the pending promises, and with them the first scan, without reaching
  // the 5 s timer.
  await vi.advanceTimersByTimeAsync(0);
  return { browser, bridge, onJoin };
}

describe('the server browser', () => {
  test('scans the LAN every 5 s, the internet after 15 s or on request, and nothing once disposed', async () => {
    const { browser, bridge } = await openBrowser(
      [listing('a')],
      [listing('a', { official: true }), listing('b')],
    );
    const calls = () => [bridge.discoverServers.mock.calls.length, bridge.internetServers.mock.calls.length];
    await vi.advanceTimersByTimeAsync(15_000);
    // One scan at the start and three by timer. The internet list is exactly 15 s old at the last
    // of them, and it is due only when older than that.
    expect(calls()).toEqual([4, 1]);
    // Server "a" is on both lists and counts as LAN, which leaves "b" as the one internet server.
    expect(browser.status).toBe('1 LAN server, 1 internet server.');
    expect(browser.shown('official')).toMatchObject([{ name: 'a', source: 'both' }]);
    await vi.advanceTimersByTimeAsync(5000);
    // The tick at 20 s brings the counts to 5 and 2. Of these two calls the second returns at
    // once, because a scan is already running, so each count rises by one.
    await Promise.all([browser.scan(true), browser.scan(true)]);
    expect(calls()).toEqual([6, 3]);
    vi.stubGlobal('document', { hidden: true });
    // Two ticks pass while the window is hidden, and neither scans.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(calls()).toEqual([6, 3]);

    bridge.discoverServers.mockResolvedValue(found(listing('late')));
    // A direct call scans even in a hidden window. It has asked the LAN before `dispose` runs, so
    // the count becomes 7, but its late result must not replace the two known rows.
    void browser.scan();
    browser.dispose();
    await vi.advanceTimersByTimeAsync(20_000);
    expect([calls(), browser.real.length]).toEqual([[7, 3], 2]);
  });

  test('shows local servers while those on the internet are still asked', async () => {
    const { browser, bridge } = await openBrowser([listing('a')]);
    bridge.discoverServers.mockResolvedValue(found(listing('a'), listing('b')));
    // A promise that never settles holds the scan open, so the two rows can come only from the
    // merge made before the internet answers.
    bridge.internetServers.mockReturnValue(new Promise(() => {}));
    void browser.scan(true);
    await vi.advanceTimersByTimeAsync(0);
    expect(browser.servers()).toHaveLength(2);
  });

  test('turns a failing source into a warning, and keeps the other', async () => {
    const { browser, bridge } = await openBrowser([listing('a')], [listing('b')]);
    bridge.discoverServers.mockRejectedValueOnce(new Error('No socket'));
    await browser.scan(true);
    expect(browser.status).toBe('0 LAN servers, 1 internet server. Could not refresh LAN servers: No socket');
    // The failure replaces the earlier internet result, so "b" disappears and the warning takes
    // its place.
    bridge.internetServers.mockRejectedValueOnce(new Error('offline'));
    await browser.scan(true);
    // A failed fetch counts as a fetch, so this unforced scan doesn't ask again, and the status
    // must still carry the warning.
    await browser.scan();
    expect(browser.status).toBe(
      '1 LAN server, 0 internet servers. Internet server list unavailable (offline).',
    );
  });

  test('shows samples for an empty list or on request, and joins neither them nor a full server', async () => {
    const lan: object[] = [];
    // This address counts as a placeholder, so the internet list is never requested.
    const { browser, bridge, onJoin } = await openBrowser(lan, [], 'https://YOUR-SUBDOMAIN.example');
    expect(browser.status).toBe(
      '0 LAN servers, Internet list not configured yet. Start Server.cmd, then refresh.',
    );
    expect(bridge.internetServers).not.toHaveBeenCalled();
    // The scan has settled on an empty list, so the nine samples appear unasked.
    expect(browser.servers()).toHaveLength(9);
    lan.push(listing('open'), listing('full', { players: 4 }));
    await browser.scan();
    // With real servers found, the samples give way.
    expect(browser.servers()).toHaveLength(2);
    browser.showSamples(true);
    // Eleven rows are tried: nine samples, a server with 4 of 4 places taken, and the one that may
    // be joined.
    for (const row of browser.servers()) browser.join(row);
    expect(onJoin.mock.calls).toMatchObject([[{ name: 'open' }]]);
    expect(stored.get('zembrick.serverBrowser.samples.v1')).toBe('1');
    // A second browser reads the saved choice and shows the samples beside its two real rows.
    expect((await openBrowser(lan)).browser.servers()).toHaveLength(11);
  });

  test('keeps the selection up to date, and drops it with its server', async () => {
    const lan = [listing('b'), listing('a')];
    const { browser } = await openBrowser(lan);
    // Selects "a", the second row.
    browser.select(browser.servers()[1]);
    lan[1] = listing('a', { players: 3 });
    await browser.scan();
    // The scan brings a new row object; the selection is found again by its address and shows the
    // new count.
    expect(browser.selected?.players).toBe(3);
    lan.pop();
    await browser.scan();
    expect(browser.selected).toBeUndefined();
  });

  // `__proto__` is used as a mode id to prove that grouping doesn't go through the keys of a plain
  // object.
  test('sorts by a column, ties by name, and groups by any mode id', async () => {
    const { browser } = await openBrowser([
      listing('c', { ping: 100 }),
      listing('B', { mode: '__proto__', players: 3 }),
      listing('a', { ping: 20 }),
    ]);
    const order = () =>
      sortServers(browser.shown(), browser.sort)
        .map(({ name }) => name)
        .join('');
    // The default is most players first: B has 3, and the tie between "a" and "c" goes by name.
    expect(order()).toBe('Bac');
    const orders = (['ping', 'ping', 'name', 'players', 'players'] as const).map((key) => {
      browser.sortBy(key);
      return order();
    });
    // A new column starts ascending, except for players, which starts descending; the same column
    // again reverses. B has no ping, so it is last at first and then leads.
    expect(orders).toEqual(['acB', 'Bca', 'aBc', 'Bac', 'acB']);
    expect(groupByMode(browser.shown(), (mode) => (mode === 'war' ? 'War' : undefined))).toMatchObject([
      { label: '__proto__', players: 3 },
      { label: 'War', players: 2 },
    ]);
  });
});

// Equal names and player counts leave only the source to decide the order.
test('a public server on this network comes first by its local address', () => {
  const local = listing('Attic');
  const rows = mergeServerLists([local], [{ ...local, address: '203.0.113.5:27500' }]);
  const addresses = sortServers(rows, { key: 'players', dir: -1 }).map(({ address }) => address);
  expect(addresses).toEqual([local.address, '203.0.113.5:27500']);
});

describe('the join form', () => {
  function openForm() {
    // The few parts of a menu that these tests need.
    const menu = { busy: false, starting: false, error: vi.fn(), options: { onJoin: vi.fn(async () => {}) } };
    return { menu, onJoin: menu.options.onJoin, form: new JoinForm(menu) };
  }

  test('remembers the name and six addresses whatever the outcome, but no password', async () => {
    // Damaged data on purpose: the numeric name is dropped, and so is the null in the list, which
    // leaves "old" to fill the address.
    stored.set('zembrick.servers.v1', '{"name":7,"recent":[null,"old"]}');
    const { form, menu, onJoin } = openForm();
    expect(form.values).toEqual({ address: 'old', name: '', password: '' });
    onJoin.mockRejectedValue(new Error('Refused'));
    // Seven joins, each refused. "old" falls off the end at "f", and the padded " c " is trimmed
    // and moves to the front instead of being added twice.
    for (const address of ['a', 'b', 'c', 'd', 'e', 'f', ' c ']) {
      Object.assign(form.values, { address, name: ' Ann ', password: 'secret' });
      await form.submit();
    }
    // The join receives the values as typed; trimming applies to what is stored.
    expect(onJoin).toHaveBeenLastCalledWith({ address: ' c ', name: ' Ann ', password: 'secret' });
    expect(menu.error).toHaveBeenLastCalledWith('Refused');
    expect(recentServers()).toEqual({ name: 'Ann', recent: [...'cfedba'] });
    expect([...stored.values()].join()).not.toContain('secret');
  });

  test('joins a locked server at once with a password that was typed before', async () => {
    const { form, onJoin } = openForm();
    // Typed before any server was joined, so the password may go to the first locked server
    // chosen.
    form.values.password = 'secret';
    await form.joinListed({ address: 'locked', password: true });
    expect(onJoin).toHaveBeenCalledOnce();
    Object.assign(form.values, { address: 'friend', password: 'secret' });
    await form.submit();
    // The password has by now been used for "friend", so it isn't sent to "locked", and the count
    // stays at 2.
    await form.joinListed({ address: 'locked', password: true });
    expect(onJoin).toHaveBeenCalledTimes(2);
  });

  test('asks for the password of a locked server, gives it to no other, and joins one at a time', async () => {
    const { form, menu, onJoin } = openForm();
    await form.joinListed({ address: 'locked', password: true });
    expect(form.shown).toEqual({ focus: 'password' });
    form.values.password = 'secret';
    // Both start before either has finished, and just the first may reach `onJoin`.
    const joins = [form.joinListed({ address: 'locked', password: true }), form.submit()];
    // The page may be left and opened again meanwhile.
    expect(new JoinForm(menu).isConnecting).toBe(true);
    await Promise.all(joins);
    form.pickRecent('other');
    await form.joinListed({ address: 'other', password: true });
    // Choosing another locked server clears the password entered for the first one, and no join is
    // made.
    expect(form.values.password).toBe('');
    await form.joinListed({ address: 'open', password: false, mode: 'war' });
    form.values.address = 'typed';
    // A typed address goes out without the mode of the server that was joined before it.
    await form.submit();
    expect(onJoin.mock.calls).toEqual([
      [{ address: 'locked', name: '', password: 'secret' }],
      // The player's saved choices for the mode go out with the join.
      [{ address: 'open', name: '', password: '', mode: 'war' }],
      [{ address: 'typed', name: '', password: '' }],
    ]);
  });
});
