// What the pages of the main menu are built from.
import type { ComponentChild, ComponentChildren } from 'preact';
import { reasonOf } from '#core/reasonOf.ts';

export const Heading = ({ title, text }: { readonly title: string; readonly text: string }) => (
  <hgroup class="launcher-heading">
    <h1>{title}</h1>
    <p>{text}</p>
  </hgroup>
);

export const Note = ({ children }: { readonly children: ComponentChildren }) => (
  <p class="launcher-note">{children}</p>
);

interface SectionProps {
  readonly title: string;
  readonly note?: string;
  readonly children: ComponentChildren;
}

export const Section = ({ title, note, children }: SectionProps) => (
  <section class="launcher-section">
    <h2>{title}</h2>
    {note && <Note>{note}</Note>}
    {children}
  </section>
);

export const Warning = ({ children }: { readonly children: ComponentChildren }) => (
  <p class="launcher-warning">{children}</p>
);

/** Draws content that depends on a package's declarations, or else the reason why they are invalid. */
export function guarded(draw: () => ComponentChild): ComponentChild {
  try {
    return draw();
  } catch (failure) {
    return <Warning>{reasonOf(failure)}</Warning>;
  }
}
