import { type ComponentChildren, createContext } from 'preact';
import { useContext } from 'preact/hooks';
import { Icon } from '#client/ui/icon.tsx';
import { assert } from '#core/checks.ts';
import type { StudioPage } from './studioPage.ts';

export interface PageContextValue {
  readonly page: StudioPage;
  /** The attribute that carries a button's action name. */
  readonly attribute: 'data-do' | 'data-action';
}

export const PageContext = createContext<PageContextValue | undefined>(undefined);

export function usePageContext(): PageContextValue {
  const context = useContext(PageContext);
  assert(context, 'Studio components need `mountPage`');
  return context;
}

interface ActionButtonProps {
  /** The action's name. */
  readonly do: string;
  /** Default: the action's label. */
  readonly children?: ComponentChildren;
  /** Shows keys after the label: the action's first shortcut, or this text. */
  readonly hint?: boolean | string;
  /** Shows only the action's icon; the label becomes the accessible name and the tooltip. */
  readonly iconOnly?: boolean;
  readonly noIcon?: boolean;
  /** "main" for the next step. */
  readonly class?: string;
  readonly id?: string;
  readonly title?: string;
  readonly hidden?: boolean;
}

/** A button that runs an action of the page, and is disabled with the reason while that can't run. */
export function ActionButton(props: ActionButtonProps) {
  const { do: name, children, hint, iconOnly, noIcon, title, class: className = '', ...attributes } = props;
  const { page, attribute } = usePageContext();
  const action = page.action(name);
  assert(action, `The page has no action "${name}"`);
  const reason = page.why(name);
  const keys = action.keys?.[0];
  const shownKeys = hint === true ? keys : hint;
  const named = keys && !shownKeys ? `${action.label} (${keys})` : iconOnly ? action.label : undefined;
  return (
    <button
      type="button"
      {...attributes}
      {...{ [attribute]: name }}
      class={action.active?.() ? `${className} active` : className}
      aria-label={iconOnly ? action.label : undefined}
      aria-pressed={action.active?.()}
      disabled={reason !== undefined}
      title={reason ?? title ?? named}
      onClick={() => void page.run(name)}
    >
      {action.icon && !noIcon && <Icon icon={action.icon} />}
      {!iconOnly && (children ?? action.label)}
      {shownKeys && <kbd>{shownKeys}</kbd>}
    </button>
  );
}
