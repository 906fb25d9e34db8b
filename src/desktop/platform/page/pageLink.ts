// Runs in every page before its own code: IPC with the shell, the shell's keyboard shortcuts, and suppression of
// default browser behaviour. `preloadScript` defines the three names below.
import type { PageIpc } from '../platform.ts';
import type { PageSetup } from './preloadScript.ts';

declare const setup: PageSetup;
/** Sends one message to the shell. */
declare const send: (message: string) => void;
/** The window's bridge script. */
declare const bridge: (shell: PageIpc) => void;

interface IpcResponse {
  readonly id: number;
  readonly value?: unknown;
  /** In place of a large value: the address of its JSON text. */
  readonly payload?: string;
  readonly error?: string;
}

type ShellMessage =
  IpcResponse | { readonly event: string; readonly value: unknown } | { readonly blocked: boolean };

/** Everything that starts an action. What ends one passes, so that no key or button stays pressed. */
const BLOCKED_EVENTS = [
  'keydown',
  'beforeinput',
  'pointerdown',
  'mousedown',
  'click',
  'auxclick',
  'dblclick',
  'wheel',
  'dragover',
  'drop',
] as const;

const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
const listeners = new Set<{ readonly event: string; readonly callback: (value: unknown) => void }>();
let lastId = 0;
/** Settles once all earlier requests are sent, so that a small request can't overtake a large one. */
let sent = Promise.resolve();

async function transfer(path: string, init?: RequestInit): Promise<unknown> {
  const response = await fetch(path, init);
  if (response.ok) return response.json();
  throw new Error(response.status === 413 ? 'The request is too large' : 'The answer did not reach the page');
}

async function sendRequest(id: number, message: string): Promise<void> {
  if (message.length <= setup.maxInlineLength) return send(message);
  const payload = await transfer(setup.payloadPath, { method: 'POST', body: new Blob([message]) });
  send(JSON.stringify({ id, payload }));
}

/** A modal dialog is open: the page ignores input, and the dialog comes to the front if the user tries. */
let isBlocked = false;
const raiseDialog = (): void => {
  if (isBlocked) send(JSON.stringify({ raiseDialog: true }));
};
addEventListener('focus', raiseDialog);
addEventListener('mousedown', raiseDialog, true);
for (const type of BLOCKED_EVENTS) {
  addEventListener(
    type,
    (event) => {
      if (!isBlocked || !event.isTrusted) return;
      event.stopImmediatePropagation();
      // Without its default action, a `pointerdown` would suppress the `mousedown` that has to be prevented too.
      if (type !== 'pointerdown') event.preventDefault();
    },
    { capture: true, passive: false },
  );
}

addEventListener(setup.channel, (message) => {
  const { detail } = message as CustomEvent<ShellMessage>;
  if ('blocked' in detail) {
    isBlocked = detail.blocked;
    return;
  }
  if ('event' in detail) {
    for (const { event, callback } of [...listeners]) if (event === detail.event) callback(detail.value);
    return;
  }
  const request = waiting.get(detail.id);
  waiting.delete(detail.id);
  if (detail.error !== undefined) request?.reject(new Error(detail.error));
  else request?.resolve(detail.payload === undefined ? detail.value : transfer(detail.payload));
});

bridge({
  request: (name, ...values) =>
    new Promise((resolve, reject) => {
      const id = ++lastId;
      const message = JSON.stringify({ id, name, values });
      waiting.set(id, { resolve, reject });
      sent = sent
        .then(() => sendRequest(id, message))
        .catch((error: Error) => {
          waiting.delete(id);
          reject(error);
        });
    }),
  listen(event, callback) {
    const listener = { event, callback };
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
});

// The browser itself lets scripts close only windows that a script has opened.
globalThis.close = () => send(JSON.stringify({ close: true }));

// Replaces the title in the page's markup. This event precedes the page's scripts, which may set another one.
document.addEventListener(
  'readystatechange',
  () => {
    document.title = setup.title;
  },
  { once: true },
);

/** The browser grants some requests, such as pointer lock, only after user input, and doesn't count Escape as such. */
const countEscape = (): void => send(JSON.stringify({ gesture: true }));
// It keeps the Escape that ends the page's full screen from the page.
document.addEventListener('fullscreenchange', ({ isTrusted }) => {
  if (isTrusted && !document.fullscreenElement) countEscape();
});

const withCommand = (event: KeyboardEvent): boolean => event.ctrlKey || event.metaKey;

/** Where the layout has no Latin letters, the browser's shortcuts go by the position of the key. */
function shortcutKey({ key, code }: KeyboardEvent): string {
  // Autofill fires keydown events without `key`.
  if (!key) return '';
  return (key > '~' && code.startsWith('Key') ? code.slice(3) : key).toLowerCase();
}

/** Text editing and cursor keys that stay enabled with Ctrl or Command. */
const TEXT_KEYS = /^([acvxyz]|arrow.*|home|end|backspace|delete|insert|enter| |control|shift|meta)$/;
/** There, Option with an arrow key moves the cursor by a word. */
const IS_MAC = navigator.userAgent.includes('Macintosh');
/** macOS system shortcuts: quit, hide, minimise. */
const SYSTEM_KEYS = /^[qhm]$/;

/** With Shift, the browser inspects an element, or opens a window to clear its data: on a Mac with Backspace. */
const isTextKey = ({ shiftKey, metaKey }: KeyboardEvent, key: string): boolean =>
  TEXT_KEYS.test(key) && !(shiftKey && (/^(c|delete)$/.test(key) || (metaKey && key === 'backspace')));

/** Whether this is a browser shortcut (close, navigate, find, print, zoom…). */
function isBrowserKey(event: KeyboardEvent, key: string): boolean {
  // Some keyboards have keys of their own for these, such as "BrowserRefresh".
  if (key.startsWith('browser')) return true;
  // Ctrl+Alt is AltGr, which types characters on many layouts.
  if (withCommand(event)) {
    return !event.altKey && !isTextKey(event, key) && !(event.metaKey && SYSTEM_KEYS.test(key));
  }
  if (event.altKey) return !IS_MAC && /^(arrowleft|arrowright|home)$/.test(key);
  return /^f\d+$/.test(key) || (event.shiftKey && key === 'escape');
}

/** Many games save with F5, and a reload ends the round. So the first press only pauses the game. */
function mayReload(): boolean {
  const isAllowed = dispatchEvent(new Event('beforereload', { cancelable: true }));
  if (!isAllowed || !document.pointerLockElement) return isAllowed;
  document.exitPointerLock();
  return false;
}

addEventListener(
  'keydown',
  (event) => {
    const key = shortcutKey(event);
    if (key === 'escape' && event.isTrusted && !event.repeat) countEscape();
    // While the mouse is captured, Ctrl crouches: Ctrl+R reloads a weapon in a test room.
    const isCommand = withCommand(event) && !document.pointerLockElement;
    const rule = setup.keys.findIndex((rule) => rule.key === key && (!rule.command || isCommand));
    if (rule >= 0) {
      event.preventDefault();
      event.stopImmediatePropagation();
      if (!event.repeat && (key !== 'f5' || mayReload())) send(JSON.stringify({ key: rule }));
    } else if (setup.developerTools && key === 'f12') {
      // The browser opens DevTools as long as the default isn't prevented.
      event.stopImmediatePropagation();
    } else if (isBrowserKey(event, key)) event.preventDefault();
  },
  true,
);
addEventListener('contextmenu', (event) => event.preventDefault(), true);
addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), {
  capture: true,
  passive: false,
});

// A file dropped outside a drop target would replace the page, and a link would open a window. A field takes its text.
const TEXT_FIELDS = 'input, textarea, [contenteditable]';
for (const type of ['dragover', 'drop'] as const) {
  addEventListener(type, (event) => {
    const { types = [] } = event.dataTransfer ?? {};
    const isLink = types.includes('text/uri-list') && !(event.target as Element).closest?.(TEXT_FIELDS);
    if (isLink || types.includes('Files')) event.preventDefault();
  });
}

// The window has no native minimum size, so it is enforced after a resize (debounced). On a smaller screen it is not:
// the window would never reach it, and resizing ends full screen.
let resizeTimer: ReturnType<typeof setTimeout> | undefined;
addEventListener('resize', () => {
  clearTimeout(resizeTimer);
  resizeTimer = setTimeout(() => {
    if (screen.availWidth < setup.minWidth || screen.availHeight < setup.minHeight) return;
    const [width, height] = [Math.max(outerWidth, setup.minWidth), Math.max(outerHeight, setup.minHeight)];
    if (width > outerWidth || height > outerHeight) resizeTo(width, height);
  }, 250);
});

if (setup.guardsClosing) {
  // `beforeunload` fires for both navigation and closing; only closing is guarded.
  let navigating = false;
  navigation?.addEventListener('navigate', () => {
    navigating = true;
    setTimeout(() => {
      navigating = false;
    });
  });
  addEventListener('beforeunload', (event) => {
    if (!navigating) event.preventDefault();
  });
}
