/** Controls that take keys, but no text. */
const CHOICES = 'select, input:is([type=checkbox], [type=radio], [type=range], [type=color])';

const EDITABLE = new Set(['', 'true', 'plaintext-only']);

/** Whether this target takes the keys that are pressed on it. */
export function isEditableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof Element) || target.closest('[hidden]')) return false;
  if (target.closest('input, textarea, select')) return true;
  if (target instanceof HTMLElement) return target.isContentEditable;
  const owner = target.closest('[contenteditable]');
  return !!owner && EDITABLE.has(owner.getAttribute('contenteditable')?.toLowerCase() ?? '');
}

/** Whether it also has a use for Ctrl+A and Ctrl+Z, as text fields have. */
export const isTextTarget = (target: EventTarget | null): boolean =>
  isEditableTarget(target) && !(target as Element).matches(CHOICES);
