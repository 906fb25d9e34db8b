import { isWithin } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { RadioAccess } from '../chat/communicationSettings.ts';
import { isRadio, isSeated, type RadioChannel, type RadioUser, type VoiceState } from './radio.ts';

export interface VoiceOptions {
  readonly enabled: boolean;
  /** Metres that a voice carries. */
  readonly range: number;
  /** The dead talk among themselves, or not at all. */
  readonly dead: 'separate' | 'silent';
  readonly channels: readonly RadioChannel[];
}

/** Somebody who may speak and hear. */
export interface VoiceActor extends RadioUser {
  readonly team?: unknown;
  readonly inv?: {
    /** Counts its changes. */
    readonly version: number;
    /** Everything they have about them. */
    all(): readonly { readonly def: object }[];
  };
  /** The feet. */
  readonly pos: V;
  eyeWorld?(out: V): V;
}

/** How a listener hears a speaker. */
export interface VoiceRoute {
  /** Above 0, up to 1. */
  readonly gain: number;
  /** The radio channel; empty for a voice that is near. */
  readonly channel: string;
}

export interface VoiceWorld {
  readonly playing: boolean;
}

const MOST_CHANNELS = 32;
const LONGEST_LABEL = 80;
const ID = /^[a-z0-9][a-z0-9._-]{0,63}$/i;
/** How a voice fades on its way: a little faster than evenly. */
const FADING = 1.25;

const mouth = new V();
const ear = new V();

/** Where somebody's voice comes from. */
export const voicePosition = (actor: VoiceActor, out = new V()): V =>
  actor.eyeWorld ? actor.eyeWorld(out) : out.copy(actor.pos);

/** Who hears whom in a round, and how loud: the rules of its mode. */
export class VoicePolicy {
  /** Nobody hears them. */
  readonly muted = new WeakSet<object>();
  readonly #world: VoiceWorld;
  readonly #access: () => RadioAccess;
  #options: VoiceOptions = { enabled: true, range: 30, dead: 'separate', channels: [] };
  readonly #selected = new WeakMap<object, string>();
  /** Whether a radio was among somebody's things when they last changed. */
  readonly #radios = new WeakMap<object, { readonly version: number; readonly has: boolean }>();

  /** `access` says when radios may be used in this round. */
  constructor(world: VoiceWorld, access: () => RadioAccess) {
    this.#world = world;
    this.#access = access;
  }

  /** Changes the given settings and keeps the others; answers all of them. */
  configure(options: Partial<VoiceOptions>): VoiceOptions {
    this.#options = voiceOptions(this.#options, options);
    return cloneData(this.#options);
  }

  /** The radio channels that somebody may use. */
  channels(actor?: VoiceActor): readonly RadioChannel[] {
    return cloneData(this.#available(actor));
  }

  /** The id of the channel that somebody is on; empty without one. */
  channel(actor: VoiceActor): string {
    const available = this.#available(actor);
    const selected = this.#selected.get(actor);
    return (available.find(({ id }) => id === selected) ?? available[0])?.id ?? '';
  }

  select(actor: VoiceActor, id: string): string {
    if (!this.#available(actor).some((channel) => channel.id === id)) {
      throw new Error('Radio channel is not available');
    }
    this.#selected.set(actor, id);
    return id;
  }

  access(): RadioAccess {
    return this.#access();
  }

  hasRadio(actor?: VoiceActor): boolean {
    if (!actor) return false;
    return this.access() === 'always' || this.#carriesRadio(actor);
  }

  state(actor?: VoiceActor): VoiceState {
    const { enabled, range } = this.#options;
    return {
      enabled,
      range,
      channels: this.channels(actor),
      channel: actor ? this.channel(actor) : (this.#available()[0]?.id ?? ''),
      radio: this.hasRadio(actor),
      muted: actor !== undefined && this.muted.has(actor),
    };
  }

  /** How the listener hears the speaker, over the radio or through the air; missing when they don't. */
  route(
    speaker: VoiceActor | undefined,
    listener: VoiceActor | undefined,
    radio = false,
  ): VoiceRoute | undefined {
    const { enabled, dead } = this.#options;
    if (!enabled || !this.#world.playing) return undefined;
    if (!speaker || !listener || speaker === listener || this.muted.has(speaker)) return undefined;
    if (speaker.alive !== listener.alive || (!speaker.alive && dead === 'silent')) return undefined;
    return radio ? this.#overRadio(speaker, listener) : this.#throughAir(speaker, listener);
  }

  #overRadio(speaker: VoiceActor, listener: VoiceActor): VoiceRoute | undefined {
    const transmits = this.access() === 'equipped' ? isRadio(speaker.item) : this.hasRadio(speaker);
    if (!transmits || isSeated(speaker) || !this.hasRadio(listener)) return undefined;
    const channel = this.channel(speaker);
    return channel !== '' && channel === this.channel(listener) ? { gain: 1, channel } : undefined;
  }

  #throughAir(speaker: VoiceActor, listener: VoiceActor): VoiceRoute | undefined {
    const distance = voicePosition(speaker, mouth).distanceTo(voicePosition(listener, ear));
    const { range } = this.#options;
    return distance < range ? { gain: (1 - distance / range) ** FADING, channel: '' } : undefined;
  }

  #available(actor?: VoiceActor): readonly RadioChannel[] {
    return this.#options.channels.filter(({ team }) => team === undefined || team === actor?.team);
  }

  #carriesRadio({ inv }: VoiceActor): boolean {
    if (!inv) return false;
    let known = this.#radios.get(inv);
    if (known?.version !== inv.version) {
      known = { version: inv.version, has: inv.all().some(isRadio) };
      this.#radios.set(inv, known);
    }
    return known.has;
  }
}

/** The current settings with the given ones laid over them; throws what is wrong with these. */
function voiceOptions(current: VoiceOptions, given: Partial<VoiceOptions>): VoiceOptions {
  const options = { ...current, ...given };
  const { enabled, range, dead, channels } = options;
  const isValid =
    Object.keys(options).length === Object.keys(current).length &&
    typeof enabled === 'boolean' &&
    isWithin(range, 1, 500) &&
    (dead === 'separate' || dead === 'silent');
  if (!isValid) throw new Error('Invalid voice settings');
  return { enabled, range, dead, channels: radioChannels(channels) };
}

function radioChannels(channels: unknown): RadioChannel[] {
  if (!Array.isArray(channels) || channels.length > MOST_CHANNELS) {
    throw new Error(`Voice supports at most ${MOST_CHANNELS} channels`);
  }
  const known = new Set<unknown>();
  return Array.from(channels, (channel: Partial<RadioChannel> | undefined) => {
    const { id, label, team } = channel ?? {};
    if (!isId(id) || known.has(id) || !isLabel(label) || !(team === undefined || isId(team))) {
      throw new Error('Invalid radio channel');
    }
    known.add(id);
    return { id, label, ...(team !== undefined && { team }) };
  });
}

const isId = (value: unknown): value is string => typeof value === 'string' && ID.test(value);

const isLabel = (value: unknown): value is string =>
  typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_LABEL;
