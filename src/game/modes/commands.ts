// Commands that participants can send to a mode. The mode class declares them as data, so that a request from any
// source is fully validated before mode code runs.
import { isWithin } from '#core/checks.ts';
import { isPlainRecord, isRecord, ownValue } from '#core/plainData.ts';
import type { Participant } from '../world/participant.ts';

interface ArgumentRules {
  readonly id: object;
  readonly boolean: object;
  /** Length in UTF-16 code units; default 200. */
  readonly string: { readonly max?: number };
  readonly integer: { readonly min?: number; readonly max?: number };
  readonly number: { readonly min?: number; readonly max?: number };
  readonly enum: { readonly values: readonly unknown[] };
  /** A record whose keys are all optional. */
  readonly options: { readonly keys: Readonly<Record<string, ArgumentType>> };
}
type ArgumentRecord = { [Type in keyof ArgumentRules]: { readonly type: Type } & ArgumentRules[Type] };

/** The type of a command argument: a bare type name, or a record with constraints. */
export type ArgumentType =
  Exclude<keyof ArgumentRules, 'enum' | 'options'> | ArgumentRecord[keyof ArgumentRules];

export interface ModeCommandSpec {
  /** Name of the handler method, which is called with the participant and the arguments. */
  readonly run: string;
  /** The types of the arguments, by name or with limits. */
  readonly args?: readonly ArgumentType[];
}

export type ModeCommands = Readonly<Record<string, ModeCommandSpec>>;

interface CommandedMode {
  readonly world: { readonly participants: readonly Participant[] };
}

/** Default bound, positive and negative, of numeric arguments. */
const MAX_MAGNITUDE = 1_000_000_000;
const MAX_TEXT_LENGTH = 200;

/** Yields each own `commands` table up the class hierarchy, most derived first. */
function* declarations(modeClass: object): Generator<ModeCommands> {
  for (let at: unknown = modeClass; typeof at === 'function'; at = Object.getPrototypeOf(at)) {
    const { commands } = at as { commands?: unknown };
    if (Object.hasOwn(at, 'commands') && isRecord(commands)) yield commands as ModeCommands;
  }
}

/** Looks up a command; the most derived class wins. */
export function commandSpec(modeClass: object, name: string): ModeCommandSpec | undefined {
  for (const commands of declarations(modeClass)) if (Object.hasOwn(commands, name)) return commands[name];
  return undefined;
}

/** The names of all commands that a class accepts, including inherited ones. */
export const commandNames = (modeClass: object): string[] => [
  ...new Set([...declarations(modeClass)].flatMap(Object.keys)),
];

/** Throws if the value doesn't match the type. */
export function checkArgument(type: ArgumentType, value: unknown, commandName: string): void {
  const rule = typeof type === 'string' ? { type } : type;
  if (!accepts(rule as ArgumentRecord[keyof ArgumentRules], value, commandName)) {
    throw new Error(`Bad argument for ${commandName}`);
  }
}

function accepts(rule: ArgumentRecord[keyof ArgumentRules], value: unknown, name: string): boolean {
  switch (rule.type) {
    case 'id':
      return typeof value === 'string' && /^[\w.:-]{1,64}$/.test(value);
    case 'string':
      return typeof value === 'string' && value.length <= (rule.max ?? MAX_TEXT_LENGTH);
    case 'integer':
      return (
        Number.isInteger(value) && isWithin(value, rule.min ?? -MAX_MAGNITUDE, rule.max ?? MAX_MAGNITUDE)
      );
    case 'number':
      return isWithin(value, rule.min ?? -MAX_MAGNITUDE, rule.max ?? MAX_MAGNITUDE) && Number.isFinite(value);
    case 'boolean':
      return typeof value === 'boolean';
    case 'enum':
      return rule.values.includes(value);
    case 'options':
      return isPlainRecord(value) && Object.keys(value).every((key) => hasOption(rule, value, key, name));
    default:
      throw new Error(`Command ${name} declares an unknown argument type`);
  }
}

function hasOption(
  { keys }: ArgumentRules['options'],
  value: Record<string, unknown>,
  key: string,
  name: string,
): boolean {
  const type = ownValue(keys, key);
  if (type === undefined) return false;
  checkArgument(type, value[key], name);
  return true;
}

/** Validates the sender, command name and arguments, then calls the mode's handler. */
export function runCommand(
  mode: CommandedMode,
  participant: Participant,
  name: string,
  args: readonly unknown[],
): unknown {
  const spec = commandSpec(mode.constructor, name);
  if (!spec) throw new Error(`Unknown command: ${name}`);
  if (!mode.world.participants.includes(participant)) {
    throw new Error('Commands need a participant in this session');
  }
  const { run, args: types = [] } = spec;
  if (!Array.isArray(args) || args.length !== types.length) {
    throw new Error(`${name} takes ${types.length} argument(s)`);
  }
  for (const [index, type] of types.entries()) checkArgument(type, args[index], name);
  const method: unknown = (mode as unknown as Record<string, unknown>)[run];
  if (typeof method !== 'function') throw new Error(`Command ${name} has nothing to run`);
  return method.call(mode, participant, ...args);
}
