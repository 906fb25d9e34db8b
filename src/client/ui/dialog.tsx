import type { ComponentChildren } from 'preact';
import { useId, useLayoutEffect, useRef } from 'preact/hooks';

interface DialogProps {
  readonly title: string;
  /** Called on Escape. The owner closes the dialog by no longer rendering it. */
  readonly onClose: () => void;
  /** The buttons of the footer. */
  readonly actions: ComponentChildren;
  readonly children: ComponentChildren;
  readonly id?: string;
  readonly titleId?: string;
  readonly class?: string;
}

/** A modal dialog, open while it is rendered. It traps the focus, and restores it when it closes. */
export function Dialog(props: DialogProps) {
  const ownId = useId();
  const { title, onClose, actions, children, id, titleId = ownId, class: className = '' } = props;
  const element = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => {
    const dialog = element.current;
    dialog?.showModal();
    return () => dialog?.close();
  }, []);
  return (
    <dialog ref={element} id={id} class={`panel ${className}`} aria-labelledby={titleId} onCancel={onClose}>
      <h1 id={titleId}>{title}</h1>
      {children}
      <footer>{actions}</footer>
    </dialog>
  );
}
