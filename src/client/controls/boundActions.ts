// What the player's own choices make of an input profile. The profile itself never changes.
import { keyList, type TouchContext, type TouchSpec } from '#content/definitions/inputBindings.ts';
import type { InputAction, InputProfile } from '#content/definitions/inputProfile.ts';
import { TOUCH_DEFAULTS } from '#content/definitions/touchDefaults.ts';
import type { ProfileOverride, SavedBinding } from '../settings/controlPreferences.ts';
import type { LegacyBindings } from '../settings/legacyBindings.ts';

/** The part of the client's preferences that says which keys do what. They are replaced whole, never changed. */
export interface BindingChoices {
  readonly controls?: { readonly profiles: Readonly<Record<string, ProfileOverride>> };
  readonly bindings?: LegacyBindings;
}

const savedFor = (profile: string, preferences: BindingChoices | undefined): ProfileOverride | undefined =>
  preferences?.controls?.profiles[profile];

/** The action with the keys that the player has for it. */
export function bindingsFor(
  profile: InputProfile,
  id: string,
  action: InputAction,
  preferences?: BindingChoices,
): InputAction {
  const saved = savedFor(profile.id, preferences)?.bindings[id];
  if (saved) return withSaved(action, saved, profile.ui === true);
  const key = preferences?.bindings?.prone;
  return id === 'prone' && action.type === 'button' && key ? { ...action, keys: [key] } : action;
}

/** A choice that doesn't suit the profile is ignored whole. */
function withSaved(action: InputAction, saved: SavedBinding, ui: boolean): InputAction {
  const keysOf = (keys: readonly string[] | undefined, own: readonly string[]): readonly string[] =>
    keys === undefined ? own : keyList(keys, ui);
  try {
    if (action.type === 'button') return { ...action, keys: keysOf(saved.keys, action.keys) };
    const { negative, positive } = action;
    return {
      ...action,
      negative: keysOf(saved.negative, negative),
      positive: keysOf(saved.positive, positive),
    };
  } catch {
    return action;
  }
}

export type BoundAction = InputAction & { readonly id: string };

/** Profiles are read several times a frame, and choices change once in a while. */
const known = new WeakMap<
  InputProfile,
  { readonly preferences: BindingChoices | undefined; readonly actions: readonly BoundAction[] }
>();

/** All actions of a profile with the player's keys, in the profile's order. */
export function boundActions(profile: InputProfile, preferences?: BindingChoices): readonly BoundAction[] {
  const last = known.get(profile);
  if (last && last.preferences === preferences) return last.actions;
  const actions = Object.entries(profile.actions).map(([id, action]) => ({
    ...bindingsFor(profile, id, action, preferences),
    id,
  }));
  known.set(profile, { preferences, actions });
  return actions;
}

/** The codes that an action answers to. */
export const codesOf = (action: InputAction): readonly string[] =>
  action.type === 'button' ? action.keys : [...action.negative, ...action.positive];

/** The buttons of a profile that a key presses. */
export const actionsForKey = (
  profile: InputProfile,
  code: string,
  preferences?: BindingChoices,
): readonly string[] =>
  boundActions(profile, preferences)
    .filter((action) => action.type === 'button' && action.keys.includes(code))
    .map(({ id }) => id);

/** How an action shows among the touch controls while these contexts hold. The stick that moves has no action. */
export function touchFor(
  profile: InputProfile,
  id: string,
  preferences?: BindingChoices,
  contexts: readonly TouchContext[] = [],
): TouchSpec {
  const own = Object.hasOwn(profile.actions, id) ? profile.actions[id]?.touch : undefined;
  let look: TouchSpec = { ...(Object.hasOwn(TOUCH_DEFAULTS, id) && TOUCH_DEFAULTS[id]), ...own };
  for (const context of contexts) look = { ...look, ...look.variants?.[context] };
  return { ...look, ...savedFor(profile.id, preferences)?.touch[id] };
}
