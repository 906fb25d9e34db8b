// Runs in a page: plays a scene through the sound system into an offline context, and measures the result.
import { Events } from '#core/events.ts';
import { V } from '#core/vector.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import { SoundSystem } from '../soundSystem.ts';
import type { SoundWorld } from '../soundWorld.ts';

const SAMPLE_RATE = 44_100;
const SECONDS = 1.5;

/** An offline context that can be paused like a real one before it renders. */
class PausableContext extends OfflineAudioContext {
  #state: AudioContextState = 'suspended';
  constructor() {
    super(2, SECONDS * SAMPLE_RATE, SAMPLE_RATE);
    Object.defineProperty(this, 'state', { get: () => this.#state });
  }
  override async resume(): Promise<void> {
    this.#state = 'running';
  }
  override async suspend(): Promise<void> {
    this.#state = 'suspended';
  }
  /** Runs an action when rendering reaches a time. */
  async schedule(seconds: number, action: () => void): Promise<void> {
    await super.suspend(seconds);
    action();
    await super.resume();
  }
}

let durations: number[] = [];

globalThis.AudioBufferSourceNode = class extends AudioBufferSourceNode {
  #index = 0;
  #startedAt = 0;
  override start(when?: number, offset?: number): void {
    super.start(when, offset);
    this.#startedAt = this.context.currentTime;
    this.#index = durations.push(SECONDS) - 1;
  }
  override stop(when?: number): void {
    super.stop(when);
    durations[this.#index] = this.context.currentTime - this.#startedAt;
  }
};

export interface Scene {
  readonly sound: SoundSystem;
  readonly world: { events: Events; state: string; characters: object[] };
  readonly camera: PerspectiveCamera;
  at(x: number, z: number): V;
  /** Runs an action at a time of the recording, in seconds. Each needs a time of its own. */
  later(seconds: number, action: () => void): void;
}

export interface Recording {
  /** Root mean square of each channel. */
  readonly left: number;
  readonly right: number;
  readonly peak: number;
  readonly voices: number;
  /** For each sound, the seconds until it was stopped; those that end by themselves have the recording's length. */
  readonly durations: readonly number[];
}

/** The listener stands at the origin and looks down −Z. */
export async function record(script: (scene: Scene) => unknown): Promise<Recording> {
  const context = new PausableContext();
  const world = { events: new Events(), state: 'play', characters: [] };
  const sound = new SoundSystem(world as unknown as SoundWorld, () => context as unknown as AudioContext);
  await sound.ready;
  await sound.unlock();
  const camera = new PerspectiveCamera();
  sound.update(camera);
  durations = [];
  await script({
    sound,
    world,
    camera,
    at: (x, z) => new V(x, 0, z),
    later: (seconds, action) => void context.schedule(seconds, action),
  });
  const { voices } = sound;
  const buffer = await context.startRendering();
  const channels = [buffer.getChannelData(0), buffer.getChannelData(1)];
  const [left = 0, right = 0] = channels.map((data) =>
    Math.sqrt(data.reduce((sum, x) => sum + x * x, 0) / data.length),
  );
  const peak = Math.max(...channels.map((data) => data.reduce((max, x) => Math.max(max, Math.abs(x)), 0)));
  return { left, right, peak, voices, durations };
}
