import type { CleanUp } from '#core/disposal.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { cutText } from '#session/chat/plainText.ts';
import type { ConsoleContext, HandlerContext } from './consoleContext.ts';
import {
  type ConsoleCommand,
  type ConsoleDefinition,
  type ConsoleHandler,
  consoleCommand,
} from './consoleDefinition.ts';
import { levelOf } from './permission.ts';
import { readArguments } from './readArguments.ts';
import { tokenize } from './tokenize.ts';

/** Owns the commands that every console has. Those of packages and modes have a point in their ids. */
export const ENGINE = 'engine';

export interface ConsoleCommandInfo
  extends Pick<ConsoleCommand, 'description' | 'usage' | 'permission' | 'args'> {
  readonly id: string;
  /** Whether it may be run in the context of the listing. */
  readonly allowed: boolean;
}

export interface ConsoleResult {
  readonly ok: boolean;
  /** What was replied; why it failed comes last. */
  readonly lines: readonly string[];
  /** A server's answer to who asks for its commands. */
  readonly commands?: readonly ConsoleCommandInfo[];
}

type Rights = Pick<ConsoleContext, 'permission' | 'remote'>;

const ID = /^[a-z][a-z0-9_.-]{0,63}$/;
const MOST_LINES = 60;
const LONGEST_LINE = 500;

/** The commands of one world's console. */
export class ConsoleRegistry implements Restorable {
  readonly commands = new Map<string, ConsoleCommand>();

  define(id: string, definition: ConsoleDefinition, owner = ENGINE): string {
    const isNew = typeof id === 'string' && ID.test(id) && !this.commands.has(id);
    if (!isNew || (owner !== ENGINE && !id.includes('.'))) {
      throw new Error(`Console command needs a unique namespaced ID: ${id}`);
    }
    this.commands.set(id, consoleCommand(id, definition, owner));
    return id;
  }

  capture(): CleanUp {
    return captureGrowth(this.commands);
  }

  /** The commands that there are in a context, by their ids. Those of a mode exist while it runs. */
  available(context: Pick<ConsoleContext, 'modeId'>): [id: string, command: ConsoleCommand][] {
    return [...this.commands].filter(([, command]) => isAvailable(command, context));
  }

  list(context: Rights & Pick<ConsoleContext, 'modeId'>): ConsoleCommandInfo[] {
    return this.available(context)
      .map(([id, command]) => {
        const { description, usage, permission, args } = command;
        const allowed = isAllowed(command, context);
        return { id, description, usage, permission, args: structuredClone(args), allowed };
      })
      .sort((a, b) => a.id.localeCompare(b.id));
  }

  /** Runs a line, and never throws. `mode` is the running one, whose methods commands may name. */
  execute(line: unknown, context: ConsoleContext, { mode }: { readonly mode?: object } = {}): ConsoleResult {
    const lines: string[] = [];
    const reply = (value: unknown): void => {
      if (lines.length < MOST_LINES) lines.push(cutText(String(value ?? ''), LONGEST_LINE));
    };
    try {
      const [id, ...words] = tokenize(line);
      if (id !== undefined) this.#run(id, words, context, mode, reply);
      return { ok: true, lines };
    } catch (failure) {
      reply(reasonOf(failure));
      return { ok: false, lines };
    }
  }

  #run(
    id: string,
    words: readonly string[],
    context: ConsoleContext,
    mode: object | undefined,
    reply: HandlerContext['reply'],
  ): void {
    const command = this.commands.get(id);
    if (!command || !isAvailable(command, context)) throw new Error('Unknown command. Use help or find.');
    const { permission, owner } = command;
    if (!isAllowed(command, context)) {
      const where = permission === 'developer' ? ' in local play' : '';
      throw new Error(`Requires ${permission} permission${where}`);
    }
    const args = readArguments(command, words);
    const { host, ...shared } = context;
    const handle = handlerOf(command, mode);
    const result = handle(Object.freeze({ ...shared, ...(owner === ENGINE && { host }), reply }), args);
    if (isPromise(result)) {
      // Nobody waits for it: its failure must not end the program.
      result.then(undefined, () => {});
      throw new Error('Console handlers must be synchronous');
    }
    if (result !== undefined) reply(typeof result === 'object' ? JSON.stringify(result) : result);
  }
}

const isAvailable = ({ owner }: ConsoleCommand, { modeId }: Pick<ConsoleContext, 'modeId'>): boolean =>
  !owner.startsWith('mode.') || owner === `mode.${modeId?.toLowerCase()}`;

const isAllowed = ({ permission }: ConsoleCommand, context: Rights): boolean =>
  levelOf(context.permission) >= levelOf(permission) && !(context.remote && permission === 'developer');

function handlerOf({ run }: ConsoleCommand, mode: object | undefined): ConsoleHandler {
  if (typeof run === 'function') return run;
  const method = (mode as Record<string, unknown> | undefined)?.[run];
  if (typeof method !== 'function') throw new Error('Console handler is unavailable');
  return method.bind(mode) as ConsoleHandler;
}

const isPromise = (value: unknown): value is PromiseLike<unknown> =>
  typeof (value as { then?: unknown } | null | undefined)?.then === 'function';
