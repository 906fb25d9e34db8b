import { communicationFor } from '#game/world/chat/communicationFor.ts';
import type { RadioChannel, VoiceState } from '#session/voice/radio.ts';
import { type VoiceOptions, VoicePolicy } from '#session/voice/voicePolicy.ts';
import type { Somebody } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The round's voice chat policy. */
export interface VoiceServices {
  /** Applies a partial update. */
  configure(options: Partial<VoiceOptions>): VoiceOptions;
  inspect(actor: Somebody): VoiceState;
  /** The radio channels that the character may use. */
  channels(actor: Somebody): readonly RadioChannel[];
  select(actor: Somebody, channel: string): string;
  /** Mutes or unmutes the character for all listeners. */
  mute(actor: Somebody, isMuted?: boolean): void;
}

export function voiceFamily({ world, mode, active, actor }: ServiceContext): VoiceServices {
  const policy = new VoicePolicy(world, () => communicationFor(world).radioAccess);
  // The voice router reads the policy from the mode.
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
      const person = actor(who);
      if (typeof isMuted !== 'boolean') throw new Error('Mute expects a boolean');
      if (isMuted) policy.muted.add(person);
      else policy.muted.delete(person);
    },
  });
}
