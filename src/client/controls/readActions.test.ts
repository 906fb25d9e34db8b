import { describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { actionsForKey, touchFor } from '#client/bindings/boundActions.ts';
import { conflictText, controlConflicts } from '#client/bindings/controlConflicts.ts';
import { actionKeys, hintKeys, keyName, readKeyboardLayout } from '#client/bindings/keyNames.ts';
import { INTERFACE_INPUT, SHOOTER_INPUT, VEHICLE_INPUT } from '#content/definitions/input/builtinInputs.ts';
import { type InputProfile, inputDefinition } from '#content/definitions/input/inputProfile.ts';
import { InputState } from '../input/inputState.ts';
import { buttonDown, buttonUp } from '../input/mouse.ts';
import { clientValues } from '../settings/clientPreferences.ts';
import { itemInterfaceAction } from './itemInterfaceAction.ts';
import { readActions } from './readActions.ts';

/** Binding preferences as loaded from storage. */
const choices = (profile: string, bindings: object, touch: object = {}) =>
  clientValues({ controls: { profiles: { [profile]: { bindings, touch } } } });

const pressing =
  (...codes: string[]) =>
  (input: InputState) => {
    for (const code of codes) {
      input.down.add(code);
      input.pressed.add(code);
    }
  };
const touching = (action: string, value: boolean | number) => (input: InputState) =>
  input.logical.set('shooter', action, value);
const setting = (state: Partial<InputState>) => (input: InputState) => void Object.assign(input, state);
const rightClick = (input: InputState): void => {
  const event = { button: 2 } as MouseEvent;
  input.lockless = true;
  buttonDown(input, event);
  buttonUp(input, event);
};
const both =
  (...steps: ((input: InputState) => void)[]) =>
  (input: InputState) => {
    for (const step of steps) step(input);
  };

function sampled(set: (input: InputState) => void, profile = SHOOTER_INPUT, preferences?: object) {
  const input = new InputState();
  set(input);
  return readActions(profile, input, preferences);
}

describe('an action', () => {
  it.each<[string, (input: InputState) => void, string, boolean | number, boolean]>([
    ['held by a key', pressing('KeyW'), 'moveY', 1, false],
    ['pushed by a key within a frame', (input) => void input.pressed.add('KeyW'), 'moveY', 1, false],
    ['pushed both ways', pressing('KeyA', 'ArrowRight'), 'moveX', 0, false],
    ['pushed by stick and key', both(pressing('KeyD'), touching('moveX', 0.5)), 'moveX', 1, false],
    ['pushed against the stick', both(pressing('KeyA'), touching('moveX', 0.3)), 'moveX', -0.7, false],
    ['pressed by a key', pressing('Space'), 'jump', true, true],
    ['clicked within a frame', setting({ clicked: true }), 'fire', true, true],
    ['held by the right button', setting({ rightHeld: true }), 'aim', true, false],
    ['clicked by the right button within a frame', rightClick, 'aim', true, true],
    ['turned by the wheel', setting({ wheel: 2 }), 'nextItem', true, true],
    ['turned the other way', setting({ wheel: 2 }), 'previousItem', false, false],
    ['tapped within a frame', both(touching('jump', true), touching('jump', false)), 'jump', true, true],
    ['of nobody', () => {}, 'crouch', false, false],
  ])('%s', (_, set, action, value, edge) => {
    const { values, edges } = sampled(set);
    expect([values[action], edges[action]]).toEqual([value, edge]);
  });
});

test('screens take groups of actions from the game, and nothing from the interface', () => {
  const captured = (claims: object, profile?: InputProfile) =>
    sampled((input) => {
      pressing('KeyW', 'Space', 'KeyR', 'KeyG')(input);
      input.screenCapture = claims as never;
    }, profile).values;
  expect(captured({ movement: true })).toMatchObject({ moveY: 0, jump: false, reload: true });
  expect(captured({ actions: true })).toMatchObject({ moveY: 1, jump: true, reload: false });
  expect(captured({ keyboard: true })).toMatchObject({ moveY: 0, reload: false });
  expect(captured({ keyboard: true }, INTERFACE_INPUT)).toMatchObject({ inventory: true });
});

describe("the player's own keys", () => {
  it.each<[string, string, object, string]>([
    ['replace those of the profile', 'jump', { jump: { keys: ['KeyZ', 'AltLeft'] } }, 'Z / Alt'],
    ['leave the other side of an axis', 'lean', { lean: { negative: ['KeyZ'] } }, 'Z / E'],
    ['may be none', 'jump', { jump: { keys: [] } }, 'Unbound'],
    [
      'are ignored whole when one belongs to the interface',
      'jump',
      { jump: { keys: ['Escape', 'KeyZ'] } },
      'Space',
    ],
    ['go before the older key of "prone"', 'prone', { prone: { keys: [] } }, 'Unbound'],
    ['go before it even when they say nothing', 'prone', { prone: {} }, 'P'],
  ])('%s', (_, action, bindings, expected) => {
    expect(actionKeys(SHOOTER_INPUT, action, choices('shooter', bindings))).toBe(expected);
  });

  it('use the legacy "prone" binding until it is overridden', () => {
    const own = inputDefinition({
      id: 'own',
      apiVersion: 1,
      actions: { prone: { type: 'button', keys: ['KeyZ'] } },
    });
    expect(actionKeys(own, 'prone')).toBe('Z');
    expect(actionKeys(own, 'prone', clientValues({ bindings: { prone: 'Semicolon' } }))).toBe('Semicolon');
    expect(sampled(pressing('KeyP'), own, clientValues()).values).toEqual({ prone: true });
  });

  it('hold from the next frame on', () => {
    const input = new InputState();
    pressing('KeyZ')(input);
    const jumps = (preferences: object) => readActions(SHOOTER_INPUT, input, preferences).values.jump;
    const changed = choices('shooter', { jump: { keys: ['KeyZ'] } });
    expect([jumps(clientValues()), jumps(changed), jumps(clientValues())]).toEqual([false, true, false]);
  });
});

test('keys have display names', () => {
  expect(['KeyC', 'Digit1', 'Space', 'ControlLeft', 'MouseRight', 'WheelUp'].map(keyName)).toEqual([
    'C',
    '1',
    'Space',
    'Ctrl',
    'Right click',
    'Wheel up',
  ]);
  expect(actionKeys(SHOOTER_INPUT, 'moveX')).toBe('A / ← / D / →');
  expect(['fly', 'toString'].map((id) => actionKeys(SHOOTER_INPUT, id))).toEqual(['Unbound', 'Unbound']);
  expect(actionsForKey(INTERFACE_INPUT, 'Enter')).toEqual(['confirm', 'chat']);
  const hint = (keys: string, action?: string) => hintKeys({ keys, action }, VEHICLE_INPUT);
  expect(hint('W')).toBe('W / ↑');
  expect(hint('WASD')).toBe('S / ↓ / W / ↑ / A / ← / D / →');
  expect(hint('Space/Ctrl')).toBe('Space / Ctrl / Right Ctrl');
  expect([hint('A/D'), hint('', 'fire2')]).toEqual(['A/D', 'Right click']);
});

test('touch buttons apply context variants, then player overrides', () => {
  const mine = choices('shooter', {}, { aim: { x: 5 }, moveStick: { y: 9 } });
  expect(touchFor(SHOOTER_INPUT, 'aim', mine, ['weapon', 'gravity'])).toMatchObject({
    x: 5,
    y: 62,
    label: 'Throw',
    mode: 'hold',
  });
  expect(touchFor(SHOOTER_INPUT, 'moveStick', mine)).toEqual({ y: 9 });
});

test('items can have an interface action of their own', () => {
  const item = { def: { interfaceActions: { menu: 'radioMenu', map: '1st', help: 'h'.repeat(81) } } };
  const actions = ['menu', 'map', 'help', 'toString'].map((action) => itemInterfaceAction(item, action));
  expect(actions).toEqual(['radioMenu', 'map', 'help', 'toString']);
  expect(itemInterfaceAction(undefined, 'menu')).toBe('menu');
});

describe('binding conflicts', () => {
  const conflicts = (profile: InputProfile, bindings = {}) =>
    controlConflicts(profile, INTERFACE_INPUT, choices(profile.id, bindings));
  it.each([SHOOTER_INPUT, VEHICLE_INPUT, INTERFACE_INPUT])(
    'are none in the profile $id as it comes',
    (profile) => {
      expect(conflicts(profile)).toEqual([]);
    },
  );
  it('are reported with both actions', () => {
    expect(conflicts(SHOOTER_INPUT, { jump: { keys: ['KeyG'] } })).toEqual([
      { key: 'KeyG', actions: ['Inventory', 'Jump'] },
    ]);
    expect(conflicts(SHOOTER_INPUT, { lean: { negative: ['KeyZ'], positive: ['KeyZ'] } })).toEqual([
      { key: 'KeyZ', actions: ['Lean', 'Lean'] },
    ]);
    expect(conflicts(SHOOTER_INPUT, { aim: { keys: ['KeyP'] } })).toEqual([
      { key: 'KeyP', actions: ['Aim', 'Prone'] },
    ]);
    const twice = conflicts(SHOOTER_INPUT, { jump: { keys: ['KeyG'] }, aim: { keys: ['KeyG', 'KeyM'] } });
    expect(conflictText([...twice, ...twice])).toBe(
      'G: Inventory / Aim · M: Map (if provided by mode) / Aim · G: Inventory / Jump · G: Aim / Jump',
    );
  });
});

test('keys have the names that the keyboard prints, also after the layout has changed', async () => {
  const keyboard = { getLayoutMap: async () => new Map<string, string>() };
  vi.stubGlobal('navigator', { keyboard });
  onTestFinished(async () => {
    vi.unstubAllGlobals();
    await readKeyboardLayout();
  });
  const names = async (layout: Readonly<Record<string, string>>) => {
    keyboard.getLayoutMap = async () => new Map(Object.entries(layout));
    await readKeyboardLayout();
    return ['KeyW', 'Digit1', 'Minus', 'ArrowUp'].map(keyName);
  };
  expect(await names({ KeyW: 'z', Digit1: '&', Minus: ')' })).toEqual(['Z', '1', ')', '↑']);
  expect(await names({ KeyW: 'ц', Digit1: '1', Minus: '-' })).toEqual(['W', '1', '-', '↑']);
});
