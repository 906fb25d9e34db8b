import { isEditableTarget } from './editableTarget.ts';
import type { InputState } from './inputState.ts';
import { releaseKeyboard } from './keyboardApi.ts';
import { syncKeyboardLock } from './keyboardLock.ts';
import { escapePressed, escapeReleased } from './pointerLock.ts';

export function keyDown(input: InputState, event: KeyboardEvent): void {
  const { code, repeat } = event;
  const { consumedKeys, usedKeys, down, pressed } = input;
  if (!repeat) usedKeys.delete(code);
  if (code === 'Escape' && !repeat) input.escapePressedAt = event.timeStamp;
  if (code === 'Escape') escapePressed(input);
  // System shortcuts, such as Windows+Shift+S for a screenshot, need keys that are locked in fullscreen.
  if (code.startsWith('Meta')) releaseKeyboard();
  const isTyping = isEditableTarget(event.target);
  if (isTyping) {
    down.clear();
    pressed.clear();
  }
  if (!repeat && !consumedKeys.has(code) && input.onUiKey?.(event)) {
    consumedKeys.add(code);
    event.preventDefault();
    event.stopImmediatePropagation();
    return;
  }
  const movesFocus = input.ui && !input.locked && code === 'Tab' && event.shiftKey;
  if ((isTyping && code !== 'Escape') || movesFocus) {
    if (usedKeys.has(code)) event.preventDefault();
    consumedKeys.add(code);
    return;
  }
  if (input.captures(event)) event.preventDefault();
  if (consumedKeys.has(code) || (repeat && !down.has(code))) return;
  if (!down.has(code)) pressed.add(code);
  if (!repeat && input.onDevicePress?.(code)) {
    if (code !== 'Escape') event.preventDefault();
    usedKeys.add(code);
    consumedKeys.add(code);
    down.delete(code);
    pressed.delete(code);
    return;
  }
  down.add(code);
}

export function keyUp(input: InputState, event: KeyboardEvent): void {
  if (input.captures(event)) event.preventDefault();
  if (event.code === 'Escape') escapeReleased(input);
  if (event.code.startsWith('Meta')) void syncKeyboardLock();
  for (const code of releasedBy(input, event)) {
    input.down.delete(code);
    input.consumedKeys.delete(code);
  }
}

/** The keys released by this event. Some keyup events never fire and must be inferred from another key's. */
function releasedBy({ down }: InputState, { code, shiftKey }: KeyboardEvent): readonly string[] {
  // With both Shift keys held, Windows fires keyup only for the second release.
  if (code.startsWith('Shift') && !shiftKey) return ['ShiftLeft', 'ShiftRight'];
  // macOS suppresses keyup events while Command is held.
  if (code.startsWith('Meta')) return [code, ...down];
  return [code];
}
