import type { InputState } from './inputState.ts';

/** Milliseconds after the mouse was captured or came back to the page. */
const SETTLES = 250;
/** Pixels that no hand moves the mouse at once then. */
const JUMP = 50;
const BUTTONS = ['MouseLeft', '', 'MouseRight'];

/** The system may put the pointer somewhere else now, which must not turn the view. */
export function settleMouse(input: InputState): void {
  input.settledAt = performance.now() + SETTLES;
}

export function mouseMoved(input: InputState, { movementX, movementY, timeStamp }: MouseEvent): void {
  if (!input.looking || (input.touchActive && !input.locked)) return;
  if (timeStamp < input.settledAt && Math.hypot(movementX, movementY) > JUMP) return;
  input.mouseDX += movementX;
  input.mouseDY += movementY;
}

export function buttonDown(input: InputState, { button }: MouseEvent): void {
  if (!input.looking || input.onDevicePress?.(BUTTONS[button] ?? '')) return;
  if (button === 0) {
    input.clicked = true;
    input.mouseHeld = true;
  } else if (button === 2) input.rightHeld = true;
}

export function buttonUp(input: InputState, { button }: MouseEvent): void {
  if (button === 0) input.mouseHeld = false;
  else if (button === 2) input.rightHeld = false;
}

/** An event is one notch, however far it scrolls. */
export function wheelTurned(input: InputState, event: WheelEvent): void {
  if (!input.looking || !input.captures(event)) return;
  event.preventDefault();
  const notch = Math.sign(event.deltaY);
  if (notch === 0 || input.onDevicePress?.(notch < 0 ? 'WheelUp' : 'WheelDown')) return;
  input.wheel += notch;
}
