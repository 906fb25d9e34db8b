import type { CleanUp } from '#core/disposal.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { assertSendable } from '#core/sendable.ts';
import { truncateText } from '../chat/message/plainText.ts';
import { type ConsoleContext, type HandlerContext, MAX_OUTPUT_LINES } from './consoleContext.ts';
import {
  type ConsoleCommand,
  type ConsoleDefinition,
  type ConsoleHandler,
  consoleCommand,
} from './consoleDefinition.ts';
import { levelOf } from './permission.ts';
import { readArguments } from './readArguments.ts';
import { tokenize } from './tokenize.ts';

/** Owner of the built-in commands. Ids of package and mode commands must contain a dot. */
export const ENGINE = 'engine';

export interface ConsoleCommandInfo
  extends Pick<ConsoleCommand, 'description' | 'usage' | 'permission' | 'args'> {
  readonly id: string;
  /** Whether the caller has permission to run it. */
  readonly allowed: boolean;
}

export interface ConsoleResult {
  readonly ok: boolean;
  /** Output lines; on failure the error comes last. */
  readonly lines: readonly string[];
  /** Set in a server's response to a `list` request. */
  readonly commands?: readonly ConsoleCommandInfo[];
}

type Rights = Pick<ConsoleContext, 'permission' | 'remote'>;

const ID = /^[a-z][a-z0-9_.-]{0,63}$/;
const MAX_LINE_LENGTH = 500;

/** The console commands of one world. */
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

  /** The commands available in a context. A mode's commands are only available while it runs. */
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

  /** Runs a line; never throws. `mode` is the running mode, for commands whose `run` is a method name. */
  execute(line: unknown, context: ConsoleContext, { mode }: { readonly mode?: object } = {}): ConsoleResult {
    const lines: string[] = [];
    const reply = (value: unknown): void => {
      if (lines.length < MAX_OUTPUT_LINES) lines.push(truncateText(String(value ?? ''), MAX_LINE_LENGTH));
    };
    try {
      const [id, ...words] = tokenize(line);
      if (id !== undefined) this.#run(id, words, context, mode, reply);
      return { ok: true, lines };
    } catch (failure) {
      reply(locatedReason(failure));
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
      // Prevents an unhandled rejection.
      result.then(undefined, () => {});
      throw new Error('Console handlers must be synchronous');
    }
    assertSendable(result);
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
