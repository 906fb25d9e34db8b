/*
 * Checks what an author declares as arguments and returns frozen definitions in the same order.
 * messageArguments looks after the list as a whole, its length and the uniqueness of names;
 * chatArgument then builds one definition from known fields, so other fields of the input are left
 * behind. The errors thrown here begin with the id of the message type.
 */
import { plainText } from '../plainText.ts';
import { boundedSetting } from './boundedSetting.ts';
import { isLocalId } from './chatIds.ts';

export const ARG_TYPES = Object.freeze([
  'text',
  'number',
  'integer',
  'boolean',
  'choice',
  'entity',
  'position',
] as const);

export type ArgumentType = (typeof ARG_TYPES)[number];

/** One value that messages of a type carry. */
export interface ChatArgument {
  readonly name: string;
  readonly type: ArgumentType;
  readonly required: boolean;
  readonly label: string;
  /** Of numbers. */
  readonly min?: number;
  readonly max?: number;
  /** Characters, of texts. */
  readonly maxLength?: number;
  readonly choices?: readonly string[];
}

/** What an author says of an argument. */
export interface ArgumentSettings extends Partial<ChatArgument> {
  readonly name: string;
  readonly type: ArgumentType;
}

const MOST = 8;
const MOST_CHOICES = 32;
const LONGEST_CHOICE = 32;
const LONGEST_LABEL = 48;
const LONGEST_TEXT = 240;
const USUAL_TEXT = 120;
const LARGEST = 1_000_000_000;

/** The arguments that an author declares for the messages of a type. */
export function messageArguments(typeId: string, declared: unknown = []): readonly ChatArgument[] {
  if (!Array.isArray(declared) || declared.length > MOST) {
    throw new Error(`${typeId}: args must be a list of at most ${MOST}`);
  }
  const names = new Set<string>();
  return Object.freeze(
    Array.from(declared, (settings: ArgumentSettings | undefined) => {
      // The optional access lets null and undefined entries reach the check below, which reports
      // them like a bad name.
      const name = settings?.name;
      // What every record has by itself can't be told from an argument that was given.
      if (!settings || !isLocalId(name) || names.has(name) || name in Object.prototype) {
        throw new Error(`${typeId}: each arg needs a unique name`);
      }
      names.add(name);
      return Object.freeze(chatArgument(typeId, name, settings));
    }),
  );
}

function chatArgument(typeId: string, name: string, settings: ArgumentSettings): ChatArgument {
  const { type, required, label, choices } = settings;
  if (!ARG_TYPES.includes(type)) {
    throw new Error(`${typeId}: arg type must be ${ARG_TYPES.join(', ')}`);
  }
  // Only a choice argument needs this list: one to 32 entries pass, none or 33 throw.
  if (
    type === 'choice' &&
    !(Array.isArray(choices) && choices.length > 0 && choices.length <= MOST_CHOICES)
  ) {
    throw new Error(`${typeId}: a choice arg lists 1–${MOST_CHOICES} choices`);
  }
  // The name given here goes into the error: for type "race.bid", a max of 2,000,000,000 throws
  // "race.bid max must be -1000000000–1000000000".
  const min = boundedSetting(settings.min, `${typeId} min`, -LARGEST, LARGEST, undefined);
  const max = boundedSetting(settings.max, `${typeId} max`, -LARGEST, LARGEST, undefined);
  // Spreading false adds nothing, so a key is present just where it applies. A text without
  // maxLength gets 120; a number argument gets no maxLength even if one was given.
  return {
    name,
    type,
    required: required !== false,
    label: plainText(label ?? name, LONGEST_LABEL),
    ...(min !== undefined && { min }),
    ...(max !== undefined && { max }),
    ...(type === 'text' && {
      maxLength: boundedSetting(settings.maxLength, `${typeId} maxLength`, 1, LONGEST_TEXT, USUAL_TEXT),
    }),
    ...(type === 'choice' && {
      choices: Object.freeze((choices ?? []).map((choice) => plainText(choice, LONGEST_CHOICE))),
    }),
  };
}
