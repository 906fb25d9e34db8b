// Runs in every page before the page's own code: the line to the shell, the keys that the shell takes, and what
// keeps the browser around the page from acting like a browser. `insidePage` makes the three names below.
import type { PageLink } from '../platform.ts';
import type { PageSetup } from './insidePage.ts';

declare const setup: PageSetup;
/** Sends one message to the shell. */
declare const send: (message: string) => void;
/** The window's bridge script. */
declare const bridge: (shell: PageLink) => void;

interface Answer {
  readonly id: number;
  readonly value?: unknown;
  readonly error?: string;
}

const waiting = new Map<number, { answered: (value: unknown) => void; failed: (error: Error) => void }>();
const listeners = new Set<{ readonly event: string; readonly heard: (value: unknown) => void }>();
let lastId = 0;

addEventListener(setup.channel, (message) => {
  const detail = (message as CustomEvent<Answer | { readonly event: string; readonly value: unknown }>)
    .detail;
  if ('event' in detail) {
    for (const { event, heard } of [...listeners]) if (event === detail.event) heard(detail.value);
    return;
  }
  const request = waiting.get(detail.id);
  waiting.delete(detail.id);
  if (detail.error === undefined) request?.answered(detail.value);
  else request?.failed(new Error(detail.error));
});

bridge({
  request: (name, ...values) =>
    new Promise((answered, failed) => {
      const id = ++lastId;
      waiting.set(id, { answered, failed });
      send(JSON.stringify({ id, name, values }));
    }),
  listen(event, heard) {
    const listener = { event, heard };
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
});

const withCommand = (event: KeyboardEvent): boolean => event.ctrlKey || event.metaKey;

/** Keys that edit text or move in it while Ctrl or Command is held. */
const TEXT_KEYS = /^([acvxyz]|arrow.*|home|end|backspace|delete|insert|enter| |control|shift|meta)$/;
/** Those that macOS itself answers: quit, hide, minimise. */
const SYSTEM_KEYS = /^[qhm]$/;

/** Keys with which a browser would close, leave, search, print or zoom the page. */
function isBrowserKey(event: KeyboardEvent, key: string): boolean {
  // Ctrl and Alt together type a character on many keyboards.
  if (withCommand(event)) {
    return !event.altKey && !TEXT_KEYS.test(key) && !(event.metaKey && SYSTEM_KEYS.test(key));
  }
  if (event.altKey) return key === 'arrowleft' || key === 'arrowright' || key === 'home';
  return /^f\d+$/.test(key) || (event.shiftKey && key === 'escape');
}

addEventListener(
  'keydown',
  (event) => {
    // Filling in a form from the browser's own list raises an event without a key.
    const key = event.key?.toLowerCase() ?? '';
    const rule = setup.keys.findIndex((rule) => rule.key === key && (!rule.command || withCommand(event)));
    if (rule >= 0) {
      event.preventDefault();
      event.stopImmediatePropagation();
      if (!event.repeat) send(JSON.stringify({ key: rule }));
    } else if (setup.developerTools && key === 'f12') {
      // The browser opens them itself when nobody prevents it.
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

// A file dropped beside its target would replace the page.
for (const type of ['dragover', 'drop'] as const) {
  addEventListener(type, (event) => event.dataTransfer?.types.includes('Files') && event.preventDefault());
}

// The window's frame knows no smallest size, so one that was pulled smaller grows back once it is at rest.
let resting: ReturnType<typeof setTimeout> | undefined;
addEventListener('resize', () => {
  clearTimeout(resting);
  resting = setTimeout(() => {
    const [width, height] = [Math.max(outerWidth, setup.minWidth), Math.max(outerHeight, setup.minHeight)];
    if (width > outerWidth || height > outerHeight) resizeTo(width, height);
  }, 250);
});

if (setup.guardsClosing) {
  // Leaving for another page is no closing; the browser announces both in the same way.
  let leaving = false;
  navigation?.addEventListener('navigate', () => {
    leaving = true;
    setTimeout(() => {
      leaving = false;
    });
  });
  addEventListener('beforeunload', (event) => {
    if (!leaving) event.preventDefault();
  });
}
