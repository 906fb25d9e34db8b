// The current state of a window's input devices. Keys are physical codes ("KeyW"), independent of layout; the mouse
// adds "MouseLeft", "MouseRight", "WheelUp" and "WheelDown".
import { isEditableTarget } from './editableTarget.ts';
import { LogicalInput } from './logicalInput.ts';
import { WheelNotches } from './wheelNotches.ts';

/** The input groups that open screens capture from the game. */
interface ScreenCapture {
  readonly cursor: boolean;
  readonly keyboard: boolean;
  readonly camera: boolean;
  readonly movement: boolean;
  readonly actions: boolean;
  readonly modal: boolean;
}

export interface LockCallbacks {
  /** The pointer lock was lost. */
  readonly onLockLost: () => void;
  /** The browser requires a click first. Without this callback, every unlock and refusal goes to `onLockLost`. */
  readonly onLockRefused?: (() => void) | undefined;
  readonly onLockAcquired?: (() => void) | undefined;
  /** Escape ended the pointer lock. The browser keeps that key press from the page. Runs before `onLockLost`. */
  readonly onEscape?: (() => void) | undefined;
}

/** Keys whose browser default is never prevented. */
const BROWSER_KEYS = new Set(['Escape', 'F5', 'F11', 'F12']);

export class InputState {
  /** Mouse look multiplier. */
  sensitivity = 1;
  readonly logical = new LogicalInput();
  /** Whether touch controls are on. */
  touchActive = false;
  /** Keys whose press was consumed; ignored until released. */
  readonly consumedKeys = new Set<string>();
  /** Keys whose last press the interface used. Still held, they type nothing into the field that it opened. */
  readonly usedKeys = new Set<string>();
  /** Keys currently held. */
  readonly down = new Set<string>();
  /** Keys pressed since the last frame. */
  readonly pressed = new Set<string>();
  /** Mouse delta since the last frame, in pixels; right and down are positive. */
  mouseDX = 0;
  mouseDY = 0;
  /** Wheel notches since the last frame; down is positive. */
  wheel = 0;
  readonly wheelNotches = new WheelNotches();
  /** Whether the left button was pressed since the last frame. */
  clicked = false;
  mouseHeld = false;
  /** Whether the right button was pressed since the last frame. */
  rightClicked = false;
  rightHeld = false;
  /** Allows looking without pointer lock, as on touch screens. */
  lockless = false;
  /** A screen with a cursor is open: looking and shooting are off. */
  ui = false;
  screenCapture: ScreenCapture | undefined;
  /** Ctrl or Meta is held in the Studio, where they start shortcuts. */
  authoringModifiers = false;
  /** The pointer lock target. */
  canvas: HTMLElement | undefined;
  /** The window has lost keyboard focus. */
  unfocused = false;
  /** When the window last gained keyboard focus, comparable with `performance.now()`. */
  focusedAt = Number.NEGATIVE_INFINITY;

  /** While "waiting", the page wants the lock and the browser is not asked yet. */
  lockPhase: 'idle' | 'waiting' | 'requesting' | 'locked' = 'idle';
  wantsLock = false;
  /** The browser grants the pointer lock only after a click, so the page prompts for one. */
  entryNeeded = false;
  /** Request counter, used to ignore late answers to older requests. */
  lockRequest = 0;
  /** The last request that the browser granted. */
  grantedRequest = 0;
  /** Until this `performance.now()` time, a refused request is repeated. */
  retryUntil = 0;
  /** Unlike `down`, these two outlast `reset`. They are comparable with `performance.now()`. */
  escapePressedAt = 0;
  /** Until then, Escape may be down, and would end a new lock. */
  escapeEndsAt = Number.NEGATIVE_INFINITY;
  /** Whether the page's full screen began within the window's, and ends with it. */
  followsWindow = false;
  /** Whether Escape ended the last lock. */
  escapeEndedLock = false;
  /** Whether refusals are reported separately from losses. */
  lockLifecycle = false;
  lockCallbacks: Required<LockCallbacks> | undefined;
  /** Until this `performance.now()` time, the OS may warp the pointer. */
  settledAt = 0;

  /** Returns true when the UI consumed the key. */
  onUiKey: ((event: KeyboardEvent) => boolean) | undefined;
  /** Returns a truthy value when a bound action consumed the key, button or wheel notch. */
  onDevicePress: ((code: string) => unknown) | undefined;
  onReset: (() => void) | undefined;
  /** Called only without pointer lock, where no unlock signals the loss of focus. */
  onFocusLost: (() => void) | undefined;
  worldPlaying: (() => boolean) | undefined;

  get locked(): boolean {
    return this.canvas !== undefined && document.pointerLockElement === this.canvas;
  }

  /** Whether mouse look is active. */
  get looking(): boolean {
    return (this.locked || this.lockless) && !this.ui;
  }

  isDown(...codes: readonly string[]): boolean {
    return codes.some((code) => this.down.has(code));
  }

  wasPressed(code: string): boolean {
    return this.pressed.has(code);
  }

  /** Marks the press as handled; the key stays held. */
  consume(code: string): void {
    this.pressed.delete(code);
  }

  /** Whether the event's browser default should be prevented. */
  captures(event: Event): boolean {
    const { worldPlaying } = this;
    if (!worldPlaying || this.unfocused) return false;
    // The mouse can also be captured on the death screen, where Tab would move the focus, and so free the mouse.
    if (!this.locked && (this.ui || !worldPlaying())) return false;
    if (event instanceof KeyboardEvent && BROWSER_KEYS.has(event.code)) return false;
    return !isEditableTarget(event.target);
  }

  endFrame(): void {
    this.logical.endFrame();
    this.pressed.clear();
    this.mouseDX = 0;
    this.mouseDY = 0;
    this.wheel = 0;
    this.clicked = false;
    this.rightClicked = false;
  }

  /** Releases all input. A key that is still physically held registers again only when pressed anew. */
  reset(): void {
    this.logical.reset();
    try {
      this.onReset?.();
    } finally {
      this.down.clear();
      this.consumedKeys.clear();
      this.rightHeld = false;
      this.mouseHeld = false;
      this.endFrame();
    }
  }
}
