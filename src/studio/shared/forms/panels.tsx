// The building blocks of side panels, other than fields.
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { clamp } from '#core/math.ts';
import { textOf } from '#core/plainData.ts';

interface Parent {
  readonly id?: string;
  readonly hidden?: boolean;
  readonly children?: ComponentChildren;
}

export interface SectionProps extends Parent {
  readonly title: string;
  readonly open?: boolean;
  /** Marks the title: something inside needs attention. */
  readonly error?: boolean;
}

/** A collapsible group, closed at first. Its contents stay mounted, so drafts survive closing it. */
export const Section = ({ title, error, children, ...details }: SectionProps) => (
  <details class="disclosure section" {...details}>
    <summary class={error ? 'error' : ''}>{title}</summary>
    <div>{children}</div>
  </details>
);

/** Muted text that keeps its line breaks. With `live`, changes are announced. */
export const Note = ({
  live,
  error,
  ...text
}: Parent & { readonly live?: boolean; readonly error?: boolean }) => (
  <p class={error ? 'note error' : 'note'} role={live ? 'status' : undefined} {...text} />
);

/** The id that an entry of a project gets in the exported package. */
export const ExportedId = ({ pack, id }: { readonly pack: unknown; readonly id: unknown }) => (
  <Note>{`ID in blocks and scripts: ${textOf(pack)}.${textOf(id)}`}</Note>
);

/** Buttons side by side, wrapping; with `columns`, two in a row. */
export const ButtonRow = ({ columns, ...row }: Parent & { readonly columns?: boolean }) => (
  <div class={columns ? 'button-row columns' : 'button-row'} {...row} />
);

interface ItemListProps {
  readonly id: string;
  readonly labels: readonly string[];
  readonly selected: number;
  readonly onSelect: (index: number) => void;
}

/** The entries of a project, one button each. A long list scrolls by itself, to the selected entry. */
export function ItemList({ id, labels, selected, onSelect }: ItemListProps) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const list = element.current;
    const button = list?.children[selected];
    if (!list || !(button instanceof HTMLElement)) return;
    // `scrollIntoView` would scroll the panel too.
    const { offsetTop, offsetHeight } = button;
    list.scrollTop = clamp(list.scrollTop, offsetTop + offsetHeight - list.clientHeight, offsetTop);
  }, [selected, labels.length]);
  return (
    <div ref={element} id={id} class="item-list project-items">
      {labels.map((label, index) => (
        <button
          key={index}
          type="button"
          class={index === selected ? 'active' : ''}
          aria-pressed={index === selected}
          onClick={() => onSelect(index)}
        >
          {label || 'Untitled'}
        </button>
      ))}
    </div>
  );
}

interface FileInputProps {
  readonly id: string;
  readonly accept: string;
  readonly onFile: (file: File) => void;
}

/** A hidden file input; `chooseFile` opens it. It is emptied after each choice, so the same file can be chosen again. */
export const FileInput = ({ onFile, ...input }: FileInputProps) => (
  <input
    type="file"
    hidden
    {...input}
    onChange={({ currentTarget }) => {
      const file = currentTarget.files?.[0];
      currentTarget.value = '';
      if (file) onFile(file);
    }}
  />
);

export const chooseFile = (inputId: string): void => document.getElementById(inputId)?.click();
