import type { ConsoleArgument, ConsoleCommand } from './consoleDefinition.ts';

const DEFAULT_MAX_LENGTH = 240;

/** Parses and validates a command's arguments. Throws on the first invalid one. */
export function readArguments(
  { args, usage }: ConsoleCommand,
  words: readonly string[],
): Readonly<Record<string, unknown>> {
  const required = args.filter(({ optional }) => !optional).length;
  if (words.length < required || words.length > args.length) throw new Error(`Usage: ${usage}`);
  const values = Object.create(null) as Record<string, unknown>;
  for (const [index, argument] of args.entries()) {
    const word = words[index];
    if (word !== undefined) values[argument.name] = readValue(argument, word, usage);
    // Cloned, so that a handler can't mutate the default.
    else if (argument.default !== undefined) values[argument.name] = structuredClone(argument.default);
  }
  return Object.freeze(values);
}

function readValue(argument: ConsoleArgument, word: string, usage: string): unknown {
  const { name, type, values = [], maxLength = DEFAULT_MAX_LENGTH } = argument;
  switch (type) {
    case 'number':
    case 'integer': {
      const value = readNumber(argument, word);
      if (value === undefined) throw new Error(`${name} is out of range. Usage: ${usage}`);
      return value;
    }
    case 'boolean':
      if (['true', 'on', '1'].includes(word)) return true;
      if (['false', 'off', '0'].includes(word)) return false;
      throw new Error(`${name} needs on/off`);
    case 'enum':
      if (!values.includes(word)) throw new Error(`${name} must be ${values.join(', ')}`);
      break;
    default:
  }
  if (word.length > maxLength) throw new Error(`${name} is too long`);
  return word;
}

function readNumber(argument: ConsoleArgument, word: string): number | undefined {
  const { type, min = -Infinity, max = Infinity } = argument;
  const value = word.trim() === '' ? Number.NaN : Number(word);
  const isKind = type === 'integer' ? Number.isInteger(value) : Number.isFinite(value);
  return isKind && value >= min && value <= max ? value : undefined;
}
