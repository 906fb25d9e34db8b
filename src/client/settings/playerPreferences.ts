// The player's choices in each mode, saved on this device as the defaults for the next session.
import {
  isFieldId,
  type PlayerChoice,
  type PlayerChoices,
} from '#content/definitions/session/playerFields.ts';
import { isFiniteNumber } from '#core/checks.ts';
import { isRecord, ownValue } from '#core/plainData.ts';
import { STORAGE_PREFIX, save } from './storage.ts';

const KEY = `${STORAGE_PREFIX}playerPreferences.v1`;
/** Older versions saved only the team choice, under this key. */
const LEGACY_KEY = `${STORAGE_PREFIX}teamChoice.v1`;
const MAX_CHOICES = 32;
const MAX_LEGACY_MODES = 128;

type ChoiceStorage = Pick<Storage, 'getItem' | 'setItem'>;
type Saved = Record<string, unknown> & { readonly modes: Readonly<Record<string, unknown>> };

const isChoice = (value: unknown): value is PlayerChoice =>
  typeof value === 'boolean' || isFiniteNumber(value) || (typeof value === 'string' && value.length <= 128);

/** The valid entries of a mode's saved choices. */
function choicesIn(value: unknown): PlayerChoices {
  if (!isRecord(value)) return {};
  const valid = Object.entries(value).filter(
    (entry): entry is [string, PlayerChoice] => isFieldId(entry[0]) && isChoice(entry[1]),
  );
  return Object.fromEntries(valid.slice(0, MAX_CHOICES));
}

function readAll(storage?: ChoiceStorage): Saved {
  try {
    const store = storage ?? localStorage;
    const read = (key: string): unknown => JSON.parse(store.getItem(key) ?? 'null');
    const saved = read(KEY);
    if (isRecord(saved) && isRecord(saved.modes)) return saved as Saved;
    const migrated = { modes: legacyChoices(read(LEGACY_KEY)) };
    store.setItem(KEY, JSON.stringify(migrated));
    return migrated;
  } catch {
    return { modes: {} };
  }
}

function legacyChoices(former: unknown): Record<string, PlayerChoices> {
  if (!isRecord(former) || !isRecord(former.modes)) return {};
  const modes = Object.entries(former.modes).slice(0, MAX_LEGACY_MODES);
  return Object.fromEntries(
    modes.filter(([mode]) => isFieldId(mode)).map(([mode, choices]) => [mode, choicesIn(choices)]),
  );
}

const choicesOf = ({ modes }: Saved, mode: string): PlayerChoices => choicesIn(ownValue(modes, mode));

export const savedPlayerPreferences = (mode: unknown, storage?: ChoiceStorage): PlayerChoices =>
  isFieldId(mode) ? choicesOf(readAll(storage), mode) : {};

/** Merges changes into a mode's saved choices and returns the result, even if storage is unavailable. */
export function rememberPlayerPreferences(
  mode: unknown,
  changes: unknown,
  storage?: ChoiceStorage,
): PlayerChoices {
  if (!isFieldId(mode)) throw new Error('Player preferences need a mode ID');
  if (!isRecord(changes) || Object.keys(changes).length > MAX_CHOICES) {
    throw new Error(`Player preferences need up to ${MAX_CHOICES} scalar fields`);
  }
  for (const [id, value] of Object.entries(changes)) {
    if (!isFieldId(id) || !isChoice(value)) throw new Error(`Invalid player preference: ${id}`);
  }
  const saved = readAll(storage);
  const choices = choicesIn({ ...choicesOf(saved, mode), ...changes });
  save(KEY, { ...saved, modes: { ...saved.modes, [mode]: choices } }, storage);
  return choices;
}
