import { lockKeyboard, releaseKeyboard } from './keyboardApi.ts';

/** Excludes Escape and the keys that quit or switch programs, such as Tab with Alt, so that players can always leave. */
export const GAME_KEYS: readonly string[] = Object.freeze([
  ...[...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map((letter) => `Key${letter}`),
  'ArrowUp',
  'ArrowDown',
  'ArrowLeft',
  'ArrowRight',
  'Space',
  'ShiftLeft',
  'ShiftRight',
  'ControlLeft',
  'ControlRight',
  ...[...'0123456789'].map((digit) => `Digit${digit}`),
]);

/**
 * On Linux, a lock keeps shortcuts such as Alt+Tab from the window manager: on Wayland all of them, on X11 those pressed
 * while a locked key is held.
 */
const isLinux = (): boolean => navigator.userAgent.includes('Linux');

const needsKeyboard = (): boolean => document.fullscreenElement !== null && !isLinux();

/**
 * Locks the game's keys against system shortcuts in fullscreen, also while a menu is open: the browser announces every
 * change with a bar over the game. It suspends the lock by itself while the window lacks the focus.
 */
export async function syncKeyboardLock(): Promise<void> {
  if (!needsKeyboard()) {
    releaseKeyboard();
    return;
  }
  try {
    await lockKeyboard(GAME_KEYS);
    if (!needsKeyboard()) releaseKeyboard();
  } catch {
    // Keyboard lock is optional.
  }
}
