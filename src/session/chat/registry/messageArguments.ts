/*
 * Turns the unchecked argument list of a message type into a frozen list of frozen definitions.
 * The list is checked first for its form and length, then each entry for its name and, in
 * chatArgument, for its type, limits and choices. The names seen so far are shared between
 * entries, and the first bad entry throws, so the caller gets the whole list or none.
 */
import { plainText } from '../message/plainText.ts';
import { boundedSetting } from './boundedSetting.ts';
import { isLocalId } from './chatIds.ts';

/**
 * One list serves both the ArgumentType union and the check at run time, so the two can't drift
 * apart.
 */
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

/** A validated argument definition of a message type. */
export interface ChatArgument {
  readonly name: string;
  readonly type: ArgumentType;
  readonly required: boolean;
  readonly label: string;
  /** Bounds for numeric arguments. */
  readonly min?: number;
  readonly max?: number;
  /** In characters; for text arguments. */
  readonly maxLength?: number;
  readonly choices?: readonly string[];
}

/** Author-supplied argument definition. */
export interface ArgumentSettings extends Partial<ChatArgument> {
  readonly name: string;
  readonly type: ArgumentType;
}

const MAX_ARGUMENTS = 8;
const MAX_CHOICES = 32;
const MAX_CHOICE_LENGTH = 32;
const MAX_LABEL_LENGTH = 48;
const MAX_TEXT_LENGTH = 240;
const DEFAULT_MAX_TEXT_LENGTH = 120;
const MAX_NUMBER_BOUND = 1_000_000_000;

/** Validates the argument definitions of a message type. */
export function messageArguments(typeId: string, declared: unknown = []): readonly ChatArgument[] {
  // A missing list is empty by default, while null is no array and throws. Eight entries pass,
  // nine don't.
  if (!Array.isArray(declared) || declared.length > MAX_ARGUMENTS) {
    throw new Error(`${typeId}: args must be a list of at most ${MAX_ARGUMENTS}`);
  }
  const names = new Set<string>();
  return Object.freeze(
    Array.from(declared, (settings: ArgumentSettings | undefined) => {
      // Array.from also visits holes in a sparse array, as undefined, so they fail here instead of
      // being passed over.
      const name = settings?.name;
      // Names on `Object.prototype` would always look like supplied arguments.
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
  if (type === 'choice' && !(Array.isArray(choices) && choices.length > 0 && choices.length <= MAX_CHOICES)) {
    throw new Error(`${typeId}: a choice arg lists 1–${MAX_CHOICES} choices`);
  }
  const min = boundedSetting(settings.min, `${typeId} min`, -MAX_NUMBER_BOUND, MAX_NUMBER_BOUND, undefined);
  const max = boundedSetting(settings.max, `${typeId} max`, -MAX_NUMBER_BOUND, MAX_NUMBER_BOUND, undefined);
  // Bounds left out add no key, while a bound of 0 stays, since the test is against undefined. An
  // argument is required unless its setting is exactly false, so null also means required.
  return {
    name,
    type,
    required: required !== false,
    label: plainText(label ?? name, MAX_LABEL_LENGTH),
    ...(min !== undefined && { min }),
    ...(max !== undefined && { max }),
    ...(type === 'text' && {
      maxLength: boundedSetting(
        settings.maxLength,
        `${typeId} maxLength`,
        1,
        MAX_TEXT_LENGTH,
        DEFAULT_MAX_TEXT_LENGTH,
      ),
    }),
    ...(type === 'choice' && {
      choices: Object.freeze((choices ?? []).map((choice) => plainText(choice, MAX_CHOICE_LENGTH))),
    }),
  };
}
