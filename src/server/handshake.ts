// Admits or refuses a client that has said "hello".
import { packageDigests } from '#content/packages/packageDifferences.ts';
import { APP_VERSION } from '#core/buildVersion.ts';
import { fieldsOf, textOf } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { packagesFor } from '#game/contentOf.ts';
import { cleanName, type Participant, uniqueName } from '#game/world/participant.ts';
import { newParticipant } from '#game/world/rounds/session.ts';
import { RemoteConsole } from '#session/console/remoteConsole.ts';
import type { Welcome, WireMessage } from '#session/protocol/messages.ts';
import { CLOSE, PROTOCOL_VERSION } from '#session/protocol/protocol.ts';
import type { ServerInfo } from '#session/servers/serverSummary.ts';
import { consoleHost, loggedLogin } from './admin.ts';
import type { Client } from './client.ts';
import { InputQueue } from './inputQueue.ts';
import { publicInfo, typedPassword } from './serverConfig.ts';
import type { Player, ServerState } from './serverState.ts';

const FULL = 'The server is full';
const OTHER_VERSION = `The server runs another version of the game (${APP_VERSION})`;
const CONTENT_DIFFERS =
  "Your game's content differs from the server's. You need the same map, modes and addons.";
const MAX_PREFERENCES = 32;
const MAX_PREFERENCE_LENGTH = 128;

export const serverInfo = ({ config, players, world }: ServerState): ServerInfo =>
  publicInfo(config, {
    players: players.size,
    mode: world.modes[config.mode],
    map: world.map.def,
    version: APP_VERSION,
  });

/** Returns the new player, or undefined after refusing the client. */
export function admit(server: ServerState, client: Client, hello: WireMessage): Player | undefined {
  const known = server.reconnectTokens.ownerOf(hello.reconnectToken);
  const previous = known && server.players.get(known)?.client;
  const reason = refusal(server, client, hello, known);
  if (reason) {
    server.log(`Refused ${JSON.stringify(cleanName(hello.name))} from ${client.address}: ${reason}`);
    const isOtherContent = reason === CONTENT_DIFFERS;
    const reconnectToken = isOtherContent && !known ? tokenForPassword(server, client) : undefined;
    const { map } = server.config;
    const content = isOtherContent && { packages: packageDigests(packagesFor(map)), map, reconnectToken };
    client.send({ t: 'reject', reason, ...content });
    client.close(CLOSE.rejected, reason);
    return undefined;
  }
  const { world, config, packages } = server;
  const { address } = client;
  // It may hang, and would keep the place and the name.
  previous?.close(CLOSE.rejected, 'You have joined from another window');
  const others = Array.from(server.players.keys(), ({ name }) => name);
  const name = uniqueName(cleanName(hello.name), others);
  // They join the world once they are ready: a window that needs the server's map first connects again.
  const prefs = plainPreferences(hello.prefs);
  const participant = known ? Object.assign(known, { name, prefs }) : newParticipant(world, { name, prefs });
  const used = known ? [String(hello.reconnectToken)] : [];
  const reconnectToken = server.reconnectTokens.issue(participant, address, used);
  const player: Player = {
    client,
    participant,
    stream: world.replication.follow(participant),
    inputs: new InputQueue(config.tickRate),
    console: new RemoteConsole({
      registry: packages.console,
      login: loggedLogin(server, participant),
      address,
      participant,
      version: APP_VERSION,
      host: consoleHost(server, client, participant),
    }),
    sentStatus: new Map(),
    wasAlive: false,
    needsStatus: false,
    events: [],
    snapshotRound: undefined,
    ping: undefined,
    pings: [],
    extraDelay: 0,
  };
  server.players.set(participant, player);
  client.advanceTo('loading');
  client.send({ ...welcome(server, player), reconnectToken });
  return player;
}

/** For a window that has to load other packages first: it has given the password, and forgets it then. */
function tokenForPassword({ config, world, reconnectTokens }: ServerState, { address }: Client) {
  if (config.password === '') return undefined;
  const participant = newParticipant(world);
  const token = reconnectTokens.issue(participant, address, []);
  reconnectTokens.awaitReturn(participant, config.maxConnectionsPerAddress);
  return token;
}

/** The part of a content fingerprint that tells the build. */
const buildOf = (content: unknown): string | undefined => textOf(content).split('-', 1)[0];

function refusal(
  server: ServerState,
  { address }: Client,
  { protocol, content, password }: WireMessage,
  known: Participant | undefined,
): string | undefined {
  const { config, players } = server;
  if (protocol !== PROTOCOL_VERSION || buildOf(content) !== buildOf(server.content)) return OTHER_VERSION;
  if (server.bans.has(address)) return 'You are banned from this server';
  // Who has a reconnect token has given the password. Windows don't store it, so it is gone after a reload.
  if (config.password && !known) {
    const typed = typedPassword(password);
    // No guess, so it doesn't count as an attempt.
    if (typed === '') return 'This server needs a password';
    try {
      server.joinLogin.check(address, typed);
    } catch (failure) {
      return reasonOf(failure);
    }
  }
  // After the password, since the refusal tells which packages the server has.
  if (content !== server.content && content !== server.contentWithoutMaps) return CONTENT_DIFFERS;
  return (known && players.has(known)) || hasRoom(server, address) ? undefined : FULL;
}

/**
 * Clients that never finish loading could take every place, so on a full server an address with several loading clients
 * loses one to a newcomer from elsewhere.
 */
function hasRoom({ config, players }: ServerState, newcomer: string): boolean {
  if (players.size < config.maxPlayers) return true;
  const loading = Array.from(players.values(), ({ client }) => client).filter(
    ({ phase }) => phase === 'loading',
  );
  const countFrom = (address: string): number =>
    loading.filter((client) => client.address === address).length;
  const [oldest] = loading
    .filter(({ address }) => address !== newcomer && countFrom(address) > 1)
    .sort((a, b) => countFrom(b.address) - countFrom(a.address));
  oldest?.close(CLOSE.rejected, FULL);
  return oldest !== undefined;
}

/** Keeps only what a player field can hold: short texts, finite numbers and booleans. */
function plainPreferences(prefs: unknown): Record<string, unknown> {
  const isPlain = (value: unknown): boolean =>
    typeof value === 'string'
      ? value.length <= MAX_PREFERENCE_LENGTH
      : typeof value === 'boolean' || Number.isFinite(value);
  const entries = Object.entries(fieldsOf(prefs)).filter(
    ([key, value]) => !(key in Object.prototype) && isPlain(value),
  );
  return Object.fromEntries(entries.slice(0, MAX_PREFERENCES));
}

function welcome(server: ServerState, { participant }: Player): Welcome {
  const { id, name } = participant;
  const { map, mode, settings, communication } = server.config;
  const { tickRate, snapshotRate, statusRate, interestRange, roundRestartDelay, maxPlayers } = server.config;
  return {
    t: 'welcome',
    protocol: PROTOCOL_VERSION,
    id,
    name,
    server: serverInfo(server),
    session: { map, mode, settings },
    rates: { snapshot: snapshotRate },
    voice: server.voice.offer(participant),
    serverSettings: {
      tickRate,
      snapshotRate,
      statusRate,
      interestRange,
      roundRestartDelay,
      maxPlayers,
      communication,
    },
  };
}
