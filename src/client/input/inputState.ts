// What the devices of a window say now. Keys go by the place where they are on the keyboard ("KeyW"), whatever they
// type; the mouse adds "MouseLeft", "MouseRight", "WheelUp" and "WheelDown".
import { isEditableTarget } from './editableTarget.ts';
import { releaseKeyboard } from './keyboardApi.ts';
import { LogicalInput } from './logicalInput.ts';

/** What the open screens keep from the game. */
export interface ScreenCapture {
  readonly cursor: boolean;
  readonly keyboard: boolean;
  readonly camera: boolean;
  readonly movement: boolean;
  readonly actions: boolean;
  readonly modal: boolean;
}

export interface LockCallbacks {
  /** The mouse was the game's, and is no more. */
  readonly onLockLost: () => void;
  /** The browser wants a click first. Without this callback every loss and refusal is a loss. */
  readonly onLockRefused?: (() => void) | undefined;
  readonly onLockAcquired?: (() => void) | undefined;
}

/** These keep their meaning for the browser in every game. */
const BROWSER_KEYS = new Set(['Escape', 'F5', 'F11', 'F12']);

export class InputState {
  /** Multiplies how far the mouse turns the view. */
  sensitivity = 1;
  readonly logical = new LogicalInput();
  /** Touch controls are on. */
  touchActive = false;
  /** Keys whose press somebody took: they don't exist until they are released. */
  readonly consumedKeys = new Set<string>();
  /** Keys that are held. */
  readonly down = new Set<string>();
  /** Keys that went down since the last frame. */
  readonly pressed = new Set<string>();
  /** Pixels since the last frame, to the right and down. */
  mouseDX = 0;
  mouseDY = 0;
  /** Notches since the last frame; down is positive. */
  wheel = 0;
  /** The left button went down since the last frame. */
  clicked = false;
  mouseHeld = false;
  rightHeld = false;
  /** Looks without the mouse being captured, as on touch screens. */
  lockless = false;
  /** A screen with a cursor is open: nobody looks or shoots. */
  ui = false;
  screenCapture: ScreenCapture | undefined;
  /** Takes the mouse. */
  canvas: HTMLElement | undefined;
  /** The window has lost the keyboard. */
  unfocused = false;

  lockPhase: 'idle' | 'requesting' | 'locked' = 'idle';
  wantsLock = false;
  /** The browser captures the mouse only after a click; the page asks for one. */
  entryNeeded = false;
  /** Counts the requests, as refusals of older ones come late. */
  lockRequest = 0;
  /** Refusals are told apart from losses. */
  lockLifecycle = false;
  lockCallbacks: Required<LockCallbacks> | undefined;
  /** Until then, on the page's clock, the system may move the pointer by itself. */
  settledAt = 0;

  /** Whether somebody used the key for the interface. */
  onUiKey: ((event: KeyboardEvent) => boolean) | undefined;
  /** Whether a bound action used the key, the button or the notch. */
  onDevicePress: ((code: string) => unknown) | undefined;
  onReset: (() => void) | undefined;
  /** Only where no capture ends with the focus. */
  onFocusLost: (() => void) | undefined;
  worldPlaying: (() => boolean) | undefined;

  get locked(): boolean {
    return this.canvas !== undefined && document.pointerLockElement === this.canvas;
  }

  /** Whether the mouse turns the view. */
  get looking(): boolean {
    return (this.locked || this.lockless) && !this.ui;
  }

  isDown(...codes: readonly string[]): boolean {
    return codes.some((code) => this.down.has(code));
  }

  wasPressed(code: string): boolean {
    return this.pressed.has(code);
  }

  /** Somebody used the press already; the key stays held. */
  consume(code: string): void {
    this.pressed.delete(code);
  }

  /** Whether the game keeps the browser from doing what it usually does then. */
  captures(event: Event): boolean {
    if (this.worldPlaying?.() !== true || this.ui || this.unfocused) return false;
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
  }

  /** Lets go of everything. What is still held counts again once it was released and pressed anew. */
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
      releaseKeyboard();
    }
  }
}
