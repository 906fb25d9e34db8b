// The "status" message: what a player's HUD shows.
import type { SeriesSummary } from '#core/performanceStats.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import { voicePolicyOf } from '#game/services/interface/voice.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import { communicationFor } from '#game/world/chat/communicationFor.ts';
import type { Participant } from '#game/world/participant.ts';
import { statusKeyName } from '#game/world/rounds/playerRequests.ts';
import type { World } from '#game/world/world.ts';
import { encode } from '#session/protocol/codec.ts';
import type { ListedPlayer, RemoteHud, ServerPerformance } from '#session/protocol/messages.ts';
import { callMode } from '#simulation/callMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import { type Player, readyPlayers, type ServerState } from './serverState.ts';

/** The encoded "status" message. */
export function statusFor(server: ServerState, player: Player): string {
  const hud = encode(hudFor(server.world, player.participant));
  return `{"t":"status",${modeChanges(server, player)},"hud":${hud},${commonPart(server)}}`;
}

/** The members that all players are sent in a tick. */
const commonParts = new WeakMap<ServerState, { readonly tick: number; readonly text: string }>();

function commonPart(server: ServerState): string {
  const { ticks } = server;
  let last = commonParts.get(server);
  if (last?.tick !== ticks) {
    const text = `"players":${JSON.stringify(listPlayers(server))},"performance":${encode(serverLoad(server))}`;
    last = { tick: ticks, text };
    commonParts.set(server, last);
  }
  return last.text;
}

/** The `mode` and `drop` members: the status keys that changed for the player, and those that are gone. */
function modeChanges({ world, guard }: ServerState, { participant, sentStatus }: Player): string {
  const status = world.status(participant);
  const changed: string[] = [];
  for (const [key, value] of Object.entries(status)) {
    if (value === undefined) continue;
    const text = guard.run(statusKeyName(world, key), () => encode(value), 'null');
    if (sentStatus.get(key) !== text) changed.push(`${JSON.stringify(key)}:${text}`);
    sentStatus.set(key, text);
  }
  const gone = [...sentStatus.keys()].filter((key) => status[key] === undefined);
  for (const key of gone) sentStatus.delete(key);
  return `"mode":{${changed.join()}}${gone.length > 0 ? `,"drop":${JSON.stringify(gone)}` : ''}`;
}

function hudFor(world: World, participant: Participant): RemoteHud {
  const { mode, guard } = world;
  const { character } = participant;
  const locked = callMode(world, 'inputLocked', participant) === true;
  const { settings, problem } = communicationFor(world);
  if (problem) guard.report('The communication settings', problem);
  return {
    locked,
    interaction: character && world.playing && !locked ? interactionLabel(character, world) : undefined,
    patient: character && world.playing ? world.healing.patientOf(character) : undefined,
    help: character && world.playing ? world.healing.helpFor(character) : undefined,
    chat: {
      settings,
      channels: chatForWorld(world).channelsFor(participant),
    },
    voice: mode instanceof GameMode ? voicePolicyOf(mode)?.state(character) : undefined,
    death: world.corpses.deathState(participant),
  };
}

function interactionLabel(character: Character, world: World): string | undefined {
  if (!character.inVehicle) return findInteraction(character, world)?.label;
  return character.vehicle?.canExit() ? 'Get out' : undefined;
}

const listPlayers = (server: ServerState): ListedPlayer[] =>
  readyPlayers(server).map(({ participant: { id, name }, ping }) => ({ id, name, ping }));

/** Summarizing sorts every series, so a summary is reused for a second. */
const loads = new WeakMap<ServerState, { readonly tick: number; readonly load: ServerPerformance }>();

export function serverLoad(server: ServerState): ServerPerformance {
  const { stats, config, world, ticks } = server;
  const last = loads.get(server);
  if (last && ticks - last.tick < config.tickRate) return last.load;
  const snapshot = stats.snapshot();
  const { tickMs, simulationMs, networkMs } = snapshot as Record<string, SeriesSummary | undefined>;
  const npcs = world.characters.filter(({ isPlayer, alive }) => alive && !isPlayer).length;
  const load = { rate: snapshot.rate, target: config.tickRate, tickMs, simulationMs, networkMs, npcs };
  loads.set(server, { tick: ticks, load });
  return load;
}
