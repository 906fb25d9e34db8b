import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import type { Draft, Drafts } from './drafts.ts';

/** Makes what a component holds a draft of the page while it is shown. */
export function useDraft(drafts: Drafts, draft: Draft): void {
  const latest = useRef(draft);
  latest.current = draft;
  useLayoutEffect(
    () =>
      drafts.add({
        label: draft.label,
        isEdited: () => latest.current.isEdited(),
        apply: () => latest.current.apply(),
      }),
    [drafts],
  );
}

const valuesOf = (form: HTMLFormElement | null): string =>
  JSON.stringify(Array.from(form?.elements ?? [], (control) => (control as HTMLInputElement).value));

/**
 * Makes the values of a form a draft, which submitting the form applies. `refusal` returns why the last submission was
 * refused.
 */
export function useFormDraft(
  drafts: Drafts,
  form: RefObject<HTMLFormElement | null>,
  label: string,
  refusal: () => string | undefined = () => undefined,
): void {
  const opened = useRef('');
  useLayoutEffect(() => {
    opened.current = valuesOf(form.current);
  }, []);
  useDraft(drafts, {
    label,
    isEdited: () => valuesOf(form.current) !== opened.current,
    apply() {
      form.current?.requestSubmit();
      const reason = refusal();
      if (reason) throw new Error(reason);
    },
  });
}
