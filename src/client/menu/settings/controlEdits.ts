// The edits of the controls editor. Each returns new control preferences.
import type { TouchLayout } from '#content/definitions/input/inputBindings.ts';
import type { ControlPreferences, ProfileOverride, SavedBinding } from '../../settings/controlPreferences.ts';

function withEntry<Part extends keyof ProfileOverride>(
  controls: ControlPreferences,
  profile: string,
  part: Part,
  action: string,
  changes: ProfileOverride[Part][string],
): ControlPreferences {
  const own: ProfileOverride = controls.profiles[profile] ?? { bindings: {}, touch: {} };
  const changed = { ...own, [part]: { ...own[part], [action]: { ...own[part][action], ...changes } } };
  return { ...controls, profiles: { ...controls.profiles, [profile]: changed } };
}

export const withBinding = (
  controls: ControlPreferences,
  profile: string,
  action: string,
  binding: SavedBinding,
) => withEntry(controls, profile, 'bindings', action, binding);

export const withTouch = (
  controls: ControlPreferences,
  profile: string,
  action: string,
  layout: TouchLayout,
) => withEntry(controls, profile, 'touch', action, layout);

export function withoutProfile(controls: ControlPreferences, profile: string): ControlPreferences {
  const { [profile]: _removed, ...profiles } = controls.profiles;
  return { ...controls, profiles };
}
