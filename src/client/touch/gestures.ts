// What a pointer does between its press and its release. No DOM.
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { hasAction } from '#simulation/playerInput/inputProfiles.ts';
import type { InputState } from '../input/inputState.ts';
import type { LogicalInput } from '../input/logicalInput.ts';
import type { TouchButton } from './touchLayout.ts';

/** Fractions of the stick's width and of its travel. */
const STICK_TRAVEL = 0.36;
const STICK_DEAD_ZONE = 0.12;
const TAP_SLOP_PIXELS = 10;

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Gesture {
  move?(point: Point): void;
  release?(): void;
}

interface ActionSink {
  readonly logical: LogicalInput;
  /** Offers the action to the interface. Returns whether it was used. */
  dispatch(profile: string, action: string): boolean;
}

export function lookGesture(
  input: Pick<InputState, 'mouseDX' | 'mouseDY'>,
  sensitivity: number,
  start: Point,
): Gesture {
  let last = start;
  return {
    move(point) {
      input.mouseDX += (point.x - last.x) * sensitivity;
      input.mouseDY += (point.y - last.y) * sensitivity;
      last = point;
    },
  };
}

export function stickGesture(
  logical: LogicalInput,
  profile: InputProfile,
  { centre, width }: { readonly centre: Point; readonly width: number },
  moveKnob: (offset: Point) => void,
): Gesture {
  const radius = STICK_TRAVEL * width;
  function move(point: Point): void {
    const [x, y] = [(point.x - centre.x) / radius, (point.y - centre.y) / radius];
    const length = Math.hypot(x, y);
    const factor =
      length > STICK_DEAD_ZONE ? Math.min(1, (length - STICK_DEAD_ZONE) / (1 - STICK_DEAD_ZONE)) / length : 0;
    if (hasAction(profile, 'moveX')) logical.set(profile.id, 'moveX', x * factor, 'stick');
    if (hasAction(profile, 'moveY')) logical.set(profile.id, 'moveY', -y * factor, 'stick');
    moveKnob({ x: x * factor * radius, y: y * factor * radius });
  }
  return { move, release: () => move(centre) };
}

/** Presses an action for one frame. */
export function pulse(sink: ActionSink, { profile, action, value }: TouchButton, source: string): void {
  sink.logical.set(profile, action, value, source);
  sink.dispatch(profile, action);
  sink.logical.set(profile, action, 0, source);
}

export function buttonGesture(
  sink: ActionSink,
  button: TouchButton,
  pointerId: number,
  start: Point,
): Gesture {
  if (button.deferred) return tapGesture(sink, button, start);
  const { profile, action, value } = button;
  const isToggle = button.mode === 'toggle';
  const source = isToggle ? 'toggle' : `pointer${pointerId}`;
  const set = (sample: boolean | number): void => sink.logical.set(profile, action, sample, source);
  set(isToggle && sink.logical.value(profile, action) ? 0 : value);
  if (value === true && sink.dispatch(profile, action)) set(0);
  return isToggle ? {} : { release: () => set(0) };
}

function tapGesture(sink: ActionSink, button: TouchButton, start: Point): Gesture {
  let isCancelled = false;
  return {
    move({ x, y }) {
      isCancelled ||= Math.hypot(x - start.x, y - start.y) > TAP_SLOP_PIXELS;
    },
    release() {
      if (!isCancelled) pulse(sink, button, 'pulse');
    },
  };
}
