/** How the editing character moves, in the order in which the modes are cycled. */
export const MOVEMENT_MODES = ['walk', 'fly', 'noclip'] as const;
export type MovementMode = (typeof MOVEMENT_MODES)[number];

interface AuthoringInput {
  readonly looking: boolean;
  /** Whether the last key event had Ctrl or Meta held. */
  readonly authoringModifiers: boolean;
  isDown(...codes: readonly string[]): boolean;
}

/** The axes are −1, 0 or 1. */
export interface AuthoringMotion {
  readonly looking: boolean;
  readonly forward: number;
  readonly side: number;
  readonly vertical: number;
}

const STILL: AuthoringMotion = { looking: false, forward: 0, side: 0, vertical: 0 };

/** Reads the movement keys. They are ignored while a shortcut modifier is held, so that Ctrl+S doesn't walk back. */
export function authoringMotion(input: AuthoringInput, movement: MovementMode | 'paused'): AuthoringMotion {
  const isShortcut =
    input.authoringModifiers || input.isDown('ControlLeft', 'ControlRight', 'MetaLeft', 'MetaRight');
  if (!input.looking || movement === 'paused' || isShortcut) return STILL;
  const axis = (plus: string, minus: string): number =>
    Number(input.isDown(plus)) - Number(input.isDown(minus));
  return {
    looking: true,
    forward: axis('KeyW', 'KeyS'),
    side: axis('KeyD', 'KeyA'),
    vertical: axis('Space', 'KeyC'),
  };
}
