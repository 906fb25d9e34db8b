import { fieldsOf } from '#core/plainData.ts';
import { savedNumber } from './savedValues.ts';

export interface VoicePreferences {
  /** Id of the input device; empty for the system's own choice. */
  readonly microphone: string;
  readonly inputGain: number;
  readonly volume: number;
  /** The microphone never transmits. */
  readonly muted: boolean;
  /** Nothing is played. */
  readonly deafen: boolean;
  /** The talk key switches talking on and off instead of being held. */
  readonly toggle: boolean;
}

export function voicePreferences(value: unknown = {}): VoicePreferences {
  const { microphone, inputGain, volume, muted, deafen, toggle } = fieldsOf(value);
  return {
    microphone: typeof microphone === 'string' ? microphone.slice(0, 256) : '',
    inputGain: savedNumber(inputGain, 0, 3, 1),
    volume: savedNumber(volume, 0, 1, 1),
    muted: muted === true,
    deafen: deafen === true,
    toggle: toggle === true,
  };
}
