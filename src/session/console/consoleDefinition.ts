// How a console command is declared, and what is kept of it.
import { isWithin } from '#core/checks.ts';
import { freezeData, isRecord } from '#core/plainData.ts';
import type { HandlerContext } from './consoleContext.ts';
import { PERMISSIONS, type Permission } from './permission.ts';

const ARGUMENT_TYPES = ['string', 'number', 'integer', 'boolean', 'enum'] as const;
export type ConsoleArgumentType = (typeof ARGUMENT_TYPES)[number];

export interface ConsoleArgument {
  /** The key of the value that the handler receives. */
  readonly name: string;
  readonly type: ConsoleArgumentType;
  /** Of an enum. */
  readonly values?: readonly string[];
  /** Of numbers, both ends allowed. */
  readonly min?: number;
  readonly max?: number;
  readonly optional?: boolean;
  /** What an optional argument is when nobody gives it. */
  readonly default?: unknown;
  /** Characters of a text; 240 when missing. */
  readonly maxLength?: number;
}

/**
 * Runs a command. What it answers is shown, besides its replies. A method, so that a handler may name the types of its
 * arguments, which arrive as they are declared.
 */
export type ConsoleHandler = {
  handle(context: HandlerContext, args: Readonly<Record<string, unknown>>): unknown;
}['handle'];

/** What an author says of a command. */
export interface ConsoleDefinition {
  readonly description?: string;
  /** The id when missing. */
  readonly usage?: string;
  readonly permission?: Permission;
  /** Required ones go before optional ones. */
  readonly args?: readonly ConsoleArgument[];
  /** The handler, or the name of a method of the running mode. */
  readonly run: ConsoleHandler | string;
}

export interface ConsoleCommand extends Required<ConsoleDefinition> {
  readonly owner: string;
}

const LONGEST_DESCRIPTION = 300;
const LONGEST_USAGE = 200;
const LONGEST_CHOICE = 64;
const MOST_ARGUMENTS = 12;
const METHOD = /^[A-Za-z][A-Za-z0-9_]{0,63}$/;
/** Names that lead out of the mode and into the script engine. */
const MACHINERY: readonly unknown[] = ['constructor', 'prototype', '__proto__'];
const ARGUMENT_NAME = /^[A-Za-z][A-Za-z0-9_]{0,31}$/;

const isText = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length <= longest;

const isHandler = (run: unknown): run is ConsoleDefinition['run'] =>
  typeof run === 'function' || (typeof run === 'string' && METHOD.test(run) && !MACHINERY.includes(run));

/** The command that an author declares; throws the first problem. */
export function consoleCommand(id: string, definition: unknown, owner: string): ConsoleCommand {
  const given = isRecord(definition) ? definition : {};
  const { run, description = '', usage = id, permission = 'player', args = [] } = given;
  if (
    !isHandler(run) ||
    !isText(description, LONGEST_DESCRIPTION) ||
    !isText(usage, LONGEST_USAGE) ||
    !PERMISSIONS.includes(permission as Permission) ||
    !Array.isArray(args) ||
    args.length > MOST_ARGUMENTS
  ) {
    throw new Error(`Invalid console definition: ${id}`);
  }
  return Object.freeze({
    owner,
    description,
    usage,
    permission: permission as Permission,
    args: consoleArguments(id, args),
    run,
  });
}

function consoleArguments(id: string, given: readonly unknown[]): readonly ConsoleArgument[] {
  const args: ConsoleArgument[] = [];
  for (const argument of given) {
    if (!isArgument(argument) || args.some(({ name }) => name === argument.name)) {
      throw new Error(`Invalid console argument: ${id}`);
    }
    if (!argument.optional && args.at(-1)?.optional) {
      throw new Error('Required console arguments must precede optional ones');
    }
    args.push(freezeData(structuredClone(argument)));
  }
  return Object.freeze(args);
}

function isArgument(given: unknown): given is ConsoleArgument {
  if (!isRecord(given)) return false;
  const { name, type, values, min, max, maxLength } = given;
  return (
    typeof name === 'string' &&
    ARGUMENT_NAME.test(name) &&
    ARGUMENT_TYPES.includes(type as ConsoleArgumentType) &&
    (type !== 'enum' || isChoice(values)) &&
    [min, max].every((bound) => bound === undefined || Number.isFinite(bound)) &&
    (maxLength === undefined || isWithin(maxLength, 0, Infinity))
  );
}

const isChoice = (values: unknown): boolean =>
  Array.isArray(values) && values.length > 0 && values.every((value) => isText(value, LONGEST_CHOICE));
