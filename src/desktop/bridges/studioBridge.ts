// Runs before the code of a Studio page and gives it what only the shell can do.
import type { PageLink } from '../platform/platform.ts';

declare const shell: PageLink;

const studioBridge = Object.freeze({
  /** Whether the page holds changes that closing would lose. One way: a refusal is nobody's business. */
  dirty(changed: unknown): void {
    shell.request('dirty', changed === true).catch(() => {});
  },
});

Object.defineProperty(globalThis, 'zembrickStudio', { value: studioBridge, enumerable: true });
