// Players hit what their screen shows: their attacks are tested against where the others were drawn for them.
import { clamp } from '#core/math.ts';
import { INTERPOLATION_DELAY, MAX_COMPENSATED_DELAY, OWN_CRAFT_DELAY } from '#session/protocol/protocol.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { PoseHistory } from '#simulation/lagCompensation/poseHistory.ts';
import type { SeenTargets } from '#simulation/rays/hitscan.ts';
import type { ServerConfig } from './serverConfig.ts';
import type { Player, ServerState } from './serverState.ts';

const MAX_PING_MS = 9999;
/** How many reports the ping is the median of. A single one may hold a delay that the inputs don't have. */
const PING_REPORTS = 5;

const interpolationDelay = ({ snapshotRate }: ServerConfig): number => INTERPOLATION_DELAY / snapshotRate;

export const createPoseHistory = (config: ServerConfig): PoseHistory =>
  new PoseHistory(config.snapshotRate, MAX_COMPENSATED_DELAY + interpolationDelay(config));

/** Takes over a round-trip time that a client reports, in milliseconds. */
export function addPing(player: Player, rtt: number): void {
  player.pings.push(Math.round(clamp(rtt, 0, MAX_PING_MS)));
  player.pings.splice(0, player.pings.length - PING_REPORTS);
  player.ping = player.pings.toSorted((a, b) => a - b)[player.pings.length >> 1];
}

/** Where an attacker's player sees the others; undefined for NPCs, who see them where they are. */
export function seenBy(
  { world, config, players, poses }: ServerState,
  attacker: CharacterState,
): SeenTargets | undefined {
  const player = (players as ReadonlyMap<object | undefined, Player>).get(attacker.participant);
  if (!player) return undefined;
  const { ping = 0, inputs, extraDelay } = player;
  const before = (ms: number): number => world.time - Math.min(ms / 1000, MAX_COMPENSATED_DELAY);
  const lineDelay = ping + inputs.delay;
  const time = before(lineDelay + extraDelay) - interpolationDelay(config);
  return poses.seenAt(time, attacker, before(lineDelay) - OWN_CRAFT_DELAY / config.snapshotRate);
}
