// The values that a message carries, read from what somebody typed or a script handed in.
import type { Place } from './chatParty.ts';
import { cutText, quoted, textOf } from './plainText.ts';
import { isEntityId } from './publicValues.ts';
import { tokenize } from './typedLine.ts';
import type { ArgumentType, ChatArgument } from './vocabulary/messageArguments.ts';
import type { ChatMessageType } from './vocabulary/messageType.ts';

/** A value that can't be taken, in one sentence for whoever gave it. */
export class RefusedInput extends Error {}

export interface ReadOptions {
  /** The entity that an id names; without it nobody can be named. */
  readonly resolveEntity?: ((id: string) => unknown) | undefined;
}

export type ParsedArguments =
  | { readonly ok: true; readonly args: Readonly<Record<string, unknown>> }
  | { readonly ok: false; readonly error: string; readonly usage: string };

type Reader = (token: string, argument: ChatArgument, options: ReadOptions) => unknown;

/** Metres. */
export const FARTHEST = 1_000_000;

const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

const BOOLEAN: ReadonlyMap<string, boolean> = new Map([
  ['true', true],
  ['yes', true],
  ['on', true],
  ['false', false],
  ['no', false],
  ['off', false],
]);

export function refuseUnless(holds: boolean, reason: string): asserts holds {
  if (!holds) throw new RefusedInput(reason);
}

const decimal = (token: string): number => (DECIMAL.test(token.trim()) ? Number(token) : Number.NaN);

const readNumber: Reader = (token, { type, min, max }) => {
  const value = decimal(token);
  refuseUnless(Number.isFinite(value), 'enter a number');
  refuseUnless(type === 'number' || Number.isInteger(value), 'enter a whole number');
  refuseUnless(min === undefined || value >= min, `at least ${min}`);
  refuseUnless(max === undefined || value <= max, `at most ${max}`);
  return value;
};

const READERS: Readonly<Record<ArgumentType, Reader>> = {
  text(token, { maxLength = Infinity }) {
    const text = cutText(token, maxLength);
    refuseUnless(text.trim() !== '', 'enter some text');
    return text;
  },
  number: readNumber,
  integer: readNumber,
  boolean(token) {
    const value = BOOLEAN.get(token.toLowerCase());
    refuseUnless(value !== undefined, 'yes or no');
    return value;
  },
  choice(token, { choices = [] }) {
    const choice = choices.find((one) => one.toLowerCase() === token.toLowerCase());
    refuseUnless(choice !== undefined, `one of ${choices.join(', ')}`);
    return choice;
  },
  entity(token, _argument, { resolveEntity }) {
    refuseUnless(isEntityId(token), 'not a valid name or ID');
    const entity = resolveEntity?.(token);
    refuseUnless(entity !== undefined && entity !== null, `no one called ${quoted(token)} here`);
    return entity;
  },
  position(token): Place {
    const [x = Number.NaN, y = Number.NaN, z = Number.NaN, ...more] = token.split(',').map(decimal);
    const isNear = [x, y, z].every((way) => Math.abs(way) <= FARTHEST);
    refuseUnless(isNear && more.length === 0, 'a position like 10,0,-4');
    return { x, y, z };
  },
};

/** The value of one argument; throws what is wrong with it. */
export function parseArg(argument: ChatArgument, value: unknown, options: ReadOptions = {}): unknown {
  const read = Object.hasOwn(READERS, argument.type) ? READERS[argument.type] : undefined;
  try {
    refuseUnless(read !== undefined, 'unsupported argument type');
    return read(textOf(value), argument, options);
  } catch (failure) {
    if (!(failure instanceof RefusedInput)) throw failure;
    throw new RefusedInput(`${argument.label}: ${failure.message}`);
  }
}

/** All values of a command, from what was typed after it. */
export function parseArgs(type: ChatMessageType, rest: string, options: ReadOptions = {}): ParsedArguments {
  try {
    return { ok: true, args: readArgs(type.args, tokenize(rest), options) };
  } catch (failure) {
    if (!(failure instanceof RefusedInput)) throw failure;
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
    else refuseUnless(!argument.required, `${argument.label} is required`);
  }
  refuseUnless(tokens.length === 0, `Too many values: ${tokens.join(' ')}`);
  return Object.fromEntries(args);
}

/** How the command of a type is typed. */
export function usage({ command, label, args }: ChatMessageType): string {
  if (!command) return label;
  return [`/${command}`, ...args.map(({ name, required }) => (required ? `<${name}>` : `[${name}]`))].join(
    ' ',
  );
}
