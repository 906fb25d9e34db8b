import { isWithin } from '#core/checks.ts';
import { cloneData } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { RadioAccess } from '../chat/communicationSettings.ts';
import { isRadio, type RadioChannel, type RadioUser, type VoiceState } from './radio.ts';

export interface VoiceOptions {
  readonly enabled: boolean;
  /** Proximity voice range in metres. */
  readonly range: number;
  /** Whether dead players can talk to each other or not at all. */
  readonly dead: 'separate' | 'silent';
  readonly channels: readonly RadioChannel[];
}

/** A speaker or listener. */
export interface VoiceActor extends RadioUser {
  readonly team?: unknown;
  readonly inv?: {
    /** Incremented on every inventory change. */
    readonly version: number;
    /** All carried items. */
    all(): readonly { readonly def: object }[];
  };
  /** Position of the feet. */
  readonly pos: V;
  eyeWorld?(out: V): V;
}

/** How a listener hears a speaker. */
export interface VoiceRoute {
  /** In (0, 1]. */
  readonly gain: number;
  /** The radio channel; empty for proximity voice. */
  readonly channel: string;
}

export interface VoiceWorld {
  readonly playing: boolean;
}

const MAX_CHANNELS = 32;
const MAX_LABEL_LENGTH = 80;
const ID = /^[a-z0-9][a-z0-9._-]{0,63}$/i;
/** Exponent of the distance attenuation; slightly steeper than linear. */
const FALLOFF_EXPONENT = 1.25;

const mouth = new V();
const ear = new V();

/** Where an actor speaks and listens from: the eyes, or else the feet. */
export const voicePosition = (actor: VoiceActor, out = new V()): V =>
  actor.eyeWorld ? actor.eyeWorld(out) : out.copy(actor.pos);

/** A mode's voice chat rules: who hears whom, and at what gain. */
export class VoicePolicy {
  readonly muted = new WeakSet<object>();
  readonly #world: VoiceWorld;
  readonly #access: () => RadioAccess;
  #options: VoiceOptions = { enabled: true, range: 30, dead: 'separate', channels: [] };
  readonly #selected = new WeakMap<object, string>();
  /** Caches whether an inventory holds a radio, per inventory version. */
  readonly #radios = new WeakMap<object, { readonly version: number; readonly has: boolean }>();

  /** `access` returns the current round's radio access rule. */
  constructor(world: VoiceWorld, access: () => RadioAccess) {
    this.#world = world;
    this.#access = access;
  }

  /** Merges the given options into the current ones and returns the result. */
  configure(options: Partial<VoiceOptions>): VoiceOptions {
    this.#options = voiceOptions(this.#options, options);
    return cloneData(this.#options);
  }

  /** The radio channels available to an actor. */
  channels(actor?: VoiceActor): readonly RadioChannel[] {
    return cloneData(this.#available(actor));
  }

  /** Id of the actor's current channel; empty if there is none. */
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

  /** How the listener hears the speaker, by radio or proximity. Undefined if inaudible. */
  route(
    speaker: VoiceActor | undefined,
    listener: VoiceActor | undefined,
    radio = false,
  ): VoiceRoute | undefined {
    const { enabled, dead } = this.#options;
    if (!enabled || !this.#world.playing) return undefined;
    if (!speaker || !listener || speaker === listener || this.muted.has(speaker)) return undefined;
    if (speaker.alive !== listener.alive || (!speaker.alive && dead === 'silent')) return undefined;
    return radio ? this.#radioRoute(speaker, listener) : this.#proximityRoute(speaker, listener);
  }

  #radioRoute(speaker: VoiceActor, listener: VoiceActor): VoiceRoute | undefined {
    const transmits = this.access() === 'equipped' ? isRadio(speaker.item) : this.hasRadio(speaker);
    if (!transmits || speaker.seated || !this.hasRadio(listener)) return undefined;
    const channel = this.channel(speaker);
    return channel !== '' && channel === this.channel(listener) ? { gain: 1, channel } : undefined;
  }

  #proximityRoute(speaker: VoiceActor, listener: VoiceActor): VoiceRoute | undefined {
    const distance = voicePosition(speaker, mouth).distanceTo(voicePosition(listener, ear));
    const { range } = this.#options;
    return distance < range ? { gain: (1 - distance / range) ** FALLOFF_EXPONENT, channel: '' } : undefined;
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

/** Merges and validates voice options. Throws if they are invalid. */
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
  if (!Array.isArray(channels) || channels.length > MAX_CHANNELS) {
    throw new Error(`Voice supports at most ${MAX_CHANNELS} channels`);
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
  typeof value === 'string' && value.trim() !== '' && value.length <= MAX_LABEL_LENGTH;
