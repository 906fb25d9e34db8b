import type { InputState } from './inputState.ts';
import { holdKeyboard, releaseKeyboard } from './keyboardApi.ts';

/** Neither Escape nor what leaves a program: players can always get out. */
export const GAME_KEYS: readonly string[] = Object.freeze([
  ...[...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map((letter) => `Key${letter}`),
  ...['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Space', 'Tab'],
  ...['ShiftLeft', 'ShiftRight', 'ControlLeft', 'ControlRight'],
  ...[...'0123456789'].map((digit) => `Digit${digit}`),
]);

const needsKeyboard = ({ ui, unfocused, worldPlaying }: InputState): boolean =>
  document.fullscreenElement !== null && !document.hidden && worldPlaying?.() === true && !ui && !unfocused;

/** Keeps the keys of the game from the system's shortcuts while somebody plays in fullscreen. */
export async function syncKeyboardLock(input: InputState): Promise<void> {
  if (!needsKeyboard(input)) {
    releaseKeyboard();
    return;
  }
  try {
    await holdKeyboard(GAME_KEYS);
    if (!needsKeyboard(input)) releaseKeyboard();
  } catch {
    // The game goes on without.
  }
}
