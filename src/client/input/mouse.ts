import type { InputState } from './inputState.ts';

/** How long pointer warps are filtered after the pointer is locked or re-enters the page. */
const SETTLE_MS = 250;
/** While settling, a larger move counts as a warp. */
const MAX_SETTLING_MOVE_PIXELS = 50;
/** A larger move may be the browser's, which puts the pointer back when the lock ends. */
const MAX_CERTAIN_MOVE_PIXELS = 200;
const BUTTONS = ['MouseLeft', '', 'MouseRight'];

/** Starts filtering pointer warps by the OS, which must not rotate the view. */
export function settleMouse(input: InputState): void {
  input.settledAt = performance.now() + SETTLE_MS;
}

export function mouseMoved(input: InputState, event: PointerEvent): void {
  const { pointerType, movementX, movementY, timeStamp } = event;
  if (pointerType === 'touch' || !input.looking || input.unfocused || (input.touchActive && !input.locked))
    return;
  // A slow page gets all of a frame's moves as one event. A warp is one long move.
  const moves = event.getCoalescedEvents();
  const distance = Math.max(...moves.map((move) => Math.hypot(move.movementX, move.movementY)));
  if (timeStamp < input.settledAt && distance > MAX_SETTLING_MOVE_PIXELS) return;
  const turn = (): void => {
    input.mouseDX += movementX;
    input.mouseDY += movementY;
  };
  // A busy page learns of the lock's end only after that move, but before a timer runs.
  if (distance > MAX_CERTAIN_MOVE_PIXELS) setTimeout(() => input.looking && turn());
  else turn();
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
