import type { Guard } from '#core/guard.ts';
import type { PasswordLogin } from '#core/passwordLogin.ts';
import type { PerformanceStats } from '#core/performanceStats.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import type { RemoteConsole } from '#session/console/remoteConsole.ts';
import type { PoseHistory } from '#simulation/lagCompensation/poseHistory.ts';
import type { BanList } from './banList.ts';
import type { Client } from './client.ts';
import type { EventBuffer } from './eventBuffer.ts';
import type { InputQueue } from './inputQueue.ts';
import type { ReconnectTokens } from './reconnectTokens.ts';
import type { ServerConfig } from './serverConfig.ts';
import type { VoiceRelay } from './voiceRelay.ts';

/** A client that has passed the handshake. */
export interface Player {
  readonly client: Client;
  readonly participant: Participant;
  readonly stream: ReturnType<World['replication']['follow']>;
  readonly inputs: InputQueue;
  readonly console: RemoteConsole;
  /** The encoded value of each status key, as last sent. */
  readonly sentStatus: Map<string, string>;
  /** Whether the player was alive in the last status sent. */
  wasAlive: boolean;
  /** Whether the next snapshot brings a status: it is time, or a command may have changed the HUD. */
  needsStatus: boolean;
  /** What has happened since the last snapshot sent, one buffer for each that was due. */
  events: readonly EventBuffer[];
  /** The round of the last snapshot sent. */
  snapshotRound: number | undefined;
  /** The round-trip time in milliseconds, and the client's latest reports of it. */
  ping: number | undefined;
  readonly pings: number[];
  /** How much later than after the interpolation delay the player sees the others, in milliseconds. */
  extraDelay: number;
}

/** Someone who has left or lost the connection. */
interface Departure extends Pick<Participant, 'id' | 'name'> {
  readonly address: string;
}

/** The state of a running server. The modules of this folder take it as their first argument. */
export interface ServerState {
  readonly config: ServerConfig;
  readonly world: World;
  readonly packages: PackageManager;
  readonly guard: Guard;
  /** The content fingerprint. */
  readonly content: string;
  /** That of a player who lacks maps that this server never loads. */
  readonly contentWithoutMaps: string;
  /** Writes a line for the operator. */
  readonly log: (line: string) => void;
  /** Every open game socket, joined or not. */
  readonly clients: Set<Client>;
  /** Also those who are still loading, and not in the world yet. */
  readonly players: Map<Participant, Player>;
  readonly events: EventBuffer;
  readonly poses: PoseHistory;
  readonly voice: VoiceRelay;
  readonly reconnectTokens: ReconnectTokens;
  readonly bans: BanList;
  /** The latest first, so that their addresses can still be banned. */
  readonly departures: Departure[];
  readonly joinLogin: PasswordLogin;
  readonly adminLogin: PasswordLogin;
  readonly stats: PerformanceStats;
  ticks: number;
  /** Sends the last tick's updates to those who are still waiting for them. */
  updates: Iterable<undefined> | undefined;
  /** The time that this has taken since the last tick. */
  betweenTicksMs: number;
  /** The tick at which the next round starts; undefined while a round is on. */
  nextRoundTick: number | undefined;
}

/** The players who have sent "ready", and so joined the world. */
export const readyPlayers = ({ players }: ServerState): Player[] =>
  [...players.values()].filter(({ client }) => client.phase === 'playing');
