// Where a player writes and on which radio channel they speak: two choices that never change each other.

export type Medium = 'text' | 'voice';

/** A channel that a player may use now. */
export interface ChannelOffer {
  readonly id: string;
  readonly label: string;
}

/** The channel that is used. */
export interface ChannelChoice {
  /** Missing when there is none. */
  readonly id: string | undefined;
  readonly label: string;
  /** Why it isn't the one that was chosen; empty when it is. */
  readonly reason: string;
}

const NONE: Readonly<Record<Medium, string>> = {
  text: 'No chat channel is available here',
  voice: 'No radio channel is available',
};

/** The channel beside the current one, around the ends of the list. Missing when the list is empty. */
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
  readonly textDefault: string;
  readonly #selected = new Map<Medium, string>();

  constructor({ textDefault = 'public' }: { readonly textDefault?: string } = {}) {
    this.textDefault = textDefault;
  }

  choose(medium: Medium, id: string): string {
    if (!Object.hasOwn(NONE, medium)) throw new Error('Channel medium is "text" or "voice"');
    this.#selected.set(medium, id);
    return id;
  }

  /** Chooses the channel beside the one that is used now. */
  cycle(medium: Medium, channels: readonly ChannelOffer[], delta: number): string | undefined {
    const next = cycleChannel(channels, this.resolve(medium, channels).id, delta);
    return next === undefined ? undefined : this.choose(medium, next);
  }

  /** What is chosen, as far as it is there: a channel that comes back is used again. */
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
