// F11 toggles the window's full screen, which outlasts Escape. Within it, the page requests its own, which Escape ends: only
// there does the browser not cover the game with a notice each time that the mouse is captured.
import type { InputState } from './inputState.ts';

/** How long people press Escape at most, unless they hold it. */
const ESCAPE_PRESS_MS = 300;

export const windowFullscreen = (): MediaQueryList => matchMedia('(display-mode: fullscreen)');

/** Rejects when the browser refuses. Where the shell handles F11, the page follows the window. */
export async function enterFullscreen(): Promise<void> {
  const f11 = new KeyboardEvent('keydown', { key: 'F11', code: 'F11', cancelable: true });
  const isUnhandled = !windowFullscreen().matches && window.dispatchEvent(f11);
  if (isUnhandled) await document.documentElement.requestFullscreen();
}

/** The browser refuses if the last key or click was seconds ago. Then the next capture of the mouse tries again. */
export function followWindow(input: InputState): void {
  if (!input.locked || document.fullscreenElement || !windowFullscreen().matches) return;
  input.followsWindow = true;
  document.documentElement.requestFullscreen().catch(() => {
    input.followsWindow = false;
  });
}

/**
 * The browser keeps the Escape that ends the page's full screen from the page, where it would have closed a screen. It also
 * keeps the release, before which the mouse can't be captured.
 */
export function repeatHiddenEscape({ lockPhase, escapeEndedLock, focusedAt }: InputState): void {
  const isHidden =
    !document.fullscreenElement &&
    windowFullscreen().matches &&
    document.hasFocus() &&
    // The browser acts on the release, also if the press has closed a file dialog.
    performance.now() - focusedAt > ESCAPE_PRESS_MS &&
    lockPhase === 'idle' &&
    !escapeEndedLock;
  if (!isHidden) return;
  const dispatch = (type: string): void => {
    const press = new KeyboardEvent(type, { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true });
    (document.activeElement ?? document).dispatchEvent(press);
  };
  dispatch('keydown');
  setTimeout(() => dispatch('keyup'), ESCAPE_PRESS_MS);
}
