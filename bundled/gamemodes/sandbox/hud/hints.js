// What the tool gun's card says: a title, and the keys that do something right now.
import { KEYS_PROFILE } from '../controls.js';

const FIRE = ['shooter', 'fire'];
const AIM = ['shooter', 'aim'];
const ROTATE = ['shooter', 'toolRotate'];
const MENU = ['interface', 'menu'];
const UNDO = [KEYS_PROFILE, 'undo'];
const NEXT_ACTION = [KEYS_PROFILE, 'nextAction'];

const WIRE_EFFECTS = { power: 'follows', on: 'turns on', off: 'turns off', toggle: 'toggles' };

const ACTIONS = {
  grab: { title: () => 'Move', click: 'Pick up' },
  freeze: { title: () => 'Freeze', click: 'Freeze in place' },
  unfreeze: { title: () => 'Unfreeze', click: 'Unfreeze' },
  weld: { title: () => 'Weld', click: 'Select first part', second: 'Weld to this' },
  hinge: {
    title: ({ axis }) => `Hinge · ${axis.toUpperCase()} axis`,
    click: 'Select the frame',
    second: 'Hinge at this point',
  },
  rope: { title: ({ length }) => `Rope · ${length} m`, click: 'Select first part', second: 'Tie to this' },
  wire: {
    title: ({ input }) => `Wire · ${WIRE_EFFECTS[input]}`,
    click: 'Select a switch',
    second: 'Connect to this',
  },
};

/** Each hint is a control (an input profile and action, or a fixed name) and what it does. */
export function describeTool({ creatorMode, selectedLabel, construction, held }) {
  if (creatorMode !== 'manipulate') {
    return {
      title: selectedLabel,
      hints: [
        [FIRE, 'Place'],
        [MENU, 'Spawn menu'],
        [UNDO, 'Undo'],
      ],
    };
  }
  const { title, click, second } = ACTIONS[construction.action];
  return { title: title(construction), hints: gravityHints(construction, held, click, second) };
}

function gravityHints({ preview, first }, held, click, second) {
  if (held)
    return [
      [FIRE, 'Drop'],
      [AIM, 'Throw'],
      ['Wheel', 'Distance'],
      [ROTATE, 'Hold to rotate'],
    ];
  if (preview)
    return [
      [FIRE, 'Put here'],
      [AIM, 'Cancel'],
      [ROTATE, 'Hold to rotate'],
    ];
  if (first)
    return [
      [FIRE, second],
      [AIM, 'Cancel'],
    ];
  return [
    [FIRE, click],
    [NEXT_ACTION, 'Next action'],
    [MENU, 'Actions and settings'],
    [UNDO, 'Undo'],
  ];
}
