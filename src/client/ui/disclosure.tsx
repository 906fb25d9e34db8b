import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';

interface DisclosureProps {
  readonly summary: ComponentChildren;
  readonly class?: string;
  /** Mounted only while the disclosure is open. */
  readonly children: ComponentChildren;
}

/** A collapsible box, closed at first. */
export function Disclosure({ summary, children, class: className = '' }: DisclosureProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details class={`disclosure ${className}`} onToggle={(event) => setOpen(event.currentTarget.open)}>
      <summary>{summary}</summary>
      {isOpen && <div>{children}</div>}
    </details>
  );
}
