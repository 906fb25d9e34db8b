import { expect, test, vi } from 'vitest';
import { INTERFACE_INPUT, SHOOTER_INPUT, VEHICLE_INPUT } from '#content/definitions/input/builtinInputs.ts';
import { inputDefinition } from '#content/definitions/input/inputProfile.ts';
import { LogicalInput } from '../input/logicalInput.ts';
import { controlPreferences } from '../settings/controlPreferences.ts';
import { buttonGesture, stickGesture } from './gestures.ts';
import { separateButtons } from './separateButtons.ts';
import type { TouchState } from './touchContext.ts';
import { buttonLayout, stickLayout } from './touchLayout.ts';

const ON_FOOT: TouchState = {
  controls: controlPreferences(),
  gameplay: SHOOTER_INPUT,
  interface: INTERFACE_INPUT,
  mode: undefined,
  allowed: undefined,
  itemKind: undefined,
  tool: undefined,
  contexts: ['onFoot'],
  portrait: false,
  menuActive: true,
  game: true,
  radioChannels: false,
};
const SHOP = inputDefinition({
  id: 'shop',
  apiVersion: 1,
  ui: true,
  actions: Object.fromEntries(
    ['buy', 'sell'].map((id) => [id, { type: 'button', keys: [], touch: { group: 'primary' } }]),
  ),
});
const ORIGIN = { x: 0, y: 0 };

test.each<[string, Partial<TouchState>, string, string]>([
  ['on foot', {}, 'toolbar', 'Pause,Menu,More'],
  ['on foot', {}, 'gameplay', 'Sprint,Crouch,Aim,Fire / use,Jump,Interact'],
  [
    'driving',
    { gameplay: VEHICLE_INPUT, contexts: ['vehicle'] },
    'gameplay',
    'Ascend,Descend,Fire / use,Secondary,Exit',
  ],
  [
    'with a radio',
    { tool: 'radio', contexts: ['onFoot', 'tool', 'radio'] },
    'gameplay',
    'Sprint,Crouch,Transmit,Jump,Interact',
  ],
  ['dead', { game: false }, 'drawer', 'Inventory,View,Chat,Console,Talk'],
  ['in a mode', { mode: SHOP, allowed: ['sell'] }, 'interface', 'sell'],
  ['behind a screen', { mode: SHOP, game: false, menuActive: false }, 'interface', ''],
])('the buttons %s', (_name, state, area, labels) => {
  const buttons = buttonLayout({ ...ON_FOOT, ...state }).filter((button) => button.area === area);
  expect(buttons.map(({ label }) => label).join()).toBe(labels);
});

test.each([
  [820, 374],
  [616, 344],
])('no buttons overlap in a play area of %i × %i, and the others keep their place', (width, height) => {
  const wanted = buttonLayout({ ...ON_FOOT, gameplay: VEHICLE_INPUT, contexts: ['vehicle'] });
  const buttons = separateButtons(wanted, width, height);
  expect(buttons.filter((button) => !wanted.includes(button)).map(({ label }) => label)).toEqual(['Exit']);
  const circles = buttons.flatMap(({ position, size = 0 }) =>
    position ? { x: (position.x * width) / 100, y: (position.y * height) / 100, size } : [],
  );
  for (const [index, a] of circles.entries()) {
    for (const b of circles.slice(index + 1)) {
      expect(Math.hypot(a.x - b.x, a.y - b.y)).toBeGreaterThanOrEqual((a.size + b.size) / 2);
    }
  }
});

test('saved layouts are scaled, and mirrored for the left hand', () => {
  const touch = { lean: { group: 'primary', x: 60 }, jump: { group: 'hidden' } };
  const controls = controlPreferences({ leftHanded: true, scale: 1.5, profiles: { shooter: { touch } } });
  const state = { ...ON_FOOT, controls };
  expect(stickLayout(state)).toEqual({ position: { x: 86, y: 78 }, size: 180 });
  expect(buttonLayout(state).filter(({ action }) => action in touch)).toMatchObject([
    { label: 'Lean −', value: -1, position: { x: 44 }, size: 78 },
    { label: 'Lean +', value: 1, position: { x: 36 } },
  ]);
});

test.each([
  [0.12, 0],
  [0.56, 0.5],
  [1.5, 1],
])('the stick at %f of its travel moves at %f', (travel, expected) => {
  const logical = new LogicalInput();
  const stick = stickGesture(logical, SHOOTER_INPUT, { centre: ORIGIN, width: 100 }, () => {});
  stick.move?.({ x: 0, y: -36 * travel });
  expect(logical.value('shooter', 'moveY')).toBeCloseTo(expected);
  stick.release?.();
  expect(logical.values.size).toBe(0);
});

function pressable(action: string, isUsed: boolean) {
  const sink = { logical: new LogicalInput(), dispatch: vi.fn(() => isUsed) };
  const button = buttonLayout(ON_FOOT).find((it) => it.action === action)!;
  return { sink, press: () => buttonGesture(sink, button, 1, ORIGIN) };
}

test.each([
  ['jump', false, [true, 0, true]],
  ['crouch', false, [true, true, 0]],
  ['crouch', true, [0, 0, 0]],
])('%s after a press, a release and a press; used by the interface: %s', (action, isUsed, expected) => {
  const { sink, press } = pressable(action, isUsed);
  const value = () => sink.logical.value('shooter', action);
  const first = press();
  const pressed = value();
  first.release?.();
  const released = value();
  press();
  expect([pressed, released, value()]).toEqual(expected);
});

test.each([
  [10, 1],
  [11, 0],
])('an interface button that slides %i px fires %i times, on release', (x, times) => {
  const { sink, press } = pressable('pause', true);
  const gesture = press();
  gesture.move?.({ x, y: 0 });
  expect(sink.dispatch).not.toHaveBeenCalled();
  gesture.release?.();
  expect(sink.dispatch).toHaveBeenCalledTimes(times);
});
