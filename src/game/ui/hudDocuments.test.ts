import { beforeEach, describe, expect, it, vi } from 'vitest';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { Guard } from '#core/guard.ts';
import { Participant } from '../world/participant.ts';
import { HudDocuments, type HudPresenter } from './hudDocuments.ts';
import { UIRegistry } from './uiRegistry.ts';

const LAYOUT = {
  children: [
    {
      id: 'box',
      kind: 'panel',
      children: [
        { id: 'buy', kind: 'button' },
        { id: 'name', kind: 'text' },
      ],
    },
    { id: 'goods', kind: 'list' },
  ],
};
const you = new Participant(1);
const log = vi.fn();
let huds: HudDocuments;

beforeEach(() => {
  log.mockClear();
  huds = new HudDocuments(new Guard(log));
  huds.define('law.shop', LAYOUT);
});

/** Shows the shop with the given values. */
const show = (values: object, more: object = {}): HudPresenter => {
  const presenter = { read: () => ({ cursor: true, values }), press: vi.fn(), ...more } as HudPresenter;
  huds.present('law.shop', presenter);
  return presenter;
};
const press = (...args: unknown[]) => huds.command(you, 'hud.press', args);

describe('HUD documents', () => {
  it('are defined once, and returned as copies', () => {
    expect(() => huds.define('Law', LAYOUT)).toThrow('Invalid HUD ID.');
    expect(() => huds.define('law.shop', LAYOUT)).toThrow('HUD is already defined: law.shop');
    expect(() => huds.define('law.other', {})).toThrow('A HUD needs an element tree.');
    Object.assign(huds.get('law.shop') ?? {}, { name: 'Mine' });
    expect(huds.get('law.shop')?.name).toBe('HUD');
    expect(huds.get('law.other')).toBeUndefined();
  });

  it('report a value for a misspelt element once', () => {
    const known = PACKAGE_ISSUES.length;
    show({ nmae: { value: 'Ann' } });
    huds.status(you);
    huds.status(you);
    expect(PACKAGE_ISSUES.slice(known)).toEqual([
      'The HUD "law.shop" has an unknown field "nmae"; did you mean "name"?',
    ]);
  });

  it('show only the transferable values that their reader returns', () => {
    show({
      name: { value: {}, max: 3, visible: true, color: 'x'.repeat(600) },
      goods: { rows: [true, undefined, 5, 'x'.repeat(300), ...Array(30).fill('a')], value: Infinity },
      stranger: { value: 'x' },
      constructor: { value: 'x' },
    });
    const [entry] = huds.status(you);
    expect(entry).toEqual({
      id: 'law.shop',
      cursor: true,
      values: {
        name: { max: 3, visible: true, color: 'x'.repeat(512) },
        goods: { rows: ['Yes', '', '5', 'x'.repeat(256), ...Array(20).fill('a')] },
      },
    });
  });

  it('can be pressed where a viewer is shown a button', () => {
    const presenter = show({});
    press('law.shop', 'buy');
    expect(presenter.press).toHaveBeenCalledWith(you, 'buy');
    const unavailable = 'This HUD button is unavailable.';
    expect(() => press('law.shop', 'name')).toThrow(unavailable);
    expect(() => press('law.shop', 'constructor')).toThrow(unavailable);
    expect(() => press('law.other', 'buy')).toThrow(unavailable);
    for (const args of [[], ['law.shop'], ['law.shop', 1], ['law.shop', 'x'.repeat(129)]]) {
      expect(() => press(...args)).toThrow('Invalid HUD action.');
    }
    expect(() => huds.command(you, 'hud.dismiss', [1])).toThrow('Invalid HUD action.');
  });

  it('hide what is in a hidden panel', () => {
    const presenter = show({ box: { visible: false, value: 1 }, buy: { visible: true } });
    expect(huds.status(you)).toMatchObject([{ values: { box: { visible: false } } }]);
    expect(() => press('law.shop', 'buy')).toThrow('This HUD button is hidden.');
    expect(presenter.press).not.toHaveBeenCalled();
  });

  it('take presses only while they have the cursor', () => {
    show({}, { read: () => ({ cursor: 1, values: {} }) });
    expect(huds.status(you)).toMatchObject([{ cursor: false }]);
    expect(() => press('law.shop', 'buy')).toThrow('This HUD button is unavailable.');
  });

  it('are shown until their owner withdraws them', () => {
    const presenter = { read: () => ({}) };
    const { read } = presenter;
    const withdraw = huds.present('law.shop', presenter);
    expect(() => huds.present('law.shop', { read })).toThrow('HUD presentation needs an installed layout');
    expect(() => huds.overlay('law.shop', { read })).toThrow('A HUD overlay needs a unique ID and a reader.');
    withdraw();
    expect(huds.inUse).toBe(false);
    huds.present('law.shop', presenter);
    withdraw();
    expect(huds.status(you)).toHaveLength(1);
  });

  it('offer a choice once', () => {
    let token = 'one';
    const pick = vi.fn();
    huds.overlay('law.overlay', {
      read: () => ({ notice: 'Hi', choice: { token, title: 'Side', labels: ['a', 'b'] } }),
      pick,
    });
    huds.command(you, 'hud.pick', ['law.overlay', 'one', 1]);
    expect(pick).toHaveBeenCalledWith(you, 'one', 1);
    token = 'two';
    for (const args of [
      ['law.overlay', 'one', 1],
      ['law.overlay', 'two'],
      ['law.shop', 'two', 1],
    ]) {
      expect(() => huds.command(you, 'hud.pick', args)).toThrow('Invalid HUD choice.');
    }
  });

  it('are twelve at most, documents first', () => {
    const unread = vi.fn();
    const thirteenth = vi.fn();
    huds.overlay('law.overlay', { read: unread, pick: vi.fn() });
    for (let index = 0; index < 13; index++) {
      huds.define(`law.n${index}`, LAYOUT);
      huds.present(`law.n${index}`, {
        read: index < 12 ? () => ({ cursor: true }) : thirteenth,
        press: vi.fn(),
      });
    }
    expect(huds.status(you).map(({ id }) => id)).toEqual(Array.from({ length: 12 }, (_, n) => `law.n${n}`));
    expect(() => press('law.n12', 'buy')).toThrow('This HUD button is unavailable.');
    expect([unread.mock.calls, thirteenth.mock.calls]).toEqual([[], []]);
  });

  it('are all closed, even when one fails', () => {
    const dismiss = vi.fn();
    const fail = () => {
      throw new Error('stuck');
    };
    show({}, { dismiss: fail });
    huds.overlay('law.overlay', { read: () => ({ cursor: true }), dismiss });
    huds.overlay('law.quiet', { read: () => ({}), dismiss: fail });
    expect(() => huds.command(you, 'hud.dismiss', [])).toThrow('stuck');
    expect(dismiss).toHaveBeenCalledExactlyOnceWith(you);
  });

  it('leave a choice menu open that another one hides', () => {
    const [hidden, seen] = [vi.fn(), vi.fn()];
    const choice = { token: 'side', title: 'Side', labels: ['Red'] };
    huds.overlay('addon.overlay', { read: () => ({ cursor: true, choice }), dismiss: hidden });
    huds.overlay('law.overlay', { read: () => ({ cursor: true, choice }), dismiss: seen });
    huds.command(you, 'hud.dismiss', []);
    expect([hidden.mock.calls, seen.mock.calls]).toEqual([[], [[you]]]);
  });

  it('stay when the reader of another fails', () => {
    show(
      {},
      {
        read: () => {
          throw new Error('no');
        },
      },
    );
    huds.overlay('law.overlay', { read: () => ({}) });
    huds.status(you);
    expect(huds.status(you)).toMatchObject([{ id: 'law.overlay' }]);
    expect(log).toHaveBeenCalledExactlyOnceWith('The HUD law.shop failed: no', expect.any(Error));
  });
});

it('a failed installation restores the UI registries', () => {
  const ui = new UIRegistry();
  ui.define('law.sign', { type: 'text' });
  const undo = [huds.capture(), ui.capture()];
  ui.define('law.shop', { type: 'text' });
  huds.define('law.other', LAYOUT);
  show({});
  huds.overlay('law.overlay', { read: () => ({}) });
  for (const restore of undo) restore();
  expect([...huds.definitions.keys(), ...huds.presenters.keys(), ...huds.overlays.keys()]).toEqual([
    'law.shop',
  ]);
  expect(() => ui.get('law.shop')).toThrow('Unknown UI: law.shop');
  expect(() => ui.define('law.sign', { type: 'text' })).toThrow('UI already defined: law.sign');
});
