// Parses and validates message arguments, whether typed by a player or passed by a script.
import { ownValue } from '#core/plainData.ts';
import type { Vector3Like } from '#core/vector.ts';
import { quoted, scalarText, truncateText } from '../message/plainText.ts';
import { isEntityId } from '../message/publicValues.ts';
import type { ArgumentType, ChatArgument } from '../registry/messageArguments.ts';
import type { ChatMessageType } from '../registry/messageType.ts';
import { tokenize } from './typedLine.ts';

/** A validation error whose message is shown to the sender. */
export class ChatInputError extends Error {}

export interface ReadOptions {
  /** Resolves an entity id. Without it, every entity argument is rejected. */
  readonly resolveEntity?: ((id: string) => unknown) | undefined;
}

type ParsedArguments =
  | { readonly ok: true; readonly args: Readonly<Record<string, unknown>> }
  | { readonly ok: false; readonly error: string; readonly usage: string };

type Reader = (token: string, argument: ChatArgument, options: ReadOptions) => unknown;

/** Limit on each coordinate of a position, in metres. */
export const MAX_COORDINATE = 1_000_000;

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

const BOOLEAN: ReadonlyMap<string, boolean> = new Map([
  ['true', true],
  ['yes', true],
  ['on', true],
  ['false', false],
  ['no', false],
  ['off', false],
]);

export function assertInput(holds: boolean, reason: string): asserts holds {
  if (!holds) throw new ChatInputError(reason);
}

const decimal = (token: string): number => (DECIMAL.test(token.trim()) ? Number(token) : Number.NaN);

const readNumber: Reader = (token, { type, min, max }) => {
  const value = decimal(token);
  assertInput(Number.isFinite(value), 'enter a number');
  assertInput(type === 'number' || Number.isInteger(value), 'enter a whole number');
  assertInput(min === undefined || value >= min, `at least ${min}`);
  assertInput(max === undefined || value <= max, `at most ${max}`);
  return value;
};

const READERS: Readonly<Record<ArgumentType, Reader>> = {
  text(token, { maxLength = Infinity }) {
    const text = truncateText(token, maxLength);
    assertInput(text.trim() !== '', 'enter some text');
    return text;
  },
  number: readNumber,
  integer: readNumber,
  boolean(token) {
    const value = BOOLEAN.get(token.toLowerCase());
    assertInput(value !== undefined, 'yes or no');
    return value;
  },
  choice(token, { choices = [] }) {
    const choice = choices.find((one) => one.toLowerCase() === token.toLowerCase());
    assertInput(choice !== undefined, `one of ${choices.join(', ')}`);
    return choice;
  },
  entity(token, _argument, { resolveEntity }) {
    assertInput(isEntityId(token), 'not a valid name or ID');
    const entity = resolveEntity?.(token);
    assertInput(entity !== undefined && entity !== null, `no one called ${quoted(token)} here`);
    return entity;
  },
  position(token): Vector3Like {
    const [x = Number.NaN, y = Number.NaN, z = Number.NaN, ...more] = token.split(',').map(decimal);
    const isNear = [x, y, z].every((coordinate) => Math.abs(coordinate) <= MAX_COORDINATE);
    assertInput(isNear && more.length === 0, 'a position like 10,0,-4');
    return { x, y, z };
  },
};

/** Parses one argument. Throws a `ChatInputError` if it is invalid. */
export function parseArg(argument: ChatArgument, value: unknown, options: ReadOptions = {}): unknown {
  const read = ownValue(READERS, argument.type);
  try {
    assertInput(read !== undefined, 'unsupported argument type');
    return read(scalarText(value), argument, options);
  } catch (failure) {
    if (!(failure instanceof ChatInputError)) throw failure;
    throw new ChatInputError(`${argument.label}: ${failure.message}`);
  }
}

/** Parses all arguments of a slash command from the text after its name. */
export function parseArgs(type: ChatMessageType, rest: string, options: ReadOptions = {}): ParsedArguments {
  try {
    return { ok: true, args: readArgs(type.args, tokenize(rest), options) };
  } catch (failure) {
    if (!(failure instanceof ChatInputError)) throw failure;
    return { ok: false, error: failure.message, usage: usage(type) };
  }
}

function readArgs(
  declared: readonly ChatArgument[],
  tokens: string[],
  options: ReadOptions,
): Record<string, unknown> {
  const args: [name: string, value: unknown][] = [];
  for (const argument of declared) {
    const takesAll = argument.type === 'text' && argument === declared.at(-1);
    const token = takesAll ? tokens.splice(0).join(' ') : tokens.shift();
    if (token) args.push([argument.name, parseArg(argument, token, options)]);
    else assertInput(!argument.required, `${argument.label} is required`);
  }
  assertInput(tokens.length === 0, `Too many values: ${tokens.join(' ')}`);
  return Object.fromEntries(args);
}

/** The usage string of a message type's slash command. */
export function usage({ command, label, args }: ChatMessageType): string {
  if (!command) return label;
  return [`/${command}`, ...args.map(({ name, required }) => (required ? `<${name}>` : `[${name}]`))].join(
    ' ',
  );
}
