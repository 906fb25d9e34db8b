// Applies the player's key bindings to an input profile, without mutating the profile.
import type { ProfileOverride, SavedBinding } from '#client/settings/controlPreferences.ts';
import { keyFor, type LegacyBindings } from '#client/settings/legacyBindings.ts';
import { keyList, type TouchContext, type TouchSpec } from '#content/definitions/input/inputBindings.ts';
import type { InputAction, InputProfile } from '#content/definitions/input/inputProfile.ts';
import { TOUCH_DEFAULTS } from '#content/definitions/input/touchDefaults.ts';

/** The binding part of the client preferences. Immutable: replaced as a whole on change. */
export interface BindingPreferences {
  readonly controls?: { readonly profiles: Readonly<Record<string, ProfileOverride>> };
  readonly bindings?: LegacyBindings;
}

const savedFor = (
  profile: string,
  preferences: BindingPreferences | undefined,
): ProfileOverride | undefined => preferences?.controls?.profiles[profile];

/** Returns the action with the player's bindings applied. */
export function bindingsFor(
  profile: InputProfile,
  id: string,
  action: InputAction,
  preferences?: BindingPreferences,
): InputAction {
  const saved = savedFor(profile.id, preferences)?.bindings[id];
  if (saved) return withSaved(action, saved, profile.ui === true);
  const key = preferences?.bindings && keyFor(preferences, 'prone');
  return id === 'prone' && action.type === 'button' && key ? { ...action, keys: [key] } : action;
}

/** An override that is invalid for the profile is ignored entirely. */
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

const MOVE_LABELS: ReadonlyMap<string, string> = new Map([
  ['moveX', 'Move left / right'],
  ['moveY', 'Move back / forward'],
]);

export const actionLabel = ({ id, label }: BoundAction): string => label || (MOVE_LABELS.get(id) ?? id);

/** Cached, because profiles are read several times per frame and bindings rarely change. */
const cache = new WeakMap<
  InputProfile,
  { readonly preferences: BindingPreferences | undefined; readonly actions: readonly BoundAction[] }
>();

/** All actions of a profile with the player's bindings, in profile order. */
export function boundActions(
  profile: InputProfile,
  preferences?: BindingPreferences,
): readonly BoundAction[] {
  const last = cache.get(profile);
  if (last && last.preferences === preferences) return last.actions;
  const actions = Object.entries(profile.actions).map(([id, action]) => ({
    ...bindingsFor(profile, id, action, preferences),
    id,
  }));
  cache.set(profile, { preferences, actions });
  return actions;
}

/** The input codes bound to an action. */
export const codesOf = (action: InputAction): readonly string[] =>
  action.type === 'button' ? action.keys : [...action.negative, ...action.positive];

/** The ids of the button actions bound to a code. */
export const actionsForKey = (
  profile: InputProfile,
  code: string,
  preferences?: BindingPreferences,
): readonly string[] =>
  boundActions(profile, preferences)
    .filter((action) => action.type === 'button' && action.keys.includes(code))
    .map(({ id }) => id);

/** An action's touch control in the given contexts. The movement stick has no action. */
export function touchFor(
  profile: InputProfile,
  id: string,
  preferences?: BindingPreferences,
  contexts: readonly TouchContext[] = [],
): TouchSpec {
  const own = Object.hasOwn(profile.actions, id) ? profile.actions[id]?.touch : undefined;
  let look: TouchSpec = { ...(Object.hasOwn(TOUCH_DEFAULTS, id) && TOUCH_DEFAULTS[id]), ...own };
  for (const context of contexts) look = { ...look, ...look.variants?.[context] };
  return { ...look, ...savedFor(profile.id, preferences)?.touch[id] };
}
