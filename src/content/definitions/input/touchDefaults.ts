import type { TouchSpec } from './inputBindings.ts';

/** Default labels and touch layouts of the standard actions; a profile may override them. */
export const TOUCH_DEFAULTS: Readonly<Record<string, TouchSpec & { readonly label: string }>> = {
  fire: {
    label: 'Fire / use',
    x: 90,
    y: 42,
    size: 68,
    group: 'primary',
    variants: {
      tool: { label: 'Use tool' },
      radio: { label: 'Transmit', mode: 'hold' },
      gravity: { label: 'Grab / release' },
    },
  },
  aim: {
    label: 'Aim',
    x: 80,
    y: 62,
    group: 'primary',
    mode: 'toggle',
    variants: { gravity: { label: 'Throw', mode: 'hold' } },
  },
  jump: { label: 'Jump', x: 91, y: 75, group: 'primary' },
  crouch: { label: 'Crouch', x: 79, y: 84, group: 'primary', mode: 'toggle' },
  interact: { label: 'Interact', x: 67, y: 75, group: 'primary', variants: { vehicle: { label: 'Exit' } } },
  sprint: { label: 'Sprint', x: 28, y: 64, group: 'primary', mode: 'toggle' },
  up: { label: 'Ascend', x: 79, y: 65, group: 'primary' },
  down: { label: 'Descend', x: 79, y: 83, group: 'primary' },
  fire2: { label: 'Secondary', x: 67, y: 64, group: 'primary' },
  prone: { label: 'Prone' },
  lean: { label: 'Lean' },
  reload: { label: 'Reload' },
  toolRotate: { label: 'Rotate held prop', mode: 'toggle', when: 'gravity' },
  toolNear: { label: 'Pull closer', when: 'gravity' },
  toolFar: { label: 'Push farther', when: 'gravity' },
  previousItem: { label: 'Previous item' },
  nextItem: { label: 'Next item' },
  switchSeat: { label: 'Change seat' },
};
