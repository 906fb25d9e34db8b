import type { InputState } from '#client/input/inputState.ts';
import { AIM, JUMP, type Segment } from './script.ts';

/** Holds a segment's keys instead of the earlier ones. */
export function pressKeys(input: InputState, { keys }: Segment): void {
  for (const key of keys) if (!input.down.has(key)) input.pressed.add(key);
  input.down.clear();
  for (const key of keys) input.down.add(key);
  input.rightHeld = keys.includes(AIM);
}

/** What happens in every step of a segment. */
export function moveMouse(input: InputState, { keys, mouse: [dx, dy] }: Segment, dt: number): void {
  if (keys.includes(JUMP)) input.pressed.add(JUMP);
  input.mouseDX = dx * dt;
  input.mouseDY = dy * dt;
}
