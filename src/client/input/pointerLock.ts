// Pointer lock state machine. The browser may refuse a request, grant it late, or end the lock at any time.
import type { InputState } from './inputState.ts';
import { releaseKeyboard } from './keyboardApi.ts';
import { syncKeyboardLock } from './keyboardLock.ts';
import { settleMouse } from './mouse.ts';

export function requestLock(input: InputState): void {
  const { canvas } = input;
  if (!canvas) return;
  canvas.tabIndex = -1;
  canvas.focus({ preventScroll: true });
  if (input.touchActive) {
    input.lockless = true;
    return;
  }
  void syncKeyboardLock(input);
  input.wantsLock = true;
  if (input.locked) {
    // The lock is being released: only a new request can keep it.
    input.entryNeeded = input.lockLifecycle && input.lockPhase === 'idle';
    if (!input.entryNeeded) input.lockPhase = 'locked';
    return;
  }
  if (!canvas.requestPointerLock) {
    input.lockless = true;
    return;
  }
  const request = ++input.lockRequest;
  input.lockPhase = 'requesting';
  const refused = (): void => lockRefused(input, request);
  try {
    // Older browsers return no promise.
    Promise.resolve(canvas.requestPointerLock()).catch(refused);
  } catch {
    refused();
  }
}

/** Releases the pointer lock without reporting a loss. */
export function exitLock(input: InputState): void {
  releaseKeyboard();
  input.wantsLock = false;
  input.entryNeeded = false;
  input.lockPhase = 'idle';
  if (input.locked) document.exitPointerLock();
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
  input.lockCallbacks?.onLockAcquired();
}

function lockEnded(input: InputState): void {
  const { lockPhase, lockLifecycle } = input;
  if (lockLifecycle && lockPhase === 'requesting') return;
  input.lockPhase = 'idle';
  input.reset();
  if (!lockLifecycle || lockPhase === 'locked') input.lockCallbacks?.onLockLost();
}

/** Browsers may report one refusal twice: as a rejection and as an event. */
export function lockRefused(input: InputState, request: number, isEvent = false): void {
  const { lockCallbacks, ui } = input;
  if (!input.lockLifecycle) {
    if (isEvent && !ui) lockCallbacks?.onLockLost();
    return;
  }
  if (request !== input.lockRequest || input.lockPhase !== 'requesting') return;
  input.lockPhase = 'idle';
  if (!input.wantsLock || ui) return;
  input.entryNeeded = true;
  lockCallbacks?.onLockRefused();
}
