import type { ComponentChild, ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { isTextTarget } from '#client/input/editableTarget.ts';
import { Dialog } from '#client/ui/dialog.tsx';
import { mountView } from '#client/ui/store.ts';
import type { CleanUp } from '#core/disposal.ts';
import { PageContext, type PageContextValue, usePageContext } from './actionButton.tsx';
import { MenuBarView, type Menus } from './menus.tsx';
import { chordOf } from './shortcuts.ts';
import type { Question, StudioPage } from './studioPage.ts';
import { Wordmark } from './wordmark.tsx';

interface MountOptions {
  readonly bodyClasses?: readonly string[];
  /** Default: "data-do". */
  readonly attribute?: PageContextValue['attribute'];
}

/** Outside a text field, Ctrl+A would mark every text of the page. */
function preventSelectAll(event: KeyboardEvent): void {
  if (chordOf(event)?.endsWith(' A') && !isTextTarget(event.target)) event.preventDefault();
}

/** Replaces the document's body with a view, which is rendered again whenever the page changes. */
export function mountPage(page: StudioPage, view: () => ComponentChild, options: MountOptions = {}): CleanUp {
  const { bodyClasses = [], attribute = 'data-do' } = options;
  const host = document.createElement('div');
  host.className = 'studio';
  document.body.classList.add(...bodyClasses);
  document.body.replaceChildren(host);
  const unmount = mountView(page, host, () => (
    <PageContext.Provider value={{ page, attribute }}>{view()}</PageContext.Provider>
  ));
  document.addEventListener('keydown', preventSelectAll);
  return () => {
    document.removeEventListener('keydown', preventSelectAll);
    unmount();
  };
}

interface FrameProps {
  /** Such as "Vehicle Workshop". */
  readonly title: string;
  /** The project's name. */
  readonly name: string;
  /** Adds the mark for unsaved changes, which stays visible when the name is cut off. */
  readonly unsaved?: boolean;
  /** Default: "project-name". */
  readonly nameId?: string;
  readonly menus: Menus;
  /** Default: "Workshop menu". */
  readonly menuLabel?: string;
  readonly statusId: string;
  /** At the right end of the footer. */
  readonly footer: ComponentChildren;
  /** The columns of the workspace, and the page's dialogs. */
  readonly children: ComponentChildren;
}

/** The header with the menu bar, the workspace, and the footer with the status line. */
export function Frame(props: FrameProps) {
  const { title, name, nameId = 'project-name', menus, menuLabel = 'Workshop menu', statusId } = props;
  const { page } = usePageContext();
  return (
    <>
      <header class="studio-header">
        <Wordmark title={title} />
        <MenuBarView label={menuLabel} menus={menus} />
        <span id={nameId} class="project-name">
          <bdi>{name}</bdi>
          {props.unsaved && ' •'}
        </span>
      </header>
      <main class="studio-workspace">{props.children}</main>
      <footer class={page.showsBusy && !page.question ? 'studio-footer busy' : 'studio-footer'}>
        <p id={statusId} role="status" class={page.failed ? 'error' : ''}>
          {page.status}
        </p>
        <span>{props.footer}</span>
      </footer>
      {page.question && <QuestionDialog {...page.question} />}
    </>
  );
}

const QuestionDialog = ({ text, agree, answer }: Question) => (
  <Dialog
    id="studio-question"
    title={text}
    onClose={() => answer(false)}
    actions={
      <>
        <button type="button" onClick={() => answer(false)}>
          Cancel
        </button>
        <button type="button" class="main" onClick={() => answer(true)}>
          {agree}
        </button>
      </>
    }
  >
    {null}
  </Dialog>
);

interface SidePanelProps {
  readonly side: 'left' | 'right';
  readonly label: string;
  readonly id?: string;
  readonly class?: string;
  readonly hidden?: boolean;
  /** Identifies what the column shows. Anything else starts at the column's top. */
  readonly subject?: string | number;
  readonly children: ComponentChildren;
}

/** The library (left) or properties (right) column. */
export function SidePanel({ side, label, class: className = '', subject, ...attributes }: SidePanelProps) {
  const element = useRef<HTMLElement>(null);
  useLayoutEffect(() => element.current?.scrollTo(0, 0), [subject]);
  return <aside ref={element} class={`side-panel ${side} ${className}`} aria-label={label} {...attributes} />;
}
