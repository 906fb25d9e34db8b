import type { ConsoleHandler } from '../consoleDefinition.ts';
import type { ConsoleRegistry } from '../consoleRegistry.ts';

/** Lists the commands, or shows the usage of one. */
export const help =
  (registry: ConsoleRegistry): ConsoleHandler =>
  (context, { command }: { command?: string }) => {
    const listed = registry.list(context);
    if (command === undefined) {
      for (const { id, description, allowed, permission } of listed) {
        context.reply(`${id} — ${description}${allowed ? '' : ` [${permission}]`}`);
      }
      return;
    }
    const found = listed.find(({ id }) => id === command);
    if (!found) throw new Error('No such command');
    context.reply(found.usage);
    context.reply(found.description);
    context.reply(`Permission: ${found.permission}${found.allowed ? '' : ' (not currently granted)'}`);
  };

export const find =
  (registry: ConsoleRegistry): ConsoleHandler =>
  (context, { query }: { query: string }) => {
    const wanted = query.toLowerCase();
    for (const { id, usage, description } of registry.list(context)) {
      if (`${id} ${description}`.toLowerCase().includes(wanted)) context.reply(`${usage} — ${description}`);
    }
  };
