import type { CleanUp } from '#core/disposal.ts';
import { repeatHiddenEscape } from './fullscreen.ts';
import type { InputState } from './inputState.ts';
import { syncKeyboardLock } from './keyboardLock.ts';
import { keyDown, keyUp } from './keyPresses.ts';
import { buttonDown, buttonUp, mouseMoved, settleMouse, wheelTurned } from './mouse.ts';
import { keepEscape, lockChanged, lockRefused, stopWaiting } from './pointerLock.ts';

/** Adds the device listeners and returns a function that removes them. */
export function addDeviceListeners(input: InputState, canvas: HTMLElement): CleanUp {
  const end = new AbortController();
  const { signal } = end;
  const capturing = (event: Event): void => {
    if (input.captures(event)) event.preventDefault();
  };

  // Capture phase: the game sees keys before any element does.
  window.addEventListener('keydown', (event) => keyDown(input, event), { capture: true, signal });
  window.addEventListener('keyup', (event) => keyUp(input, event), { capture: true, signal });
  for (const type of ['keydown', 'keyup'] as const) {
    window.addEventListener(type, (event) => keepEscape(input, event), { capture: true, signal });
  }
  window.addEventListener('pointermove', (event) => mouseMoved(input, event), { signal });
  canvas.addEventListener('mousedown', (event) => buttonDown(input, event), { signal });
  // A tap beside the touch controls must not fire through its emulated mouse events.
  canvas.addEventListener(
    'touchend',
    (event) => input.touchActive && event.cancelable && event.preventDefault(),
    { signal },
  );
  window.addEventListener('mouseup', (event) => buttonUp(input, event), { signal });
  window.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
  window.addEventListener('wheel', (event) => wheelTurned(input, event), { passive: false, signal });
  window.addEventListener('selectstart', capturing, { signal });
  window.addEventListener('dragstart', capturing, { signal });

  window.addEventListener('blur', () => loseFocus(input), { signal });
  window.addEventListener('focus', () => gainFocus(input), { signal });
  document.addEventListener('mouseenter', () => settleMouse(input), { signal });
  document.addEventListener('fullscreenchange', () => void syncKeyboardLock(), { signal });
  document.addEventListener('fullscreenchange', () => repeatHiddenEscape(input), { signal });
  document.addEventListener('visibilitychange', () => document.hidden && input.reset(), { signal });
  document.addEventListener('pointerlockchange', () => lockChanged(input), { signal });
  document.addEventListener('pointerlockerror', () => lockRefused(input, input.lockRequest), { signal });
  return () => end.abort();
}

function loseFocus(input: InputState): void {
  input.unfocused = true;
  input.reset();
  stopWaiting(input);
  if (input.touchActive || input.lockless) input.onFocusLost?.();
}

function gainFocus(input: InputState): void {
  input.unfocused = false;
  input.focusedAt = performance.now();
  settleMouse(input);
  // The release of a system key may not have been reported.
  void syncKeyboardLock();
}
