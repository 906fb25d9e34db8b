import { API_CAPABILITIES } from '#content/packages/apiCapabilities.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { Capture } from './screenDefinition.ts';
import {
  describeScreen,
  guarded,
  type ScreenEntry,
  type ScreenHandle,
  type ScreenOwner,
} from './screenEntry.ts';

type EffectiveCapture = Capture & { readonly modal: boolean };

/** The observable part of the screen manager: the stack, the pause claims, and batched change notification. */
export class ScreenState {
  /** Incremented when a session starts or ends. Compare it across a wait to detect that the caller is outdated. */
  session = 0;
  /** Bottom first. */
  protected readonly stack: ScreenEntry[] = [];
  /** The name of each claim, by screen entry or owner. */
  protected readonly pauseClaims = new Map<ScreenOwner, string>();
  readonly #listeners = new Set<() => void>();
  #batchDepth = 0;
  #hasChanged = false;

  top(): ScreenHandle | undefined {
    return this.stack.at(-1)?.handle;
  }

  isOpen(id: string): boolean {
    return this.stack.some(({ definition }) => definition.id === id);
  }

  /** An input is captured if any open screen captures it. */
  effective(): EffectiveCapture {
    const any = (key: keyof Capture) => this.stack.some(({ definition }) => definition.capture[key]);
    return {
      cursor: any('cursor'),
      keyboard: any('keyboard'),
      camera: any('camera'),
      movement: any('movement'),
      actions: any('actions'),
      modal: this.stack.some(({ definition }) => definition.modal),
    };
  }

  /** Only the same owner can release its claim. */
  requestPause(owner: ScreenOwner): void {
    if (this.pauseClaims.has(owner)) return;
    this.pauseClaims.set(owner, typeof owner === 'string' ? owner : 'owner');
    this.changed();
  }

  releasePause(owner: ScreenOwner): void {
    if (this.pauseClaims.delete(owner)) this.changed();
  }

  pauseRequested(): boolean {
    return this.pauseClaims.size > 0;
  }

  pauseOwners(): string[] {
    return [...this.pauseClaims.values()];
  }

  inspect() {
    return {
      version: API_CAPABILITIES.screens[0],
      session: this.session,
      stack: this.stack.map(describeScreen),
      capture: this.effective(),
      paused: this.pauseRequested(),
      pauseOwners: this.pauseOwners(),
    };
  }

  subscribe(listener: (screens: this) => void): CleanUp {
    const call = (): void => listener(this);
    this.#listeners.add(call);
    return () => void this.#listeners.delete(call);
  }

  /** Notifies the listeners once after `work`, even if it throws, however many changes it makes. */
  batch<Result>(work: () => Result): Result {
    this.#batchDepth++;
    try {
      return work();
    } finally {
      this.#batchDepth--;
      this.#flush();
    }
  }

  protected changed(): void {
    this.#hasChanged = true;
    this.#flush();
  }

  #flush(): void {
    if (this.#batchDepth > 0 || !this.#hasChanged) return;
    this.#hasChanged = false;
    for (const listener of [...this.#listeners]) guarded(listener);
  }
}
