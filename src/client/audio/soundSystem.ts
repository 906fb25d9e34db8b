import { SOUNDS, type SoundId, type SoundRow } from '#content/stock/sounds.ts';
import { Disposal } from '#core/disposal.ts';
import { V } from '#core/vector.ts';
import { readAsset } from '#scene/modelFiles/assetFiles.ts';
import type { Camera } from '#scene/three.ts';
import { type AudioOutput, attenuation, connectChain, createOutput, moveListener } from './audioGraph.ts';
import { playWorldEvents } from './eventSounds.ts';
import { Footsteps } from './footsteps.ts';
import type { PlayOptions, SoundWorld } from './soundWorld.ts';
import { Voices } from './voices.ts';

/** Events after which the browser may allow sound again. */
const RECOVERY_EVENTS = ['pointerdown', 'pointerup', 'touchend', 'click', 'keydown', 'visibilitychange'];

const ROWS = new Map(
  Object.entries(SOUNDS).filter((entry): entry is [string, SoundRow] => entry[0] !== 'master'),
);

/** Positional sound for a world. Silent until `unlock` is called in a user gesture, and inert without audio output. */
export class SoundSystem {
  readonly world: SoundWorld;
  /** Decoded recordings by sound key. */
  readonly buffers = new Map<string, AudioBuffer>();
  /** Resolves when every file has loaded or failed. */
  readonly ready: Promise<void>;
  wantsSound = false;
  readonly #output: AudioOutput | undefined;
  readonly #footsteps = new Footsteps();
  readonly #voices = new Voices();
  readonly #listener = new V();
  readonly #owned = new Disposal();

  constructor(world: SoundWorld, createContext = (): AudioContext => new AudioContext()) {
    this.world = world;
    this.#output = createOutput(createContext);
    this.ready = this.load();
    if (!this.#output) return;
    this.#owned.add(() => void this.ctx?.close().catch(() => {}));
    this.#owned.add(playWorldEvents(world, (key, pos, options) => this.play(key, pos, options)));
    this.#recoverOnInput();
    this.#stopStepsWhenHidden();
    // A browser that allows autoplay starts the context running.
    this.pause();
  }

  get ctx(): AudioContext | undefined {
    return this.#output?.ctx;
  }

  /** The gain that every game sound passes through. */
  get master(): GainNode | undefined {
    return this.#output?.master;
  }

  /** The number of one-shot sounds that are playing. */
  get voices(): number {
    return this.#voices.count;
  }

  async load(): Promise<void> {
    const { ctx } = this;
    if (!ctx) return;
    const files = new Set([...ROWS.values()].map(({ file }) => file));
    const loadFile = async (file: string): Promise<void> => {
      try {
        const buffer = await ctx.decodeAudioData(new Uint8Array(await readAsset(file)).buffer);
        for (const [key, row] of ROWS) if (row.file === file) this.buffers.set(key, buffer);
      } catch {
        console.warn('Sound failed to load:', file);
      }
    };
    await Promise.all([...files].map(loadFile));
  }

  /** Call inside a user gesture. Resolves to whether sound is running. */
  async unlock(): Promise<boolean> {
    this.wantsSound = true;
    const { ctx } = this;
    if (!ctx || ctx.state === 'closed') return false;
    // Also when it reports "running": a suspension may be pending.
    await ctx.resume().catch(() => {});
    // Paused before it had resumed, Chromium's context would report "running", and stay silent from then on.
    if (!this.wantsSound) this.pause();
    return ctx.state === 'running';
  }

  pause(): void {
    this.wantsSound = false;
    this.ctx?.suspend().catch(() => {});
  }

  /** Plays a sound once. A local sound is the player's own: it has no position and is never dropped. */
  play(key: SoundId, pos?: V, { rate = 1, volume = 1, local = false }: PlayOptions = {}): void {
    const [output, row, buffer] = [this.#output, ROWS.get(key), this.buffers.get(key)];
    if (output?.ctx.state !== 'running' || !row || !buffer) return;
    const fullLevel = (row.volume ?? 1) * volume;
    const level = fullLevel * (pos && !local ? attenuation(row, pos.distanceTo(this.#listener)) : 1);
    if (!local && level === 0) return;
    if (!this.#voices.makeRoom(level) && !local) return;
    const source = new AudioBufferSourceNode(output.ctx, { buffer, playbackRate: rate });
    const { gain } = connectChain(output, source, row, local ? undefined : pos);
    gain.gain.value = fullLevel;
    this.#voices.add(source, buffer, level);
    source.start();
  }

  /** Call once a frame, after the camera is placed. */
  update(camera: Camera): void {
    camera.getWorldPosition(this.#listener);
    const output = this.#output;
    if (output?.ctx.state !== 'running') return;
    moveListener(output.ctx.listener, camera);
    const buffer = this.buffers.get('footsteps');
    if (buffer) this.#footsteps.update(output, buffer, this.world, this.#listener);
  }

  /** Stops every sound, so that a round doesn't begin with the end of the last one. */
  reset(): void {
    this.#footsteps.stopAll();
    this.#voices.stopAll();
  }

  dispose(): void {
    this.#owned.dispose();
  }

  /** No gesture survives a page load, and the system can interrupt audio: retry on later input while playing. */
  #recoverOnInput(): void {
    const retry = (): void => {
      const isPlaying = this.wantsSound && this.world.state === 'play' && !document.hidden;
      if (isPlaying && this.ctx?.state !== 'running') void this.unlock();
    };
    const listeners = new AbortController();
    const options = { capture: true, passive: true, signal: listeners.signal };
    for (const name of RECOVERY_EVENTS) document.addEventListener(name, retry, options);
    window.addEventListener('focus', retry, options);
    this.#owned.add(() => listeners.abort());
  }

  /** A hidden window has no frames, and so no `update` that ends the loops. The next frame starts them again. */
  #stopStepsWhenHidden(): void {
    const stop = (): void => {
      if (document.hidden) this.#footsteps.stopAll();
    };
    document.addEventListener('visibilitychange', stop);
    this.#owned.add(() => document.removeEventListener('visibilitychange', stop));
  }
}
