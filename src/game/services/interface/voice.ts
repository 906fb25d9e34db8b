import { communicationFor } from '#game/world/chat/communicationFor.ts';
import type { RadioChannel, VoiceState } from '#session/voice/radio.ts';
import { type VoiceOptions, VoicePolicy } from '#session/voice/voicePolicy.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The round's voice chat policy. */
export interface VoiceServices {
  /** Applies a partial update. */
  configure(options: Partial<VoiceOptions>): VoiceOptions;
  inspect(actor: ActorRef): VoiceState;
  /** The radio channels that the character may use. */
  channels(actor: ActorRef): readonly RadioChannel[];
  select(actor: ActorRef, channel: string): string;
  /** Mutes or unmutes the character for all listeners. */
  mute(actor: ActorRef, isMuted?: boolean): void;
}

/** The mode's voice policy, which is created with its services. */
export function voicePolicyOf(mode: {
  readonly game: object;
  readonly voicePolicy?: VoicePolicy;
}): VoicePolicy | undefined {
  return mode.game && mode.voicePolicy;
}

export function createVoiceServices({ world, mode, active, actor }: ServiceContext): VoiceServices {
  const policy = new VoicePolicy(world, () => communicationFor(world).settings.radioAccess);
  (mode as { voicePolicy?: VoicePolicy }).voicePolicy = policy;
  return Object.freeze<VoiceServices>({
    configure(options) {
      active();
      return policy.configure(options);
    },
    inspect: (who) => policy.state(actor(who)),
    channels: (who) => policy.channels(actor(who)),
    select: (who, channel) => policy.select(actor(who), channel),
    mute(who, isMuted = true) {
      const character = actor(who);
      if (typeof isMuted !== 'boolean') throw new Error('Mute expects a boolean');
      if (isMuted) policy.muted.add(character);
      else policy.muted.delete(character);
    },
  });
}
