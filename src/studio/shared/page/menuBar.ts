// Desktop menu behaviour on top of native `details` elements: hover opens, one menu at a time, leaving closes.

export const DEFAULT_CLOSE_DELAY_MS = 180;
const TEXT_ENTRY_TAGS = new Set(['SELECT', 'INPUT', 'TEXTAREA']);

interface MenuBarOptions {
  readonly document?: Document;
  readonly closeDelayMs?: number;
  readonly setTimeout?: (callback: () => void, ms: number) => number;
  readonly clearTimeout?: (timer: number | undefined) => void;
}

interface MenuBar {
  readonly menus: readonly HTMLDetailsElement[];
  closeAll(): void;
  destroy(): void;
}

export function createMenuBar(bar: HTMLElement, options: MenuBarOptions = {}): MenuBar {
  const { document = bar.ownerDocument, closeDelayMs = DEFAULT_CLOSE_DELAY_MS } = options;
  const { setTimeout = window.setTimeout, clearTimeout = window.clearTimeout } = options;
  const menus = [...bar.querySelectorAll<HTMLDetailsElement>(':scope > details')];
  const openedByHover = new Set<HTMLDetailsElement>();
  const listeners = new AbortController();
  const { signal } = listeners;
  let closeTimer: number | undefined;

  const cancelClose = (): void => clearTimeout(closeTimer);
  const titleOf = (menu: Element) => menu.querySelector<HTMLElement>(':scope > summary');
  const hasFocus = (menu: Element): boolean => menu.contains(document.activeElement);
  const isEditing = (): boolean =>
    TEXT_ENTRY_TAGS.has(document.activeElement?.tagName ?? '') &&
    menus.some((menu) => menu.open && hasFocus(menu));

  function showOnly(shown?: HTMLDetailsElement): void {
    cancelClose();
    for (const menu of menus) {
      menu.open = menu === shown;
      if (menu !== shown) openedByHover.delete(menu);
    }
  }
  const closeAll = (): void => showOnly();

  function attach(menu: HTMLDetailsElement): void {
    const onEnter = ({ pointerType }: PointerEvent): void => {
      cancelClose();
      if (pointerType === 'touch' || menu.open || isEditing()) return;
      openedByHover.add(menu);
      showOnly(menu);
    };
    const onToggle = (): void => {
      if (!menu.open) openedByHover.delete(menu);
      else for (const other of menus) if (other !== menu) other.open = false;
    };
    // The first click on a menu that hovering opened keeps it open. A `detail` of 0 is a key press.
    const onTitleClick = (event: MouseEvent): void => {
      if (openedByHover.delete(menu) && menu.open && event.detail > 0) event.preventDefault();
    };
    menu.addEventListener('pointerenter', onEnter, { signal });
    menu.addEventListener('toggle', onToggle, { signal });
    titleOf(menu)?.addEventListener('click', onTitleClick, { signal });
  }

  function onLeave({ pointerType }: PointerEvent): void {
    if (pointerType === 'touch') return;
    cancelClose();
    if (!menus.some((menu) => menu.open)) return;
    closeTimer = setTimeout(() => {
      if (!isEditing()) closeAll();
    }, closeDelayMs);
  }
  function onClick({ target }: MouseEvent): void {
    if ((target as Element).closest('details button:enabled')) closeAll();
  }
  function closeIfOutside(node: EventTarget | null): void {
    if (node instanceof Node && !bar.contains(node)) closeAll();
  }
  function onKeyDown(event: KeyboardEvent): void {
    const open = menus.find((menu) => menu.open);
    if (event.key !== 'Escape' || !open) return;
    // This Escape only closes the menu; it doesn't also clear the selection or end a test.
    event.stopPropagation();
    const hadFocus = hasFocus(open);
    closeAll();
    if (hadFocus) titleOf(open)?.focus();
  }

  menus.forEach(attach);
  bar.addEventListener('pointerenter', cancelClose, { signal });
  bar.addEventListener('pointerleave', onLeave, { signal });
  // In the capture phase: the action may disable its own button.
  bar.addEventListener('click', onClick, { signal, capture: true });
  bar.addEventListener('focusout', (event) => closeIfOutside(event.relatedTarget), { signal });
  document.addEventListener('pointerdown', (event) => closeIfOutside(event.target), {
    signal,
    capture: true,
  });
  document.addEventListener('keydown', onKeyDown, { signal });
  return {
    menus,
    closeAll,
    destroy() {
      cancelClose();
      listeners.abort();
    },
  };
}
