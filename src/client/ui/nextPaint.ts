/** A hidden window paints nothing, and must not wait for it. */
const MAX_WAIT_MS = 100;

/** Resolves once the page has been painted. Await it before long synchronous work, so that its status text shows. */
export const nextPaint = (): Promise<void> =>
  new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, MAX_WAIT_MS);
  });
