// The messages of the wire protocol, as an honest peer sends them. Receivers check what they use.
import type { SeriesSummary } from '#core/performanceStats.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { CommunicationSettings } from '../chat/communicationSettings.ts';
import type { ChatEnvelope } from '../chat/message/chatEnvelope.ts';
import type { ConsoleResult } from '../console/consoleRegistry.ts';
import type { WirePacket } from '../replication/packets.ts';
import type { ServerInfo } from '../servers/serverSummary.ts';
import type { VoiceState } from '../voice/radio.ts';

type Values = Readonly<Record<string, unknown>>;

/** Any decoded message: only its type is known. */
export interface WireMessage {
  readonly t: string;
  readonly [field: string]: unknown;
}

export interface Hello {
  /** The content fingerprint. */
  readonly content: string;
  readonly name: string;
  readonly password: string;
  readonly prefs: Values;
  /** From the server's last welcome, to come back as the same player. */
  readonly reconnectToken?: string | undefined;
}

export type ServiceType = 'chat' | 'inventory' | 'deathContinue';

export type ClientMessage =
  | ({ readonly t: 'hello'; readonly protocol: number } & Hello)
  | { readonly t: 'ready' | 'resync' | 'leave' }
  | {
      readonly t: 'input';
      readonly seq: number;
      readonly intent: object;
      /** The time of the frame that it comes from, in milliseconds of the client's clock. */
      readonly at: number;
      /** By how many milliseconds the others are drawn later than after the interpolation delay. */
      readonly extraDelay?: number;
      /** The network id of the character whose view it holds, or of the boat that the view is relative to. */
      readonly viewer?: number | undefined;
    }
  | { readonly t: 'console'; readonly id: number; readonly line: string; readonly action: 'list' | 'execute' }
  | {
      readonly t: 'command';
      /** The one that the player sees; undefined before the first snapshot. */
      readonly round: number | undefined;
      readonly name: string;
      readonly args: readonly unknown[];
    }
  | { readonly t: 'ping'; readonly n: number; readonly rtt: number }
  | ({ readonly t: ServiceType; readonly id: number } & Values);

interface ServerSettings {
  readonly tickRate: number;
  readonly snapshotRate: number;
  readonly statusRate: number;
  readonly interestRange: number;
  readonly roundRestartDelay: number;
  readonly maxPlayers: number;
  readonly communication: Partial<CommunicationSettings> | undefined;
}

export interface Welcome {
  readonly t: 'welcome';
  readonly protocol: number;
  /** The participant id. */
  readonly id: number;
  readonly name: string;
  readonly server: ServerInfo;
  readonly session: { readonly map: string; readonly mode: string; readonly settings: Values };
  readonly rates: { readonly snapshot: number };
  readonly voice?: { readonly enabled: boolean; readonly path: string; readonly token: string };
  readonly serverSettings?: Partial<ServerSettings>;
  /** A secret for the player's next hello. */
  readonly reconnectToken?: string;
}

/** `c` and `k` of "died" are network ids of characters. */
export type WireEvent =
  /** A visual effect and its arguments; a vector is written as `{ v: [x, y, z] }`. */
  | { readonly e: 'fx'; readonly k: 'shot' | 'burst' | 'explosion'; readonly a: readonly unknown[] }
  /** `c` fired item `i` at volume `v`. */
  | { readonly e: 'shot'; readonly c?: number; readonly i: string; readonly v?: number }
  /** A vehicle's weapon fired at `p`, with sound rate `r` and volume `v`. */
  | {
      readonly e: 'vshot';
      readonly p: Vector3Tuple;
      readonly r: number;
      readonly v: number;
      readonly c?: number;
    }
  | { readonly e: 'boom'; readonly p: Vector3Tuple; readonly r: number; readonly c?: number }
  | {
      readonly e: 'died';
      readonly c?: number;
      readonly how: 'killed' | 'drowned';
      readonly k?: number;
      readonly z?: string;
    }
  | { readonly e: 'cash'; readonly amount: number }
  | { readonly e: 'hurt' }
  /** The player's hit on `c` counted, in zone `z` and with the kind of damage `d`; `k` is set if it killed. */
  | { readonly e: 'hit'; readonly c?: number; readonly z?: string; readonly d: string; readonly k?: 1 };

export interface SnapshotMessage {
  readonly t: 'snapshot';
  readonly p: WirePacket;
  /** The network id of the player's own character. */
  readonly you: number | null;
  /** The `seq` of the last input that the server applied. */
  readonly ack: number;
  readonly ev: readonly WireEvent[];
}

/** Whom a player who holds a healing tool treats, or could treat. */
export interface HealingPatient {
  readonly name: string;
  readonly health: number;
  readonly treated: boolean;
}

/** Nothing here is optional, so that neither end can leave out a new member. */
export interface RemoteHud<Death = object> {
  /** The mode has locked the player's input, as a shop does. */
  readonly locked: boolean;
  /** The label of the interaction prompt. */
  readonly interaction: string | undefined;
  /** Clients know nobody's health but their own. */
  readonly patient: HealingPatient | undefined;
  /** The help that the player has just been given, in words. */
  readonly help: string | undefined;
  readonly chat: {
    readonly settings: CommunicationSettings | undefined;
    readonly channels: readonly { readonly id: string; readonly label: string }[] | undefined;
  };
  readonly voice: VoiceState | undefined;
  readonly death: Death | undefined;
}

export interface ListedPlayer {
  readonly id: number;
  readonly name: string;
  /** Milliseconds. */
  readonly ping?: number;
}

export interface ServerPerformance {
  /** Ticks per second, achieved and configured. */
  readonly rate: number;
  readonly target: number;
  readonly tickMs: Pick<SeriesSummary, 'avg' | 'p95'> | undefined;
  readonly simulationMs: Pick<SeriesSummary, 'avg' | 'p95'> | undefined;
  readonly networkMs: Pick<SeriesSummary, 'avg' | 'p95'> | undefined;
  readonly npcs: number;
}

interface StatusMessage {
  readonly t: 'status';
  /** The keys of the mode's status that changed, and those that are gone. */
  readonly mode: Values;
  readonly drop?: readonly string[];
  readonly hud: RemoteHud;
  readonly players: readonly ListedPlayer[];
  readonly performance?: ServerPerformance;
}

export interface EndedMessage {
  readonly t: 'ended';
  readonly title: string;
  readonly text: string;
  readonly result: string | null;
  /** Seconds until the next round. */
  readonly next?: number;
}

export type ServerMessage =
  | Welcome
  | SnapshotMessage
  | StatusMessage
  | EndedMessage
  | {
      readonly t: 'reject';
      readonly reason: string;
      /** What the server has, for a client with other content: the digest of each package, by its key. */
      readonly packages?: Values;
      readonly map?: string;
      /** Stands for the password, which the client has given, in its next hello. */
      readonly reconnectToken?: string | undefined;
    }
  | { readonly t: 'round'; readonly round: number; readonly mode: string; readonly settings: Values }
  /** `args.body` is a network id. */
  | { readonly t: 'screen'; readonly screen: string; readonly args: Values }
  | { readonly t: 'consoleResult'; readonly id: number; readonly result: ConsoleResult }
  | { readonly t: 'serviceResult'; readonly id: number; readonly result: unknown }
  | { readonly t: 'chat'; readonly message: ChatEnvelope; readonly label: string }
  | { readonly t: 'notice'; readonly text: string }
  | { readonly t: 'pong'; readonly n: number; readonly time: number };
