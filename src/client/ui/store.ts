import { type ComponentChild, render } from 'preact';
import { useLayoutEffect, useReducer } from 'preact/hooks';
import type { CleanUp } from '#core/disposal.ts';

/** Base class for interface state that needs no DOM. Views subscribe to it; it calls `notify` after each change. */
export class Store {
  readonly #listeners = new Set<() => void>();

  subscribe(listener: () => void): CleanUp {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  protected notify(): void {
    for (const listener of [...this.#listeners]) listener();
  }
}

/** Renders a view into `host`, now and synchronously after every change of the store. */
export function mountView(store: Store, host: Element, view: () => ComponentChild): CleanUp {
  let isDrawing = false;
  let isOutdated = false;
  const draw = (): void => {
    isOutdated = true;
    // Removing a focused element fires events whose handlers may change the store. Rendering can't be nested.
    if (isDrawing) return;
    isDrawing = true;
    try {
      while (isOutdated) {
        isOutdated = false;
        render(view(), host);
      }
    } finally {
      isDrawing = false;
    }
  };
  const unsubscribe = store.subscribe(draw);
  draw();
  return () => {
    unsubscribe();
    render(null, host);
  };
}

/** Re-renders a component after every change of a store that its view wasn't mounted with. */
export function useStore(store: Store): void {
  const [, redraw] = useReducer<number, void>((count) => count + 1, 0);
  useLayoutEffect(() => store.subscribe(redraw), [store]);
}
