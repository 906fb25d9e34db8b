import * as three from './three.ts';

/** Exposes three.js as the global `THREE`, for developer tools. */
export function publishThree(): void {
  const page = globalThis as { THREE?: unknown };
  page.THREE ??= three;
}
