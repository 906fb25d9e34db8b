// Read-only commands that query the session, the map and the content.
import { MAX_OUTPUT_LINES } from '../consoleContext.ts';
import { levelOf, PERMISSIONS } from '../permission.ts';
import { type EngineContext, gameOf, livingCaller } from './engineContext.ts';

/** Search radius for open ground, in metres. */
const OPEN_GROUND_RADIUS = 8;

export const status = ({ game, modeId, mapId, permission }: EngineContext): object => ({
  mode: modeId,
  map: mapId,
  permission: PERMISSIONS[levelOf(permission)],
  state: game?.playing ? 'playing' : 'paused/ended',
});

export function mapinfo(context: EngineContext): object {
  const { spawnPoints, objectiveSites } = gameOf(context).map;
  return { id: context.mapId, spawns: spawnPoints.length, objectives: objectiveSites.length };
}

export function packages({ packages, reply }: EngineContext): void {
  for (const installed of packages) reply(installed);
}

export function players({ players, absent, reply }: EngineContext): void {
  for (const { id, name, alive } of players) reply(`${id} ${name}${alive ? '' : ' (no living body)'}`);
  // Who left last comes first: on a public server, the list may not fit.
  for (const { id, name } of absent.toReversed()) reply(`${id} ${name} (gone)`);
}

/** The newest come last, beside the command line. */
export function bans({ host, reply }: EngineContext): void {
  const all = host.bans();
  const shown = all.slice(1 - MAX_OUTPUT_LINES);
  if (all.length === 0) reply('No bans');
  if (shown.length < all.length) reply(`… and ${all.length - shown.length} earlier`);
  for (const { id, name, reason } of shown) reply(`${id} ${name}: ${reason}`);
}

/** Lists the entries of a catalogue, or the sandbox's spawnable entries. */
export function list(context: EngineContext, { catalog, filter = '' }: ListArguments): void {
  const game = gameOf(context);
  const wanted = filter.toLowerCase();
  const all = catalog === 'spawn' ? game.sandbox.list() : game.catalog.list(catalog);
  const found = all.filter(({ id, label }) => `${id} ${label}`.toLowerCase().includes(wanted));
  const isCut = found.length > MAX_OUTPUT_LINES;
  const shown = isCut ? found.slice(0, MAX_OUTPUT_LINES - 1) : found;
  for (const { id, label } of shown) context.reply(`${id} — ${label}`);
  if (isCut) context.reply(`… and ${found.length - shown.length} more. Filter them: list ${catalog} <text>`);
}
type ListArguments = { catalog: string; filter?: string };

export function position(context: EngineContext): object {
  const { character } = livingCaller(context);
  const { x, y, z } = gameOf(context).actors.inspect(character).position;
  return { x, y, z };
}

export function nav(context: EngineContext): object {
  const { character } = livingCaller(context);
  const { actors, spawn } = gameOf(context);
  const { position } = actors.inspect(character);
  return { position, nearbyOpen: spawn.nearest(position, OPEN_GROUND_RADIUS) ?? null };
}
