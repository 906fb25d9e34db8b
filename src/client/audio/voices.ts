const MAX_VOICES = 24;

/** The one-shot sounds that are playing, with their level at the listener when they began. */
export class Voices {
  readonly #levels = new Map<AudioBufferSourceNode, number>();

  get count(): number {
    return this.#levels.size;
  }

  add(source: AudioBufferSourceNode, level: number): void {
    this.#levels.set(source, level);
    source.addEventListener('ended', () => this.#levels.delete(source));
  }

  /** Returns whether a sound of this level may start. At the limit, it replaces the quietest one that is quieter. */
  makeRoom(level: number): boolean {
    if (this.count < MAX_VOICES) return true;
    const [quietest] = [...this.#levels].sort(([, a], [, b]) => a - b);
    if (!quietest || quietest[1] >= level) return false;
    this.#stop(quietest[0]);
    return true;
  }

  stopAll(): void {
    for (const source of this.#levels.keys()) this.#stop(source);
  }

  #stop(source: AudioBufferSourceNode): void {
    source.stop();
    this.#levels.delete(source);
  }
}
