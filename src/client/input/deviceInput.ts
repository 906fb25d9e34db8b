import type { CleanUp } from '#core/disposal.ts';
import { InputState, type LockCallbacks } from './inputState.ts';
import { releaseKeyboard } from './keyboardApi.ts';
import { syncKeyboardLock } from './keyboardLock.ts';
import { listen } from './listen.ts';
import { exitLock, lockChanged, lockRefused, requestLock } from './mouseCapture.ts';

/** The devices of one window, and its hold on the mouse. */
export class DeviceInput extends InputState {
  /** Listens from now on; answers what ends it. */
  init(canvas: HTMLElement, callbacks: LockCallbacks): CleanUp {
    const { onLockLost, onLockRefused = onLockLost, onLockAcquired = () => {} } = callbacks;
    this.canvas = canvas;
    this.lockLifecycle = callbacks.onLockRefused !== undefined;
    this.lockCallbacks = { onLockLost, onLockRefused, onLockAcquired };
    return listen(this, canvas);
  }

  /** Takes the mouse for the game; browsers want that to come from a click. */
  requestLock(): void {
    requestLock(this);
  }
  exitLock(): void {
    exitLock(this);
  }
  lockChanged(): void {
    lockChanged(this);
  }
  lockRefused(request: number, isEvent?: boolean): void {
    lockRefused(this, request, isEvent);
  }

  /** Fails when the browser refuses. */
  async fullscreen(): Promise<void> {
    if (!document.fullscreenElement) await document.documentElement.requestFullscreen();
  }
  releaseKeyboard(): void {
    releaseKeyboard();
  }
  syncKeyboardLock(): Promise<void> {
    return syncKeyboardLock(this);
  }
}

/** This window's. */
export const input = new DeviceInput();
