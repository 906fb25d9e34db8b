import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import { VOICE_RATE, VOICE_SAMPLES, type VoiceFrame } from '#session/protocol/voiceFrames.ts';

/** Seconds ahead of the audio clock: a speaker's first frame, a late frame, and the longest queue. */
const LEAD = { first: 0.04, late: 0.015, max: 0.2 };
/** More than a full server can cause; bounds what a hostile one can allocate. */
const MAX_SPEAKERS = 256;
const MAX_PLAYING_FRAMES = 1024;

/** −1 (left) to 1. Speakers within a metre are panned less. */
export function stereoPan([x, , z]: VoiceFrame['position'], ear: V, yaw: number): number {
  const dx = x - ear.x;
  const dz = z - ear.z;
  return clamp((dx * Math.cos(yaw) - dz * Math.sin(yaw)) / Math.max(1, Math.hypot(dx, dz)), -1, 1);
}

/**
 * Frames that start exactly on a sample can overlap by that sample, depending on how the time was rounded, and every
 * overlap is a click.
 */
const betweenSamples = (seconds: number, rate: number): number => (Math.floor(seconds * rate) + 0.5) / rate;

/** Plays each speaker's frames back to back, behind a small jitter buffer. */
export class VoicePlayback {
  readonly context: AudioContext;
  readonly master: GainNode;
  /** By speaker id: the audio clock time at which the next frame starts. */
  readonly nextTimes = new Map<number, number>();
  readonly #sources = new Set<AudioBufferSourceNode>();

  constructor(context: AudioContext) {
    this.context = context;
    this.master = context.createGain();
    this.master.connect(context.destination);
  }

  /** Returns false if the frame was dropped. Without `pan`, it isn't panned. */
  play({ id, gain, samples }: VoiceFrame, pan: number | undefined): boolean {
    const { context, nextTimes } = this;
    if (context.state !== 'running' || this.#sources.size >= MAX_PLAYING_FRAMES) return false;
    const now = context.currentTime;
    const next = nextTimes.get(id) ?? now + LEAD.first;
    if (next > now + LEAD.max) return false;

    const source = context.createBufferSource();
    source.buffer = context.createBuffer(1, VOICE_SAMPLES, VOICE_RATE);
    source.buffer.copyToChannel(samples, 0);
    const volume = context.createGain();
    volume.gain.value = gain;
    const nodes: AudioNode[] = [source, volume];
    if (pan !== undefined) {
      const panner = context.createStereoPanner();
      panner.pan.value = pan;
      nodes.push(panner);
    }
    for (const [index, node] of nodes.entries()) node.connect(nodes[index + 1] ?? this.master);
    source.onended = () => {
      this.#sources.delete(source);
      for (const node of nodes) node.disconnect();
    };
    const start = betweenSamples(Math.max(now + LEAD.late, next), context.sampleRate);
    source.start(start);
    this.#sources.add(source);
    if (nextTimes.size >= MAX_SPEAKERS) nextTimes.clear();
    nextTimes.set(id, start + VOICE_SAMPLES / VOICE_RATE);
    return true;
  }

  stop(): void {
    for (const source of this.#sources) source.stop();
    this.#sources.clear();
    this.nextTimes.clear();
  }
}
