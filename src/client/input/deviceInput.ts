import type { CleanUp } from '#core/disposal.ts';
import { addDeviceListeners } from './deviceListeners.ts';
import { enterFullscreen } from './fullscreen.ts';
import { InputState, type LockCallbacks } from './inputState.ts';
import { releaseKeyboard } from './keyboardApi.ts';
import { syncKeyboardLock } from './keyboardLock.ts';
import { exitLock, lockChanged, lockRefused, requestLock } from './pointerLock.ts';

/** A window's keyboard, mouse and pointer lock. */
export class DeviceInput extends InputState {
  /** Adds the event listeners and returns a function that removes them. */
  init(canvas: HTMLElement, callbacks: LockCallbacks): CleanUp {
    const {
      onLockLost,
      onLockRefused = onLockLost,
      onLockAcquired = () => {},
      onEscape = () => {},
    } = callbacks;
    this.canvas = canvas;
    this.lockLifecycle = callbacks.onLockRefused !== undefined;
    this.lockCallbacks = { onLockLost, onLockRefused, onLockAcquired, onEscape };
    return addDeviceListeners(this, canvas);
  }

  /** Requests the pointer lock; browsers require a user gesture. */
  requestLock(): void {
    requestLock(this);
  }
  exitLock(): void {
    exitLock(this);
  }
  lockChanged(): void {
    lockChanged(this);
  }
  lockRefused(request: number): void {
    lockRefused(this, request);
  }

  /**
   * Asks when a requested pointer lock is granted or refused: the browser demands a click for both, and fullscreen uses it
   * up. Rejects when the browser refuses.
   */
  async fullscreen(): Promise<void> {
    while (this.lockPhase === 'waiting' || this.lockPhase === 'requesting') {
      await new Promise(requestAnimationFrame);
    }
    await enterFullscreen();
  }
  releaseKeyboard(): void {
    releaseKeyboard();
  }
  syncKeyboardLock(): Promise<void> {
    return syncKeyboardLock();
  }
}

/** The device input of this window. */
export const input = new DeviceInput();
