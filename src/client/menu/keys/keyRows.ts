// The rows of the key list, and how they are rebound.

import { boundActions } from '#client/bindings/boundActions.ts';
import { keyName } from '#client/bindings/keyNames.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import type { ClientPreferences } from '../../settings/clientPreferences.ts';

/** One way of an action: a button has `keys`, an axis two directions. */
export interface Way {
  readonly action: string;
  readonly side: 'keys' | 'negative' | 'positive';
}

export interface KeyRow {
  readonly label: string;
  /** The interface's actions have a profile of their own. */
  readonly profile: 'body' | 'interface';
  readonly ways: readonly Way[];
}

const button = (label: string, ...actions: readonly string[]): KeyRow => ({
  label,
  profile: 'body',
  ways: actions.map((action) => ({ action, side: 'keys' })),
});

export const KEY_ROWS: readonly KeyRow[] = [
  {
    label: 'Walk',
    profile: 'body',
    ways: [
      { action: 'moveY', side: 'positive' },
      { action: 'moveX', side: 'negative' },
      { action: 'moveY', side: 'negative' },
      { action: 'moveX', side: 'positive' },
    ],
  },
  button('Run', 'sprint'),
  button('Jump', 'jump'),
  button('Crouch', 'crouch'),
  button('Lie down', 'prone'),
  {
    label: 'Lean',
    profile: 'body',
    ways: [
      { action: 'lean', side: 'negative' },
      { action: 'lean', side: 'positive' },
    ],
  },
  button('Open, pick up', 'interact'),
  button('Aim', 'aim'),
  button('Change what you hold', 'previousItem', 'nextItem'),
  { label: 'Change the view', profile: 'interface', ways: [{ action: 'view', side: 'keys' }] },
];

/** The first key of a way, as players call it. */
export function keyOf(profile: InputProfile, { action, side }: Way, preferences: ClientPreferences): string {
  const bound = boundActions(profile, preferences).find(({ id }) => id === action);
  const codes = bound?.type === 'axis' ? side !== 'keys' && bound[side] : bound?.keys;
  const code = codes ? codes[0] : undefined;
  return code === undefined ? '–' : keyName(code).replace(/(?<=[a-z])(?=[A-Z])/g, ' ');
}

/** The choices with one more key, which takes the place of all that the way had. */
export function withKey(
  preferences: ClientPreferences,
  profile: InputProfile,
  { action, side }: Way,
  code: string,
): Pick<ClientPreferences, 'controls'> {
  const { controls } = preferences;
  const own = controls.profiles[profile.id];
  const bindings = { ...own?.bindings, [action]: { ...own?.bindings[action], [side]: [code] } };
  const override = { touch: {}, ...own, bindings };
  return { controls: { ...controls, profiles: { ...controls.profiles, [profile.id]: override } } };
}
