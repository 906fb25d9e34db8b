// Gives a server's messages the shapes that the window relies on: any address can answer as a server.

import { clamp } from '#core/math.ts';
import { fieldsOf, freezeData, isRecord } from '#core/plainData.ts';
import type { ChatEvents } from '#game/world/chat/chatForWorld.ts';
import type { ChatEnvelope } from '#session/chat/message/chatEnvelope.ts';
import type { ConsoleCommandInfo, ConsoleResult } from '#session/console/consoleRegistry.ts';
import type {
  ListedPlayer,
  RemoteHud,
  ServerPerformance,
  Welcome,
  WireMessage,
} from '#session/protocol/messages.ts';
import { cleanText, publicServer } from '#session/servers/serverSummary.ts';
import type { VoiceState } from '#session/voice/radio.ts';
import type { CauseOfDeath } from '#simulation/corpses/corpseRecord.ts';
import type { DeathInspection } from '#simulation/corpses/corpseWorld.ts';

const DEFAULT_SNAPSHOT_RATE = 20;
const MAX_LIST_LENGTH = 256;
const MAX_TEXT_LENGTH = 500;

export type Hud = RemoteHud<DeathInspection>;

export type ChatDelivery = Omit<ChatEvents['chat'], 'participant'>;

/** Also for numbers, since the text "∞Inf" is decoded as one. */
export const checkedText = (value: unknown): string =>
  cleanText(typeof value === 'number' ? String(value) : value, MAX_TEXT_LENGTH);

/** Keeps the line breaks. */
export const checkedLines = (value: unknown): string =>
  typeof value === 'string' ? value.split('\n').map(checkedText).join('\n') : checkedText(value);

const numberOf = (value: unknown): number => (Number.isFinite(value) ? Number(value) : 0);

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value.slice(0, MAX_LIST_LENGTH) : []);

const recordsOf = (value: unknown): Record<string, unknown>[] => listOf(value).filter(isRecord);

const labelled = (value: unknown) =>
  recordsOf(value).map(({ id, label }) => ({ id: checkedText(id), label: checkedText(label) }));

export function checkedWelcome(welcome: Welcome): Welcome {
  const { map, mode, settings } = fieldsOf(welcome.session);
  const session = { map: checkedText(map), mode: checkedText(mode), settings: fieldsOf(settings) };
  const info = fieldsOf(welcome.server);
  const summary = publicServer({ ...info, ...session, name: checkedText(info.name) });
  if (!summary) throw new Error("The server's answer is not valid");
  const voice = fieldsOf(welcome.voice);
  const rate = fieldsOf(welcome.rates).snapshot;
  return {
    ...welcome,
    session,
    server: { ...summary, motd: checkedText(info.motd) },
    rates: { snapshot: typeof rate === 'number' && rate > 0 ? clamp(rate, 5, 60) : DEFAULT_SNAPSHOT_RATE },
    voice: {
      enabled: voice.enabled === true,
      path: checkedText(voice.path),
      token: checkedText(voice.token),
    },
    serverSettings: fieldsOf(welcome.serverSettings),
    // A secret, which only the next hello needs.
    reconnectToken: undefined,
  };
}

/** The message is frozen, as in local play: a package's listener can't change what the others get. */
export const checkedChat = ({ message, label }: WireMessage): ChatDelivery => ({
  message: freezeData(fieldsOf(message)) as unknown as ChatEnvelope,
  label: checkedText(label),
});

export function checkedHud(value: unknown): Hud {
  const { locked, interaction, patient, help, chat, voice, death } = fieldsOf(value);
  const { settings, channels } = fieldsOf(chat);
  return {
    locked: locked === true,
    interaction: checkedText(interaction) || undefined,
    patient: isRecord(patient)
      ? {
          name: checkedText(patient.name),
          health: numberOf(patient.health),
          treated: patient.treated === true,
        }
      : undefined,
    help: checkedText(help) || undefined,
    // The settings are validated where they are merged.
    chat: { settings: settings as never, channels: channels === undefined ? undefined : labelled(channels) },
    voice: isRecord(voice)
      ? ({ ...voice, channels: labelled(voice.channels) } as unknown as VoiceState)
      : undefined,
    death: isRecord(death) ? checkedDeath(death) : undefined,
  };
}

function checkedDeath(death: Record<string, unknown>): DeathInspection {
  const [x, y, z] = Array.isArray(death.position) ? death.position : [];
  return {
    id: checkedText(death.id),
    corpseId: checkedText(death.corpseId) || undefined,
    at: numberOf(death.at),
    readyAt: numberOf(death.readyAt),
    remaining: numberOf(death.remaining),
    ready: death.ready === true,
    continued: death.continued === true,
    position: [numberOf(x), numberOf(y), numberOf(z)],
    cause: isRecord(death.cause) ? checkedCause(death.cause) : undefined,
  };
}

function checkedCause({ text, from }: Record<string, unknown>): CauseOfDeath {
  const [x, y, z] = Array.isArray(from) ? from : [];
  return {
    text: checkedText(text),
    from: x === undefined ? undefined : [numberOf(x), numberOf(y), numberOf(z)],
  };
}

export function checkedPerformance(load: Record<string, unknown>): ServerPerformance {
  const series = (value: unknown) => ({
    avg: numberOf(fieldsOf(value).avg),
    p95: numberOf(fieldsOf(value).p95),
  });
  return {
    rate: numberOf(load.rate),
    target: numberOf(load.target),
    npcs: numberOf(load.npcs),
    tickMs: series(load.tickMs),
    simulationMs: series(load.simulationMs),
    networkMs: series(load.networkMs),
  };
}

export function checkedConsoleResult(value: unknown): ConsoleResult {
  const { ok, lines, commands } = fieldsOf(value);
  const described = recordsOf(commands).map((command) => ({
    id: checkedText(command.id),
    description: checkedText(command.description),
    usage: checkedText(command.usage),
    permission: checkedText(command.permission) as ConsoleCommandInfo['permission'],
    args: recordsOf(command.args) as unknown as ConsoleCommandInfo['args'],
    allowed: command.allowed === true,
  }));
  return {
    ok: ok === true,
    lines: listOf(lines).map((line) =>
      typeof line === 'string' ? line.slice(0, MAX_TEXT_LENGTH) : checkedText(line),
    ),
    commands: commands === undefined ? undefined : described,
  };
}

export const checkedPlayers = (value: unknown): ListedPlayer[] =>
  recordsOf(value).map(({ id, name, ping }) => ({
    id: numberOf(id),
    name: checkedText(name),
    ping: typeof ping === 'number' ? ping : undefined,
  }));
