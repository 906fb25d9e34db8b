// Gives a server's messages the shapes that the window relies on: any address can answer as a server.
import { clamp } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';
import type { ListedPlayer, RemoteHud, Welcome } from '#session/protocol/messages.ts';
import { cleanText, publicServer } from '#session/servers/serverSummary.ts';
import type { VoiceState } from '#session/voice/radio.ts';
import type { DeathInspection } from '#simulation/corpses/corpseWorld.ts';

const DEFAULT_SNAPSHOT_RATE = 20;
const MAX_LIST_LENGTH = 256;
const MAX_TEXT_LENGTH = 500;

export type Hud = RemoteHud<DeathInspection>;

export const recordOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

/** Also for numbers, since the text "∞Inf" is decoded as one. */
export const textOf = (value: unknown): string =>
  cleanText(typeof value === 'number' ? String(value) : value, MAX_TEXT_LENGTH);

const recordsOf = (value: unknown): Record<string, unknown>[] =>
  Array.isArray(value) ? value.slice(0, MAX_LIST_LENGTH).filter(isRecord) : [];

const labelled = (value: unknown) =>
  recordsOf(value).map(({ id, label }) => ({ id: textOf(id), label: textOf(label) }));

export function checkedWelcome(welcome: Welcome): Welcome {
  const { map, mode, settings } = recordOf(welcome.session);
  const session = { map: textOf(map), mode: textOf(mode), settings: recordOf(settings) };
  const info = recordOf(welcome.server);
  const summary = publicServer({ ...info, ...session, name: textOf(info.name) });
  if (!summary) throw new Error("The server's answer is not valid");
  const voice = recordOf(welcome.voice);
  const rate = recordOf(welcome.rates).snapshot;
  return {
    ...welcome,
    session,
    server: { ...summary, motd: textOf(info.motd) },
    rates: { snapshot: typeof rate === 'number' && rate > 0 ? clamp(rate, 5, 60) : DEFAULT_SNAPSHOT_RATE },
    voice: { enabled: voice.enabled === true, path: textOf(voice.path), token: textOf(voice.token) },
    serverSettings: recordOf(welcome.serverSettings),
  };
}

export function checkedHud(value: unknown): Hud {
  const { locked, interaction, chat, voice, death } = recordOf(value);
  const { settings, channels } = recordOf(chat);
  return {
    locked: locked === true,
    interaction: textOf(interaction) || undefined,
    // The settings are validated where they are merged.
    chat: { settings: settings as never, channels: channels === undefined ? undefined : labelled(channels) },
    voice: isRecord(voice)
      ? ({ ...voice, channels: labelled(voice.channels) } as unknown as VoiceState)
      : undefined,
    death: isRecord(death) ? (death as unknown as DeathInspection) : undefined,
  };
}

export const checkedPlayers = (value: unknown): ListedPlayer[] =>
  recordsOf(value).map(({ id, name, ping }) => ({
    id: Number(id),
    name: textOf(name),
    ping: typeof ping === 'number' ? ping : undefined,
  }));
