const FREQUENCY_HZ = 900;
const GAIN = 0.14;
const ATTACK_SECONDS = 0.035;
/** The time constant of the fade at the end, without which the tone ends in a click. */
const RELEASE_SECONDS = 0.005;

/** Both exist once the player has unlocked sound. */
export interface AudioOutput {
  readonly ctx?: AudioContext | undefined;
  readonly master?: AudioNode | undefined;
}

/** Starts a continuous sine tone, and returns a function that stops it. */
export function startDeathTone(context: AudioContext, output: AudioNode): () => void {
  const oscillator = context.createOscillator();
  const volume = context.createGain();
  oscillator.frequency.value = FREQUENCY_HZ;
  volume.gain.setValueAtTime(0, context.currentTime);
  volume.gain.linearRampToValueAtTime(GAIN, context.currentTime + ATTACK_SECONDS);
  oscillator.connect(volume).connect(output);
  oscillator.onended = () => {
    oscillator.disconnect();
    volume.disconnect();
  };
  oscillator.start();
  return () => {
    const now = context.currentTime;
    volume.gain.setTargetAtTime(0, now, RELEASE_SECONDS);
    oscillator.stop(now + 10 * RELEASE_SECONDS);
  };
}
