import * as three from './three.ts';

/** Lets development and inspection tools of a window reach the drawing library, as the global `THREE`. */
export function publishThree(): void {
  const page = globalThis as { THREE?: unknown };
  page.THREE ??= three;
}
