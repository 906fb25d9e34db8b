const EDITABLE = new Set(['', 'true', 'plaintext-only']);

/** Whether key events on this target type text. */
export function isEditableTarget(target: EventTarget | null): boolean {
  if (!(target instanceof Element) || target.closest('[hidden]')) return false;
  if (target.closest('input, textarea, select')) return true;
  if (target instanceof HTMLElement) return target.isContentEditable;
  const owner = target.closest('[contenteditable]');
  return !!owner && EDITABLE.has(owner.getAttribute('contenteditable')?.toLowerCase() ?? '');
}
