// The built-in input profiles.
import type { TouchSpec } from './inputBindings.ts';
import { type InputAction, type InputProfile, inputDefinition } from './inputProfile.ts';

const button = (keys: readonly string[], label: string, touch?: TouchSpec): InputAction => ({
  type: 'button',
  keys,
  label,
  ...(touch && { touch }),
});
const axis = (negative: readonly string[], positive: readonly string[], label?: string): InputAction => ({
  type: 'axis',
  negative,
  positive,
  ...(label !== undefined && { label }),
});

const WALKING = {
  moveX: axis(['KeyA', 'ArrowLeft'], ['KeyD', 'ArrowRight']),
  moveY: axis(['KeyS', 'ArrowDown'], ['KeyW', 'ArrowUp']),
};

const FOOT_ACTIONS = {
  ...WALKING,
  sprint: button(['ShiftLeft', 'ShiftRight'], 'Sprint'),
  crouch: button(['ControlLeft', 'ControlRight'], 'Crouch'),
  aim: button(['MouseRight'], 'Aim'),
  lean: axis(['KeyQ'], ['KeyE'], 'Lean'),
  fire: button(['MouseLeft'], 'Fire / use'),
  jump: button(['Space'], 'Jump'),
  reload: button(['KeyR'], 'Reload'),
  interact: button(['KeyF'], 'Interact'),
  prone: button(['KeyP'], 'Prone'),
  nextItem: button(['WheelDown'], 'Next item'),
  previousItem: button(['WheelUp'], 'Previous item'),
  toolRotate: button(['KeyR'], 'Rotate held prop'),
  toolNear: button(['Minus'], 'Pull closer'),
  toolFar: button(['Equal'], 'Push farther'),
};

/** On foot. */
export const SHOOTER_INPUT: InputProfile = inputDefinition({
  id: 'shooter',
  apiVersion: 1,
  label: 'Shooter',
  weapons: true,
  actions: FOOT_ACTIONS,
});

const VEHICLE_ACTIONS = {
  ...WALKING,
  up: button(['Space'], 'Ascend'),
  down: button(['ControlLeft', 'ControlRight'], 'Descend'),
  fire: button(['MouseLeft'], 'Fire / use'),
  fire2: button(['MouseRight'], 'Secondary'),
  interact: button(['KeyF'], 'Interact'),
  switchSeat: button(['KeyX'], 'Change seat'),
};

/** Driving and flying. */
export const VEHICLE_INPUT: InputProfile = inputDefinition({
  id: 'vehicle',
  apiVersion: 1,
  label: 'Vehicle',
  actions: VEHICLE_ACTIONS,
});

/** The names of the actions in the built-in profiles for a body. */
export type FootActionId = keyof typeof FOOT_ACTIONS;
export type VehicleActionId = keyof typeof VEHICLE_ACTIONS;

const slots = Object.fromEntries(
  Array.from({ length: 10 }, (_, n) => [
    `slot${n + 1}`,
    button([`Digit${(n + 1) % 10}`], `Slot / option ${n + 1}`),
  ]),
);

/** Menus, equipment, chat and voice. Some actions share a key; the open screen decides which one fires. */
export const INTERFACE_INPUT: InputProfile = inputDefinition({
  id: 'interface',
  apiVersion: 1,
  label: 'Menus and equipment',
  ui: true,
  actions: {
    console: button(['Backquote'], 'Developer console', { label: 'Console', group: 'more' }),
    moreControls: button([], 'More controls', { label: 'More', group: 'primary' }),
    pause: button(['Escape'], 'Pause / close', { label: 'Pause', group: 'primary' }),
    confirm: button(['Enter'], 'Confirm / deploy'),
    menu: button(['Tab'], 'Inventory / equipped item menu', { label: 'Menu', group: 'primary' }),
    inventory: button(['KeyG'], 'Inventory'),
    view: button(['KeyC'], 'Camera view', { label: 'View', group: 'more' }),
    voice: {
      ...button(['KeyV'], 'Proximity voice (hold)', { label: 'Talk', group: 'more', size: 46, mode: 'hold' }),
      continuous: true,
    },
    toolMode: button(['KeyX'], 'Cycle equipped tool mode'),
    chat: button(['Enter'], 'Text chat', { label: 'Chat', group: 'more' }),
    channelPrevious: button(['BracketLeft'], 'Previous radio channel', { label: 'Ch ‹', group: 'more' }),
    channelNext: button(['BracketRight'], 'Next radio channel', { label: 'Ch ›', group: 'more' }),
    map: button(['KeyM'], 'Map (if provided by mode)'),
    help: button(['F1'], 'Controls help'),
    scoreboard: button(['F2'], 'Players / scoreboard'),
    returnMenu: button(['KeyR'], 'Return to menu after round'),
    rotateItem: button(['KeyR'], 'Rotate inventory item'),
    ...slots,
  },
});
