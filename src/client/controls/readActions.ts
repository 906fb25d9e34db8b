import { type BindingPreferences, type BoundAction, boundActions } from '#client/bindings/boundActions.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { clamp } from '#core/math.ts';
import type { DeviceInput } from '../input/deviceInput.ts';

/** The device state that action sampling reads. */
export type DeviceState = Pick<
  DeviceInput,
  | ('isDown' | 'wasPressed' | 'mouseHeld' | 'clicked' | 'rightClicked' | 'rightHeld' | 'wheel')
  | ('mouseDX' | 'mouseDY' | 'sensitivity' | 'ui')
> & {
  readonly logical: Pick<DeviceInput['logical'], 'value' | 'pressed'>;
  readonly screenCapture?: Partial<NonNullable<DeviceInput['screenCapture']>> | undefined;
};

export interface ActionSample {
  /** A boolean for a button, a number from −1 to 1 for an axis. */
  readonly values: Readonly<Record<string, boolean | number>>;
  /** The buttons pressed in this frame. */
  readonly edges: Readonly<Record<string, boolean>>;
}

const MOVEMENT = new Set(['moveX', 'moveY', 'sprint', 'crouch', 'prone', 'jump', 'up', 'down']);

/** Samples every action of a profile for this frame. Consumes nothing, so it can be called repeatedly. */
export function readActions(
  profile: InputProfile,
  raw: DeviceState,
  preferences?: BindingPreferences,
): ActionSample {
  const values: Record<string, boolean | number> = {};
  const edges: Record<string, boolean> = {};
  for (const action of boundActions(profile, preferences)) {
    const { id, type } = action;
    edges[id] = false;
    if (!profile.ui && isCaptured(action, raw)) values[id] = type === 'axis' ? 0 : false;
    else if (type === 'axis') values[id] = axisValue(profile.id, action, raw);
    else {
      const { keys } = action;
      // A touch may start and end between two frames.
      const isTouched = raw.logical.pressed(profile.id, id);
      values[id] = isTouched || !!raw.logical.value(profile.id, id) || keys.some((code) => isHeld(raw, code));
      edges[id] = isTouched || keys.some((code) => wasPressed(raw, code));
    }
  }
  return { values, edges };
}

function isCaptured({ id, captureGroup }: BoundAction, { screenCapture }: DeviceState): boolean {
  if (!screenCapture) return false;
  const group = captureGroup ?? (MOVEMENT.has(id) ? 'movement' : 'actions');
  return screenCapture.keyboard === true || screenCapture[group] === true;
}

function axisValue(profile: string, action: BoundAction & { type: 'axis' }, raw: DeviceState): number {
  const isPushed = (codes: readonly string[]): number => (codes.some((code) => isHeld(raw, code)) ? 1 : 0);
  const other = Number(raw.logical.value(profile, action.id));
  return clamp(isPushed(action.positive) - isPushed(action.negative) + other, -1, 1);
}

/** A short press, such as a tap on a touchpad, may start and end between two frames. */
function isHeld(raw: DeviceState, code: string): boolean {
  if (code === 'MouseLeft') return raw.mouseHeld || raw.clicked;
  if (code === 'MouseRight') return raw.rightHeld || raw.rightClicked;
  return isNotch(raw, code) ?? (raw.isDown(code) || raw.wasPressed(code));
}

function wasPressed(raw: DeviceState, code: string): boolean {
  if (code === 'MouseLeft') return raw.clicked;
  if (code === 'MouseRight') return raw.rightClicked;
  return isNotch(raw, code) ?? raw.wasPressed(code);
}

function isNotch({ wheel }: DeviceState, code: string): boolean | undefined {
  if (code === 'WheelUp') return wheel < 0;
  return code === 'WheelDown' ? wheel > 0 : undefined;
}
