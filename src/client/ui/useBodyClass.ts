import { useLayoutEffect } from 'preact/hooks';

/**
 * Gives the page's body a class while `isSet`, for style sheets that hide something behind an open view. With a `:has()`
 * on the body instead, every element that shows or hides anywhere would cost a style pass over the whole page.
 */
export function useBodyClass(name: string, isSet: boolean): void {
  useLayoutEffect(() => {
    document.body.classList.toggle(name, isSet);
    return () => document.body.classList.remove(name);
  }, [name, isSet]);
}
