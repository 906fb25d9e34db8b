import { runAll } from '#core/disposal.ts';
import { PasswordLogin } from '#core/passwordLogin.ts';
import { PerformanceStats } from '#core/performanceStats.ts';
import { contentOf, packagesFor } from '#game/contentOf.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { World } from '#game/world/world.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import { NO_ROOM } from '#simulation/interaction/lootOffers.ts';
import { BanList } from './banList.ts';
import { acceptConnection } from './connections.ts';
import { EventBuffer } from './eventBuffer.ts';
import { serverInfo } from './handshake.ts';
import { createPoseHistory, seenBy } from './lagCompensation.ts';
import { listen } from './listener.ts';
import { ReconnectTokens } from './reconnectTokens.ts';
import { endRound, startRound } from './rounds.ts';
import type { ServerConfig } from './serverConfig.ts';
import type { ServerState } from './serverState.ts';
import { VOICE_PATH, VoiceRelay } from './voiceRelay.ts';
import { forwardWorldEvents } from './worldEvents.ts';

interface GameServer {
  readonly state: ServerState;
  /** The IP address on which it listens. */
  readonly host: string;
  readonly port: number;
  /** Disconnects everyone and frees the port. The world stays the caller's. */
  close(): Promise<void>;
}

/** Starts the first round on a new world and opens the port. The caller runs `tick` at the configured rate. */
export async function openServer(
  world: World,
  config: ServerConfig,
  log: (line: string) => void,
): Promise<GameServer> {
  const missing = world.modes[config.mode]?.missingOn(world.map);
  if (!missing) throw new Error(`The mode "${config.mode}" could not be installed`);
  if (missing.length > 0) throw new Error(`The mode "${config.mode}" needs ${missing.join(', ')}`);
  const state: ServerState = {
    config,
    world,
    log,
    packages: world.packages as PackageManager,
    guard: world.guard,
    content: contentOf(),
    contentWithoutMaps: contentOf(packagesFor(config.map)),
    clients: new Set(),
    players: new Map(),
    events: new EventBuffer(),
    poses: createPoseHistory(config),
    voice: new VoiceRelay(world, config),
    reconnectTokens: new ReconnectTokens(),
    bans: new BanList(),
    departures: [],
    joinLogin: new PasswordLogin(config.password),
    adminLogin: new PasswordLogin(config.adminPassword),
    stats: new PerformanceStats(),
    ticks: 0,
    updates: undefined,
    betweenTicksMs: 0,
    nextRoundTick: undefined,
  };
  world.dedicated = true;
  world.seenBy = (attacker) => seenBy(state, attacker);
  world.onEnd = () => endRound(state);
  world.onNoRoom = (character) => {
    const player = [...state.players.values()].find(({ participant }) => participant.character === character);
    player?.client.send({ t: 'notice', text: NO_ROOM });
  };
  const subscriptions = forwardWorldEvents(state);
  startRound(state);
  const listener = await listen({
    host: config.host,
    port: config.port,
    maxSocketsPerAddress: config.maxConnectionsPerAddress,
    playing: () => new Set(Array.from(state.players.values(), ({ client }) => client.address)),
    compression: config.compression,
    // Anybody behind the same router could register a private server with the master list.
    info: () => ({ ...serverInfo(state), public: config.public }),
    onSocket: (socket, address, path) =>
      path === VOICE_PATH ? state.voice.accept(socket, address) : acceptConnection(state, socket, address),
  });
  return {
    state,
    host: listener.host,
    port: listener.port,
    async close() {
      state.updates = undefined;
      state.voice.close();
      for (const client of state.clients) client.close(CLOSE.shutdown, 'The server is shutting down');
      runAll(subscriptions);
      await listener.close();
    },
  };
}
