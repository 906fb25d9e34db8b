const FOCUSABLE =
  ':is(button, input, select, textarea, summary, a[href], [tabindex]):not(:disabled, [tabindex="-1"])';

/**
 * Lets the mouse focus lists and labelled controls without scrolling. The browser would move them clear of their panel's
 * edge, away from the pointer, and releasing the button would choose another entry.
 */
export function preventClickScrolling(): void {
  window.addEventListener('mousedown', ({ target, defaultPrevented }) => {
    if (!defaultPrevented && target instanceof Element)
      target.closest('select')?.focus({ preventScroll: true });
  });
  window.addEventListener('click', ({ target, defaultPrevented }) => {
    const pressed = target instanceof Element && target.closest(`label, ${FOCUSABLE}`);
    if (!(pressed instanceof HTMLLabelElement) || defaultPrevented) return;
    const { control } = pressed;
    // A script's focus would also outline what the mouse doesn't.
    control?.focus({ preventScroll: true, focusVisible: control.matches(':read-write, select') });
  });
}

/** A `keydown` handler for a modal container: Tab wraps around instead of leaving it. */
export function trapTab(event: KeyboardEvent): void {
  if (event.key !== 'Tab' || event.defaultPrevented) return;
  const stops = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => element.checkVisibility(),
  );
  const [edge, wrapped] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
  if (event.target !== edge) return;
  event.preventDefault();
  wrapped?.focus();
}
