// A player's selected text channel and radio channel. The two selections are independent.

export type Medium = 'text' | 'voice';

/** A channel currently available to the player. */
export interface ChannelOffer {
  readonly id: string;
  readonly label: string;
}

/** The channel in effect. */
export interface ChannelChoice {
  /** Undefined if no channel is available. */
  readonly id: string | undefined;
  readonly label: string;
  /** Why this differs from the selected channel; empty if it doesn't. */
  readonly reason: string;
}

const NONE: Readonly<Record<Medium, string>> = {
  text: 'No chat channel is available here',
  voice: 'No radio channel is available',
};

/** The next or previous channel, wrapping around. Undefined if the list is empty. */
export function cycleChannel(
  channels: readonly ChannelOffer[],
  current: string | undefined,
  delta: number,
): string | undefined {
  const index = channels.findIndex(({ id }) => id === current);
  const next = index < 0 ? 0 : (index + Math.sign(delta) + channels.length) % channels.length;
  return channels[next]?.id;
}

export class ChannelSelection {
  /** The text channel in effect until the player selects one. */
  textDefault: string;
  readonly #selected = new Map<Medium, string>();

  constructor({ textDefault = 'public' }: { readonly textDefault?: string } = {}) {
    this.textDefault = textDefault;
  }

  choose(medium: Medium, id: string): string {
    if (!Object.hasOwn(NONE, medium)) throw new Error('Channel medium is "text" or "voice"');
    this.#selected.set(medium, id);
    return id;
  }

  /** The player's own choice, whether or not it is available. */
  selected(medium: Medium): string | undefined {
    return this.#selected.get(medium);
  }

  /** Selects the next or previous channel relative to the one in effect. */
  cycle(medium: Medium, channels: readonly ChannelOffer[], delta: number): string | undefined {
    const next = cycleChannel(channels, this.resolve(medium, channels).id, delta);
    return next === undefined ? undefined : this.choose(medium, next);
  }

  /**
   * The selected channel if available, otherwise a fallback. The selection is kept in case it becomes available again.
   */
  resolve(
    medium: Medium,
    channels: readonly ChannelOffer[],
    fallback = medium === 'text' ? this.textDefault : undefined,
  ): ChannelChoice {
    const find = (wanted: string | undefined): ChannelOffer | undefined =>
      channels.find(({ id }) => id === wanted);
    const selected = this.#selected.get(medium);
    const chosen = find(selected);
    if (chosen) return { id: chosen.id, label: chosen.label, reason: '' };
    const substitute = find(fallback) ?? channels[0];
    if (!substitute) return { id: undefined, label: '', reason: NONE[medium] };
    const { id, label } = substitute;
    const reason = selected === undefined ? '' : `${selected} is no longer available; using ${label}`;
    return { id, label, reason };
  }

  reset(): void {
    this.#selected.clear();
  }
}
