import type { InputState } from './inputState.ts';

/** How long pointer warps are filtered after the pointer is locked or re-enters the page. */
const SETTLE_MS = 250;
/** While settling, a larger move counts as a warp. */
const MAX_SETTLING_MOVE_PIXELS = 50;
const BUTTONS = ['MouseLeft', '', 'MouseRight'];

/** Starts filtering pointer warps by the OS, which must not rotate the view. */
export function settleMouse(input: InputState): void {
  input.settledAt = performance.now() + SETTLE_MS;
}

export function mouseMoved(input: InputState, { movementX, movementY, timeStamp }: MouseEvent): void {
  if (!input.looking || (input.touchActive && !input.locked)) return;
  if (timeStamp < input.settledAt && Math.hypot(movementX, movementY) > MAX_SETTLING_MOVE_PIXELS) return;
  input.mouseDX += movementX;
  input.mouseDY += movementY;
}

export function buttonDown(input: InputState, { button }: MouseEvent): void {
  if (!input.looking || input.onDevicePress?.(BUTTONS[button] ?? '')) return;
  if (button === 0) {
    input.clicked = true;
    input.mouseHeld = true;
  } else if (button === 2) {
    input.rightClicked = true;
    input.rightHeld = true;
  }
}

export function buttonUp(input: InputState, { button }: MouseEvent): void {
  if (button === 0) input.mouseHeld = false;
  else if (button === 2) input.rightHeld = false;
}

export function wheelTurned(input: InputState, event: WheelEvent): void {
  if (!input.looking || !input.captures(event)) return;
  event.preventDefault();
  const notch = input.wheelNotches.add(event);
  if (notch === 0 || input.onDevicePress?.(notch < 0 ? 'WheelUp' : 'WheelDown')) return;
  input.wheel += notch;
}
