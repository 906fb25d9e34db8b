// Console command definitions and their validation.
import { isWithin } from '#core/checks.ts';
import { fieldsOf, freezeData, recordKeys } from '#core/plainData.ts';
import type { ScriptData } from '#core/scriptValue.ts';
import type { HandlerContext } from './consoleContext.ts';
import { PERMISSIONS, type Permission } from './permission.ts';

const ARGUMENT_TYPES = ['string', 'number', 'integer', 'boolean', 'enum'] as const;
type ConsoleArgumentType = (typeof ARGUMENT_TYPES)[number];

export interface ConsoleArgument {
  /** Key in the handler's `args`. */
  readonly name: string;
  readonly type: ConsoleArgumentType;
  /** Allowed values of an enum. */
  readonly values?: readonly string[];
  /** The smallest number. */
  readonly min?: number;
  /** The largest number. */
  readonly max?: number;
  readonly optional?: boolean;
  /** Value of an omitted optional argument. */
  readonly default?: unknown;
  /** Maximum length of a string; defaults to 240. */
  readonly maxLength?: number;
}

/**
 * Runs a command; a return value is printed after its replies. Declared as a method (bivariant parameters), so that a
 * handler can narrow `args` to its declared argument types, and the context to what its world has.
 */
export type ConsoleHandler<Context = HandlerContext> = {
  handle(context: Context, args: Readonly<ScriptData>): unknown;
}['handle'];

/** Author-supplied command definition. */
export interface ConsoleDefinition<Context = HandlerContext> {
  /** What `help` says. */
  readonly description?: string;
  /** How to write it, such as "heal <name> [points]"; defaults to the id and the names of the arguments. */
  readonly usage?: string;
  /**
   * Who may run it: anyone in the game, only admins of the server, or only the person at the machine that runs the
   * round. Defaults to "player".
   */
  readonly permission?: Permission;
  /** Required arguments must precede optional ones. */
  readonly args?: readonly ConsoleArgument[];
  /** The handler, or the name of a method of the running mode. */
  readonly run: ConsoleHandler<Context> | string;
}

export const CONSOLE_FIELDS = recordKeys<keyof ConsoleDefinition>({
  description: true,
  usage: true,
  permission: true,
  args: true,
  run: true,
});

export interface ConsoleCommand extends Required<ConsoleDefinition> {
  readonly owner: string;
}

const MAX_DESCRIPTION_LENGTH = 300;
const MAX_USAGE_LENGTH = 200;
const MAX_CHOICE_LENGTH = 64;
const MAX_ARGUMENTS = 12;
const METHOD = /^[A-Za-z][A-Za-z0-9_]{0,63}$/;
/** These would reach JavaScript internals instead of a mode method. */
const FORBIDDEN_METHODS: readonly unknown[] = ['constructor', 'prototype', '__proto__'];
const ARGUMENT_NAME = /^[A-Za-z][A-Za-z0-9_]{0,31}$/;

const isText = (value: unknown, maxLength: number): value is string =>
  typeof value === 'string' && value.length <= maxLength;

const isHandler = (run: unknown): run is ConsoleDefinition['run'] =>
  typeof run === 'function' ||
  (typeof run === 'string' && METHOD.test(run) && !FORBIDDEN_METHODS.includes(run));

/** Validates a definition and builds the command. Throws on the first error. */
export function consoleCommand(id: string, definition: unknown, owner: string): ConsoleCommand {
  const given = fieldsOf(definition);
  const { run, description = '', usage = '', permission = 'player', args = [] } = given;
  if (
    !isHandler(run) ||
    !isText(description, MAX_DESCRIPTION_LENGTH) ||
    !isText(usage, MAX_USAGE_LENGTH) ||
    !PERMISSIONS.includes(permission as Permission) ||
    !Array.isArray(args) ||
    args.length > MAX_ARGUMENTS
  ) {
    const cause = isHandler(run) ? undefined : 'run must be a function';
    throw new Error(`Invalid console definition: ${id}`, { cause });
  }
  const checked = consoleArguments(id, args);
  const words = checked.map(({ name, optional }) => (optional ? `[${name}]` : `<${name}>`));
  return Object.freeze({
    owner,
    description,
    usage: usage || [id, ...words].join(' '),
    permission: permission as Permission,
    args: checked,
    run: typeof run === 'function' ? run.bind(given) : run,
  });
}

function consoleArguments(id: string, given: readonly unknown[]): readonly ConsoleArgument[] {
  const args: ConsoleArgument[] = [];
  for (const [index, value] of given.entries()) {
    const argument = value as ConsoleArgument;
    const isTaken = args.some(({ name }) => name === fieldsOf(argument).name);
    const problem = argumentProblem(argument) ?? (isTaken ? 'its name is taken' : undefined);
    if (problem !== undefined) {
      throw new Error(`Invalid console argument: ${id}`, { cause: `args[${index}]: ${problem}` });
    }
    if (!argument.optional && args.at(-1)?.optional) {
      throw new Error('Required console arguments must precede optional ones');
    }
    args.push(freezeData(structuredClone(argument)));
  }
  return Object.freeze(args);
}

function argumentProblem(given: unknown): string | undefined {
  const { name, type, values, min, max, maxLength } = fieldsOf(given);
  const rules: readonly (readonly [holds: boolean, problem: string])[] = [
    [typeof name === 'string' && ARGUMENT_NAME.test(name), 'name must be a word'],
    [ARGUMENT_TYPES.includes(type as ConsoleArgumentType), `type must be ${ARGUMENT_TYPES.join(', ')}`],
    [type !== 'enum' || isChoice(values), 'an enum needs values'],
    [
      [min, max].every((bound) => bound === undefined || Number.isFinite(bound)),
      'min and max must be numbers',
    ],
    [maxLength === undefined || isWithin(maxLength, 0, Infinity), 'maxLength must be a number'],
  ];
  return rules.find(([holds]) => !holds)?.[1];
}

const isChoice = (values: unknown): boolean =>
  Array.isArray(values) && values.length > 0 && values.every((value) => isText(value, MAX_CHOICE_LENGTH));
