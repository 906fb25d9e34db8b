// Where touch controls go when nothing else is set. Positions are percentages, sizes pixels.
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import { hasAction } from '#simulation/playerInput/inputProfiles.ts';

/** The name under which the movement stick's layout is saved. */
export const MOVE_STICK = 'moveStick';
export const STICK_PLACEMENT = { x: 14, y: 78, size: 120 };
export const BUTTON_PLACEMENT = { x: 65, y: 40, size: 52 };
export const STICK_AXES: readonly string[] = ['moveX', 'moveY'];

export const hasStick = (profile: InputProfile): boolean => STICK_AXES.some((id) => hasAction(profile, id));
