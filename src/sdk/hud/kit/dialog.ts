import { addElement } from '../elements.ts';
import type { OpenScreen } from '../hudHost.ts';
import { type KitContext, nextScreenId, ownCleanUp } from './kitContext.ts';

export interface DialogOptions {
  /** Defaults to "Menu". */
  readonly title?: string;
  onClose?(): void;
}

export interface HudDialog {
  readonly element: HTMLDialogElement;
  /** The container to fill. */
  readonly body: HTMLElement;
  open(): void;
  close(): void;
  /** Doesn't call `onClose`. */
  destroy(): void;
}

/** A modal dialog. While open, it is a screen on the host's stack, which then handles Escape and restores the focus. */
export function createDialog(kit: KitContext, { title = 'Menu', onClose }: DialogOptions): HudDialog {
  const { screens, dialogs } = kit;
  const element = addElement(kit.owner.root, 'dialog', 'zb-ui-dialog', { ariaLabel: title });
  const header = addElement(element, 'header');
  addElement(header, 'h2', '', { textContent: title });
  const closeButton = addElement(header, 'button', '', { type: 'button', textContent: 'Close' });
  const body = addElement(element, 'div', 'zb-ui-dialog-body');
  const screenId = screens?.define(nextScreenId('dialog'), { preset: 'menu', label: title }).id;
  let screen: OpenScreen | undefined;
  let isDestroyed = false;

  function close(): void {
    if (!dialogs.delete(element)) return;
    // Also returns the focus to where it was.
    element.close();
    screen?.close('closed');
    screen = undefined;
    if (!isDestroyed) onClose?.();
  }

  function open(): void {
    if (isDestroyed) throw new Error('Dialog destroyed');
    if (dialogs.has(element)) return;
    const focus = (element.ownerDocument.activeElement as HTMLElement | null) ?? undefined;
    element.showModal();
    dialogs.set(element, close);
    if (screenId) screen = screens?.open(screenId, { owner: kit, focus, onClose: close });
    closeButton.focus();
  }

  closeButton.addEventListener('click', close);
  element.addEventListener('cancel', (event) => screens && event.preventDefault());
  // The event arrives late, when the dialog may be open again.
  element.addEventListener('close', () => element.open || close());
  const destroy = ownCleanUp(kit, () => {
    isDestroyed = true;
    close();
    element.remove();
  });
  return Object.freeze({ element, body, open, close, destroy });
}
