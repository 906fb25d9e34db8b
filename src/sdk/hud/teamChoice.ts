// A mode's saved side and class, for packages that predate `playerFields`.
import type { PlayerChoices } from '#content/definitions/session/playerFields.ts';

const MEMBERS = ['team', 'class'] as const;

/** The player's saved choices, by mode id. */
export interface ChoiceStore {
  saved(modeId: string | undefined): PlayerChoices;
  remember(modeId: string, changes: object): unknown;
}

/** Undefined in a host without a player, such as the server. */
let store: ChoiceStore | undefined;
let lastModeId: string | undefined;

/** A window calls this before it loads packages. */
export function setTeamChoiceStore(choices: ChoiceStore): void {
  store = choices;
}

/**
 * Without a mode id, returns the choice of the mode that was last remembered.
 * @deprecated Use a HUD panel's `view.preferences`.
 */
export function savedTeamChoice(modeId = lastModeId): PlayerChoices {
  const saved = Object.entries(store?.saved(modeId) ?? {});
  return Object.fromEntries(saved.filter(([id]) => MEMBERS.some((member) => member === id)));
}

/** @deprecated Use a HUD panel's `view.rememberPreferences`. */
export function rememberTeamChoice(
  modeId: string | undefined,
  choice: Readonly<Record<string, unknown>> = {},
): void {
  if (!modeId) return;
  lastModeId = modeId;
  const texts = MEMBERS.filter((id) => typeof choice[id] === 'string');
  store?.remember(modeId, Object.fromEntries(texts.map((id) => [id, choice[id]])));
}
