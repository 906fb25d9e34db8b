import type { ConsoleArgument, ConsoleDefinition } from '../consoleDefinition.ts';
import type { ConsoleRegistry } from '../consoleRegistry.ts';
import { give, teleport } from './cheats.ts';
import type { EngineContext } from './engineContext.ts';
import { find, help } from './help.ts';
import { inspect } from './inspect.ts';
import { bans, list, mapinfo, nav, packages, players, position, status } from './queries.ts';
import { spawnCommands } from './spawns.ts';

const text = (name: string): ConsoleArgument => ({ name, type: 'string' });
const optionalText = (name: string): ConsoleArgument => ({ name, type: 'string', optional: true });
const choice = (name: string, ...values: string[]): ConsoleArgument => ({ name, type: 'enum', values });
const range = (name: string, min: number, max: number): ConsoleArgument => ({
  name,
  type: 'number',
  min,
  max,
});
const id = (name: string): ConsoleArgument => ({ name, type: 'integer', min: 1 });

const REMOVAL = [id('player'), { ...optionalText('reason'), default: 'Removed by administrator' }];
type Removal = { player: number; reason: string };

/** Registers the built-in console commands. */
export function registerCoreCommands(registry: ConsoleRegistry): void {
  const { spawn, cleanup } = spawnCommands();
  const commands: Readonly<Record<string, ConsoleDefinition>> = {
    help: {
      description: 'List commands or explain one command',
      usage: 'help [command]',
      args: [optionalText('command')],
      run: help(registry),
    },
    find: {
      description: 'Search command names and descriptions',
      usage: 'find <text>',
      args: [text('query')],
      run: find(registry),
    },
    clear: {
      description: 'Clear local console output',
      run: ({ host }: EngineContext) => host.clear(),
    },
    history: {
      description: 'Show local non-secret command history',
      run: ({ host }: EngineContext) => host.history(),
    },
    version: {
      description: 'Show the running engine version',
      run: ({ version }) => version || 'Development',
    },
    status: { description: 'Show mode, map and session state', run: status },
    mapinfo: { description: 'Describe this map and its spawn locations', run: mapinfo },
    packages: { description: 'List installed content packages', run: packages },
    players: { description: 'List participant IDs and names', run: players },
    list: {
      description: 'Find installed content IDs',
      usage: 'list <items|vehicles|roles|models|props|spawn|...> [filter]',
      args: [text('catalog'), optionalText('filter')],
      run: list,
    },
    position: { description: 'Show your feet position in meters', run: position },
    give: {
      permission: 'admin',
      description: 'Give yourself an allowed item',
      usage: 'give <item-id> [count]',
      args: [text('item'), { name: 'count', type: 'integer', min: 1, max: 100, optional: true, default: 1 }],
      run: give,
    },
    teleport: {
      permission: 'admin',
      description: 'Move yourself to a floor near an XYZ position',
      usage: 'teleport <x> <y> <z>',
      args: [range('x', -100_000, 100_000), range('y', -10_000, 10_000), range('z', -100_000, 100_000)],
      run: teleport,
    },
    spawn: {
      permission: 'admin',
      description: 'Create one NPC, vehicle, prop or item nearby',
      usage: 'spawn <npc|vehicle|prop|item> <content-id>',
      args: [choice('kind', 'npc', 'vehicle', 'prop', 'item'), text('id')],
      run: spawn,
    },
    cleanup: {
      permission: 'admin',
      description: 'Remove your console-created objects in this round',
      run: cleanup,
    },
    inspect: {
      permission: 'admin',
      description: 'Inspect the visible actor you aim at, or yourself',
      usage: 'inspect [target|me]',
      args: [{ ...choice('target', 'target', 'me'), optional: true, default: 'target' }],
      run: inspect,
    },
    restart: {
      permission: 'admin',
      description: 'Restart this round',
      run: ({ host }: EngineContext) => host.restart(),
    },
    pause: {
      permission: 'developer',
      description: 'Pause/resume local simulation',
      run: ({ host }: EngineContext) => host.pause(),
    },
    noclip: {
      permission: 'developer',
      description: 'Toggle local free flight through geometry',
      run: ({ host }: EngineContext) => host.noclip(),
    },
    timescale: {
      permission: 'developer',
      description: 'Set local simulation speed (1 is normal)',
      usage: 'timescale <0.1..3>',
      args: [range('scale', 0.1, 3)],
      run: ({ host }: EngineContext, { scale }: { scale: number }) => host.timescale(scale),
    },
    fps: {
      description: 'Toggle client performance overlay',
      run: ({ host }: EngineContext) => host.fps(),
    },
    perf: {
      description: 'Show client/server performance',
      run: ({ host }: EngineContext) => host.perf(),
    },
    netstats: {
      description: 'Show connection statistics',
      run: ({ host }: EngineContext) => host.netstats(),
    },
    ai: {
      permission: 'developer',
      description: 'Toggle the local NPC inspector',
      usage: 'ai debug',
      args: [choice('operation', 'debug')],
      run: ({ host }: EngineContext) => host.ai(),
    },
    nav: {
      permission: 'developer',
      description: 'Print local navigation diagnostics at your position',
      usage: 'nav debug',
      args: [choice('operation', 'debug')],
      run: nav,
    },
    auth: {
      description: 'Authenticate as server administrator (never saved in history)',
      usage: 'auth <admin-password>',
      args: [text('password')],
      run: ({ host }: EngineContext, { password }: { password: string }) => host.auth(password),
    },
    logout: {
      description: 'Drop server administrator privileges',
      run: ({ host }: EngineContext) => host.logout(),
    },
    kick: {
      permission: 'admin',
      description: 'Disconnect a player',
      usage: 'kick <player-id> ["reason"]',
      args: REMOVAL,
      run: ({ host }: EngineContext, { player, reason }: Removal) => host.kick(player, reason),
    },
    ban: {
      permission: 'admin',
      description: 'Ban an address until server restart',
      usage: 'ban <player-id> ["reason"]',
      args: REMOVAL,
      run: ({ host }: EngineContext, { player, reason }: Removal) => host.ban(player, reason),
    },
    unban: {
      permission: 'admin',
      description: 'Remove an in-memory ban by its numeric ban ID',
      usage: 'unban <ban-id>',
      args: [id('id')],
      run: ({ host }: EngineContext, ban: { id: number }) => host.unban(ban.id),
    },
    bans: {
      permission: 'admin',
      description: 'List in-memory ban IDs without exposing addresses',
      run: bans,
    },
    say: {
      permission: 'admin',
      description: 'Send a server announcement',
      usage: 'say "message"',
      args: [text('message')],
      run: ({ host }: EngineContext, { message }: { message: string }) => host.say(message),
    },
  };
  for (const [id, definition] of Object.entries(commands)) registry.define(id, definition);
}
