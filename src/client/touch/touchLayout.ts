// Derives the touch buttons from the input profiles. No DOM.
import type { TouchSpec } from '#content/definitions/input/inputBindings.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { hasAction } from '#simulation/playerInput/inputProfiles.ts';
import { touchFor } from '../bindings/boundActions.ts';
import {
  BUTTON_PLACEMENT,
  hasStick,
  MOVE_STICK,
  STICK_AXES,
  STICK_PLACEMENT,
} from '../bindings/touchPlacement.ts';
import type { TouchState } from './touchContext.ts';

const TOOLBAR_ACTIONS = ['pause', 'menu', 'inventory', 'view', 'chat', 'console', 'voice'];
const CHANNEL_ACTIONS = ['channelPrevious', 'channelNext'];
const SLOT_COUNT = 10;
/** Percent from an axis action's position to each of its two buttons. */
const AXIS_SPREAD = 4;

/** Percentages. */
interface Position {
  readonly x: number;
  readonly y: number;
}

export interface TouchButton {
  readonly profile: string;
  readonly action: string;
  readonly area: 'gameplay' | 'interface' | 'toolbar' | 'drawer';
  readonly label: string;
  readonly text: string;
  /** −1 or 1 for one half of an axis. */
  readonly value: true | number;
  readonly mode: 'hold' | 'toggle';
  /** Fires on release. */
  readonly deferred: boolean;
  /** Absent for a button in a row or in the drawer. */
  readonly position?: Position;
  /** Pixels. */
  readonly size?: number;
}

const mirrored = ({ controls }: TouchState, { x, y }: Position): Position => ({
  x: controls.leftHanded ? 100 - x : x,
  y,
});

/** Undefined while the stick is hidden. */
export function stickLayout(state: TouchState): Required<Pick<TouchButton, 'position' | 'size'>> | undefined {
  const options = { ...STICK_PLACEMENT, ...touchFor(state.gameplay, MOVE_STICK, state) };
  if (!state.game || !hasStick(state.gameplay) || options.group === 'hidden') return undefined;
  return { position: mirrored(state, options), size: options.size * state.controls.scale };
}

export const buttonLayout = (state: TouchState): TouchButton[] => [
  ...toolbarButtons(state),
  ...(state.game ? [...continuousButtons(state), ...gameplayButtons(state), ...slotButtons(state)] : []),
  ...(state.menuActive ? modeButtons(state) : []),
];

function baseButton(profile: InputProfile, id: string, options: TouchSpec) {
  const action = profile.actions[id];
  const label = options.label ?? action?.label ?? id;
  return {
    profile: profile.id,
    action: id,
    label,
    text: options.icon ?? label,
    value: true,
    mode: options.mode ?? 'hold',
    deferred: profile.ui === true && !(action?.type === 'button' && action.continuous),
  } as const;
}

function toolbarButtons(state: TouchState): TouchButton[] {
  const profile = state.interface;
  const ids = [...TOOLBAR_ACTIONS, ...(state.radioChannels ? CHANNEL_ACTIONS : []), 'moreControls'];
  return ids.flatMap((id) => {
    const options = touchFor(profile, id, state);
    const { group, x, y, size } = options;
    if (!hasAction(profile, id) || group === 'hidden') return [];
    const area = id === 'moreControls' || group === 'primary' ? 'toolbar' : 'drawer';
    const isPlaced = area === 'toolbar' && (x !== undefined || y !== undefined);
    return {
      ...baseButton(profile, id, options),
      area,
      ...(isPlaced && { position: mirrored(state, { x: x ?? BUTTON_PLACEMENT.x, y: y ?? 10 }) }),
      ...(size !== undefined && { size: size * state.controls.scale }),
    };
  });
}

/** The buttons of an action that goes into a layer or the drawer: none, one, or two for an axis. */
function actionButtons(
  state: TouchState,
  profile: InputProfile,
  id: string,
  layer: 'gameplay' | 'interface',
  defaults: TouchSpec = {},
): TouchButton[] {
  const options = { ...BUTTON_PLACEMENT, ...defaults, ...touchFor(profile, id, state, state.contexts) };
  const { group, when = 'always', x, y, size } = options;
  if (group === 'hidden' || (when !== 'always' && !state.contexts.includes(when))) return [];
  const base = baseButton(profile, id, options);
  const placed = (offset: number) =>
    group === 'primary'
      ? { area: layer, position: mirrored(state, { x: x + offset, y }), size: size * state.controls.scale }
      : ({ area: 'drawer' } as const);
  if (profile.actions[id]?.type !== 'axis') return [{ ...base, ...placed(0) }];
  return [-1, 1].map((value) => {
    const sign = value < 0 ? ' −' : ' +';
    return {
      ...base,
      ...placed(value * AXIS_SPREAD),
      value,
      label: base.label + sign,
      text: base.text + sign,
    };
  });
}

const continuousButtons = (state: TouchState): TouchButton[] =>
  Object.entries(state.interface.actions)
    .filter(([id, action]) => id !== 'voice' && action.type === 'button' && action.continuous)
    .flatMap(([id]) => actionButtons(state, state.interface, id, 'interface', { x: 57, y: 23 }));

const gameplayButtons = (state: TouchState): TouchButton[] =>
  Object.keys(state.gameplay.actions)
    .filter((id) => !STICK_AXES.includes(id) && !(id === 'aim' && state.tool === 'radio'))
    .flatMap((id) => actionButtons(state, state.gameplay, id, 'gameplay'));

const slotButtons = (state: TouchState): TouchButton[] =>
  Array.from({ length: state.gameplay.weapons ? SLOT_COUNT : 0 }, (_, index) => index + 1)
    .filter((n) => hasAction(state.interface, `slot${n}`))
    .flatMap((n) =>
      actionButtons(state, state.interface, `slot${n}`, 'gameplay', { x: 50, label: `Equip slot ${n}` }),
    );

function modeButtons(state: TouchState): TouchButton[] {
  const { mode, allowed } = state;
  if (!mode) return [];
  return Object.keys(mode.actions)
    .filter((id) => allowed?.includes(id) ?? true)
    .flatMap((id) => actionButtons(state, mode, id, 'interface'));
}
