const MAX_VOICES = 24;
/** The resolution of a recording's envelope, in seconds. */
const ENVELOPE_STEP = 0.02;

interface Voice {
  /** The peak level at the listener. */
  readonly level: number;
  readonly startedAt: number;
  readonly envelope: Float32Array;
}

/** The one-shot sounds that are playing. */
export class Voices {
  readonly #voices = new Map<AudioBufferSourceNode, Voice>();
  readonly #envelopes = new WeakMap<AudioBuffer, Float32Array>();

  get count(): number {
    return this.#voices.size;
  }

  /** Call when the source starts. */
  add(source: AudioBufferSourceNode, buffer: AudioBuffer, level: number): void {
    const envelope = this.#envelopes.get(buffer) ?? remainingLevels(buffer);
    this.#envelopes.set(buffer, envelope);
    this.#voices.set(source, { level, startedAt: source.context.currentTime, envelope });
    source.addEventListener('ended', () => this.#voices.delete(source));
  }

  /** Returns whether a sound of this level may start. At the limit, it replaces the one that is quietest by now. */
  makeRoom(level: number): boolean {
    if (this.count < MAX_VOICES) return true;
    let quietest: AudioBufferSourceNode | undefined;
    let lowest = level;
    for (const [source, voice] of this.#voices) {
      const present = presentLevel(source, voice);
      if (present < lowest) [quietest, lowest] = [source, present];
    }
    if (quietest) this.#stop(quietest);
    return quietest !== undefined;
  }

  stopAll(): void {
    for (const source of this.#voices.keys()) this.#stop(source);
  }

  #stop(source: AudioBufferSourceNode): void {
    source.stop();
    this.#voices.delete(source);
  }
}

function presentLevel({ context, playbackRate }: AudioBufferSourceNode, voice: Voice): number {
  const position = (context.currentTime - voice.startedAt) * playbackRate.value;
  return voice.level * (voice.envelope[Math.floor(position / ENVELOPE_STEP)] ?? 0);
}

/** For each step of a recording, the loudest level from there to its end, as a fraction of its peak. */
function remainingLevels(buffer: AudioBuffer): Float32Array {
  const samples = buffer.getChannelData(0);
  const stepSamples = Math.round(ENVELOPE_STEP * buffer.sampleRate);
  const levels = new Float32Array(Math.ceil(samples.length / stepSamples));
  let loudest = 0;
  for (let i = samples.length - 1; i >= 0; i--) {
    loudest = Math.max(loudest, Math.abs(samples[i] ?? 0));
    if (i % stepSamples === 0) levels[i / stepSamples] = loudest;
  }
  return levels.map((level) => level / (loudest || 1));
}
