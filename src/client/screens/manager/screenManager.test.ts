import { afterEach, describe, expect, test, vi } from 'vitest';
import { type ScreenSettings, screenDefinition } from './screenDefinition.ts';
import { ScreenManager } from './screenManager.ts';

afterEach(() => vi.restoreAllMocks());

function setUp() {
  const changed = vi.fn();
  const screens = new ScreenManager(undefined, changed);
  for (const preset of ['menu', 'picker', 'conversation', 'overlay', 'system'] as const) {
    screens.define(`t.${preset}`, { preset });
  }
  return { screens, changed, ids: () => screens.inspect().stack.map(({ id }) => id) };
}

describe('definitions', () => {
  test.each<[string, object, string]>([
    ['shop', {}, 'Screen ID "shop" must be namespaced, e.g. "mymode.shop"'],
    [`a.${'b'.repeat(95)}`, {}, 'must be namespaced'],
    [
      'a.b',
      { preset: 'toString' },
      'Unknown screen preset "toString"; use menu, picker, conversation, overlay, system',
    ],
    ['a.b', { colour: 1 }, 'Unknown screen setting "colour"'],
    ['a.b', { pause: 1 }, 'Screen setting "pause" must be boolean'],
    ['a.b', { lifetime: 'ever' }, 'Screen lifetime must be session, round, transient, actor, persistent'],
    ['a.b', { capture: null }, 'Screen capture must be an object'],
    [
      'a.b',
      { capture: { cursor: 1, gaze: true } },
      'Unknown screen capture "gaze"; use cursor, keyboard, camera',
    ],
    ['a.b', { capture: { cursor: 1 } }, 'Screen capture "cursor" must be true or false'],
  ])('%s with %j is refused', (id, settings, message) => {
    expect(() => screenDefinition(id, settings as ScreenSettings)).toThrow(message);
  });

  test('overrides apply over the preset', () => {
    const settings = { preset: 'overlay', capture: { cursor: true }, label: 'x'.repeat(100) } as const;
    const { label, capture, back, single } = screenDefinition(`a.${'b'.repeat(94)}`, settings);
    expect([label.length, capture.cursor, capture.camera, back, single]).toEqual([
      80,
      true,
      false,
      false,
      true,
    ]);
  });
});

test('a single screen opens once per owner; late and disposed callers are refused', () => {
  const { screens, changed } = setUp();
  const panel = {};
  const first = screens.open('t.menu', { owner: panel });
  expect(screens.open('t.menu', { owner: panel })).toBe(first);
  expect(changed).toHaveBeenCalledTimes(1);
  expect(screens.open('t.menu', { owner: 'package' })).not.toBe(first);

  for (const owner of [panel, 'package']) screens.disposeOwner(owner);
  expect(screens.top()).toBeUndefined();
  expect(screens.open('t.menu', { owner: panel })).toBeUndefined();
  expect(screens.open('t.menu', { owner: 'package' })?.open).toBe(true);

  const { session } = screens;
  screens.transition('session-start');
  expect(screens.open('t.menu', { session })).toBeUndefined();
});

test('closing a parent closes its children first, notifies once, and restores the focus', () => {
  const { screens, changed } = setUp();
  const reasons: string[] = [];
  const onClose = (reason: string) => void reasons.push(reason);
  const [attached, detached] = [true, false].map((isConnected) => ({ isConnected, focus: vi.fn() }));
  const parent = screens.open('t.menu', { onClose, focus: attached })!;
  screens.open('t.picker', { parent, onClose, focus: detached });
  changed.mockClear();
  expect([parent.close(), parent.close()]).toEqual([true, false]);
  expect(reasons).toEqual(['parent-closed', 'closed']);
  expect(changed).toHaveBeenCalledTimes(1);
  expect([attached!.focus.mock.calls.length, detached!.focus.mock.calls.length]).toEqual([2, 0]);
});

test.each([
  ['conversation', 0],
  ['overlay', 1],
])('a screen that closes below a screen of preset "%s" restores the focus %i times', (above, restored) => {
  const { screens } = setUp();
  const focus = { isConnected: true, focus: vi.fn() };
  const below = screens.open('t.menu', { focus });
  screens.open(`t.${above}`);
  below?.close();
  expect(focus.focus).toHaveBeenCalledTimes(restored);
});

test('Back passes over overlays, asks the screen, and leaves a picker open', () => {
  const { screens } = setUp();
  const picker = screens.open('t.picker');
  let handles = true;
  screens.open('t.menu', { onBack: () => handles });
  screens.open('t.overlay');
  expect(screens.back()).toEqual({ handled: true, screen: 't.menu' });
  handles = false;
  expect(screens.back()).toEqual({ handled: true, closed: 't.menu' });
  expect(screens.back().required).toBe(picker);
  picker?.close();
  expect(screens.back()).toEqual({ handled: false });
});

test('captures add up, and each pause claim is lifted only by its owner', () => {
  const { screens } = setUp();
  screens.open('t.conversation');
  expect(screens.effective()).toMatchObject({ keyboard: true, modal: false });
  screens.open('t.system');
  screens.open('t.overlay');
  expect(screens.effective()).toMatchObject({ keyboard: true, cursor: true, modal: true });
  screens.requestPause('console');
  expect(screens.pauseOwners()).toEqual(['t.system', 'console']);
  screens.close('t.system');
  expect(screens.pauseRequested()).toBe(true);
  screens.releasePause('console');
  expect(screens.pauseRequested()).toBe(false);
});

test.each([
  ['death', ['t.actor']],
  ['round-end', ['t.actor', 't.transient', 't.round']],
  ['session-end', ['t.actor', 't.transient', 't.round', 't.session']],
] as const)('%s closes %j', (event, closed) => {
  const { screens, ids } = setUp();
  for (const lifetime of ['persistent', 'session', 'round', 'transient', 'actor'] as const) {
    screens.open(screens.define(`t.${lifetime}`, { lifetime }));
  }
  expect(screens.transition(event)).toEqual(closed);
  expect(ids()).toHaveLength(5 - closed.length);
});

test('an adopted screen is mirrored, and closed through its adapter', () => {
  const { screens, ids } = setUp();
  const panel = { open: false, dismissible: false, reasons: [] as string[] };
  const remove = screens.adopt('t.menu', {
    isOpen: () => panel.open,
    dismissible: () => panel.dismissible,
    close(reason) {
      panel.open = false;
      panel.reasons.push(reason);
    },
  });
  const show = () => {
    panel.open = true;
    screens.sync();
  };
  show();
  expect(screens.back().required?.id).toBe('t.menu');
  panel.dismissible = true;
  expect(screens.back()).toEqual({ handled: true, screen: 't.menu' });
  expect(ids()).toEqual([]);
  show();
  screens.transition('round-end');
  expect(panel.reasons).toEqual(['back', 'round-end']);
  show();
  remove();
  screens.sync();
  expect(ids()).toEqual([]);
});

test('an adopted screen that ignores Back can’t keep the player from the pause menu', () => {
  const { screens } = setUp();
  screens.adopt('t.menu', { isOpen: () => true, close() {} });
  for (const event of ['death', 'respawn'] as const) {
    expect(screens.back()).toEqual({ handled: true, screen: 't.menu' });
    expect(screens.back().required?.id).toBe('t.menu');
    screens.transition(event);
  }
});

test('failing callbacks are logged and leave the stack consistent', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { screens, changed, ids } = setUp();
  const fail = () => {
    throw new Error('broken');
  };
  screens.open('t.menu', { dismissible: fail });
  screens.open('t.system', { onBack: fail, onClose: fail });
  expect(screens.back().closed).toBe('t.system');
  expect(screens.back().handled).toBe(false);
  expect([ids(), screens.pauseRequested(), log.mock.calls.length]).toEqual([['t.menu'], false, 3]);

  changed.mockClear();
  expect(() => screens.batch(() => screens.close('t.menu') && fail())).toThrow('broken');
  expect(changed).toHaveBeenCalledTimes(1);
});
