// Pointer lock state machine. The browser may refuse a request, grant it late, or end the lock at any time.
import { windowFullscreen } from './fullscreen.ts';
import type { InputState } from './inputState.ts';
import { settleMouse } from './mouse.ts';

/** For 1.25 s after Escape has ended a lock, Chromium refuses the next one. */
const RETRY_PERIOD_MS = 1500;
const RETRY_INTERVAL_MS = 250;
/** The browser handles a key after the page has, and then Escape ends the lock. */
const ESCAPE_HANDLING_MS = 50;
/** The browser keeps the release from the page if it has granted a lock since the press. */
const MAX_ESCAPE_MS = 1500;

export function requestLock(input: InputState): void {
  const { canvas } = input;
  if (!canvas) return;
  canvas.tabIndex = -1;
  canvas.focus({ preventScroll: true });
  if (input.touchActive) {
    input.lockless = true;
    return;
  }
  input.wantsLock = true;
  // In phase "idle", the lock is being released.
  if (input.locked && input.lockPhase !== 'idle') {
    input.lockPhase = 'locked';
    input.entryNeeded = false;
    return;
  }
  if (!canvas.requestPointerLock) {
    input.lockless = true;
    return;
  }
  input.lockPhase = 'waiting';
  input.retryUntil = performance.now() + RETRY_PERIOD_MS;
  askBrowser(input);
}

/** Asks once neither Escape nor the release of the previous lock would end the new one. */
function askBrowser(input: InputState): void {
  if (input.lockPhase !== 'waiting' || input.locked) return;
  const delay = input.escapeEndsAt - performance.now();
  if (delay > 0) {
    setTimeout(() => askBrowser(input), delay);
    return;
  }
  const request = ++input.lockRequest;
  input.lockPhase = 'requesting';
  const granted = (): void => {
    input.grantedRequest = request;
  };
  const refused = (): void => lockRefused(input, request);
  try {
    // Older browsers return no promise.
    Promise.resolve(input.canvas?.requestPointerLock()).then(granted, refused);
  } catch {
    refused();
  }
}

/** Releases the pointer lock without reporting a loss. */
export function exitLock(input: InputState): void {
  input.wantsLock = false;
  input.entryNeeded = false;
  input.lockPhase = 'idle';
  if (input.locked) document.exitPointerLock();
}

export function escapePressed(input: InputState): void {
  input.escapeEndsAt = performance.now() + MAX_ESCAPE_MS;
}

export function escapeReleased(input: InputState): void {
  input.escapeEndsAt = performance.now() + ESCAPE_HANDLING_MS;
  askBrowser(input);
}

/** Keeps the Escape that resumes play from the browser. A busy one would use it on the lock that it has just granted. */
export function keepEscape(input: InputState, event: KeyboardEvent): void {
  if (event.code === 'Escape' && input.lockPhase === 'waiting') event.preventDefault();
}

/** The window lost the focus: the release of Escape will not be reported, and the browser would refuse the lock. */
export function stopWaiting(input: InputState): void {
  input.escapeEndsAt = Number.NEGATIVE_INFINITY;
  if (input.lockPhase === 'waiting') needClick(input);
}

export function lockChanged(input: InputState): void {
  if (input.locked) lockGranted(input);
  else lockEnded(input);
}

function lockGranted(input: InputState): void {
  const { wantsLock, ui, touchActive } = input;
  const mayPlay = !ui && !touchActive && input.worldPlaying?.() !== false;
  const mayHold = !input.lockLifecycle || (mayPlay && !input.unfocused && !document.hidden);
  // The grant may arrive after the lock was given up.
  if (!wantsLock || !mayHold) {
    input.lockPhase = 'idle';
    input.entryNeeded = wantsLock && mayPlay;
    input.wantsLock = false;
    input.reset();
    document.exitPointerLock();
    return;
  }
  input.lockPhase = 'locked';
  input.entryNeeded = false;
  settleMouse(input);
  if (!windowFullscreen().matches) input.followsWindow = false;
  input.lockCallbacks?.onLockAcquired();
}

function lockEnded(input: InputState): void {
  const { lockPhase, lockLifecycle } = input;
  if (lockPhase === 'waiting') {
    askBrowser(input);
    return;
  }
  if (lockPhase === 'requesting') {
    // Either the previous lock's end is reported late, or the new lock has ended before it was reported.
    if (input.grantedRequest === input.lockRequest) needClick(input);
    return;
  }
  input.lockPhase = 'idle';
  input.reset();
  const isLost = lockPhase === 'locked';
  // Unlike Escape, F11 ends the window's full screen. That frees the mouse, but doesn't pause.
  if (isLost && document.hasFocus() && input.followsWindow && !windowFullscreen().matches) {
    requestLock(input);
    return;
  }
  input.escapeEndedLock = isLost && document.hasFocus();
  if (input.escapeEndedLock) input.lockCallbacks?.onEscape();
  if (isLost || !lockLifecycle) input.lockCallbacks?.onLockLost();
}

/** Browsers may report one refusal twice: as a rejection and as an event. */
export function lockRefused(input: InputState, request: number): void {
  if (request !== input.lockRequest || input.lockPhase !== 'requesting') return;
  if (performance.now() > input.retryUntil) {
    needClick(input);
    return;
  }
  input.lockPhase = 'waiting';
  input.entryNeeded = !input.ui;
  setTimeout(() => askBrowser(input), RETRY_INTERVAL_MS);
}

function needClick(input: InputState): void {
  input.lockPhase = 'idle';
  if (!input.wantsLock || input.ui) return;
  input.entryNeeded = true;
  input.lockCallbacks?.onLockRefused();
}
