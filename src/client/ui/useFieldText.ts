import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';

/** Shows a text in a field when the text changes. Unlike a `value` attribute, it keeps what a script has put there since. */
export function useFieldText(field: RefObject<HTMLInputElement | null>, text: string): void {
  useLayoutEffect(() => {
    if (field.current && field.current.value !== text) field.current.value = text;
  }, [text]);
}
