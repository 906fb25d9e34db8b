import type { ComponentChild } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { ActionButton } from './actionButton.tsx';
import { createMenuBar } from './menuBar.ts';

/** Entries by menu title. An entry is an action name, "-" for a separator, or any other content. */
export type Menus = Readonly<Record<string, readonly ComponentChild[]>>;

function entryOf(entry: ComponentChild): ComponentChild {
  if (entry === '-') return <hr />;
  return typeof entry === 'string' ? <ActionButton do={entry} hint noIcon /> : entry;
}

export function MenuBarView({ label, menus }: { readonly label: string; readonly menus: Menus }) {
  const bar = useRef<HTMLElement>(null);
  useLayoutEffect(() => (bar.current ? createMenuBar(bar.current).destroy : undefined), []);
  return (
    <nav ref={bar} class="menu-bar" aria-label={label}>
      {Object.entries(menus).map(([title, entries]) => (
        <details key={title}>
          <summary>{title}</summary>
          <div>{entries.map(entryOf)}</div>
        </details>
      ))}
    </nav>
  );
}
