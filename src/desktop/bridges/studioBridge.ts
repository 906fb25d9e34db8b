// Preload script of Studio pages: exposes the shell's IPC API before the page's own code runs.
import type { PageIpc } from '../platform/platform.ts';

declare const shell: PageIpc;

const studioBridge = Object.freeze({
  /** Reports whether the page has unsaved changes. Fire and forget: a rejection is ignored. */
  dirty(changed: unknown): void {
    shell.request('dirty', changed === true).catch(() => {});
  },
});

Object.defineProperty(globalThis, 'zembrickStudio', { value: studioBridge, enumerable: true });
