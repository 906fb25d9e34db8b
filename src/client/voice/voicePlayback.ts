import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import { VOICE_RATE, VOICE_SAMPLES, type VoiceFrame } from '#session/protocol/voiceFrames.ts';

/** Seconds ahead of the audio clock: a speaker's first frame, a late frame, and the longest queue. */
const LEAD = { first: 0.04, late: 0.015, max: 0.2 };
const FRAME_SECONDS = VOICE_SAMPLES / VOICE_RATE;
/** Speech fades for so long where it begins and where it breaks off. Less than a late frame's lead, to be undone in time. */
const FADE_SECONDS = 0.005;
/** More than a full server can cause; bounds what a hostile one can allocate. */
const MAX_SPEAKERS = 256;
const MAX_PLAYING_FRAMES = 1024;

/** What a speaker's next frame follows. */
interface Tail {
  /** On the audio clock. */
  readonly end: number;
  /** 0 if the next frame doesn't continue it. */
  readonly gain: number;
  /** Fades out at the end, unless a frame follows. */
  readonly volume?: AudioParam;
}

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

/** Plays each speaker's frames back to back, behind a small jitter buffer, and fades at gaps, which would click. */
export class VoicePlayback {
  readonly context: AudioContext;
  readonly master: GainNode;
  /** By speaker id. */
  readonly #tails = new Map<number, Tail>();
  readonly #sources = new Set<AudioBufferSourceNode>();

  constructor(context: AudioContext) {
    this.context = context;
    this.master = context.createGain();
    this.master.connect(context.destination);
  }

  /** Returns false if the frame was dropped. Without `pan`, it isn't panned. */
  play({ id, gain, samples }: VoiceFrame, pan: number | undefined): boolean {
    const { context } = this;
    if (context.state !== 'running' || this.#sources.size >= MAX_PLAYING_FRAMES) return false;
    const now = context.currentTime;
    const tail = this.#tails.get(id) ?? { end: now + LEAD.first, gain: 0 };
    if (tail.end > now + LEAD.max) {
      this.#tails.set(id, { end: tail.end, gain: 0 });
      return false;
    }

    const source = context.createBufferSource();
    source.buffer = context.createBuffer(1, VOICE_SAMPLES, VOICE_RATE);
    source.buffer.copyToChannel(samples, 0);
    const volume = context.createGain();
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
    const earliest = now + LEAD.late;
    const start = betweenSamples(Math.max(earliest, tail.end), context.sampleRate);
    const isLate = tail.end < earliest;
    if (!isLate) tail.volume?.cancelScheduledValues(tail.end - FADE_SECONDS);
    shapeVolume(volume.gain, isLate ? 0 : tail.gain, gain, start);
    source.start(start);
    this.#sources.add(source);
    if (this.#tails.size >= MAX_SPEAKERS) this.#tails.clear();
    this.#tails.set(id, { end: start + FRAME_SECONDS, volume: volume.gain, gain });
    return true;
  }

  forget(speaker: number): void {
    this.#tails.delete(speaker);
  }

  stop(): void {
    for (const source of this.#sources) source.stop();
    this.#sources.clear();
    this.#tails.clear();
  }
}

/** The volume of a frame: from that of the frame before it to its own, and at last out. */
function shapeVolume(volume: AudioParam, from: number, gain: number, start: number): void {
  const end = start + FRAME_SECONDS;
  volume.setValueAtTime(from, start);
  volume.linearRampToValueAtTime(gain, start + FADE_SECONDS);
  volume.setValueAtTime(gain, end - FADE_SECONDS);
  volume.linearRampToValueAtTime(0, end);
}
