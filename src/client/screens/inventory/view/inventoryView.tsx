import { RotateCw, X } from 'lucide';
import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { Grid } from '#simulation/inventory/grid.ts';
import { trapTab } from '../../../ui/focus.ts';
import { Icon } from '../../../ui/icon.tsx';
import { useBodyClass } from '../../../ui/useBodyClass.ts';
import { type Drag, landingBox } from '../drag.ts';
import { type InventoryLayout, inventoryLayout } from '../inventoryLayout.ts';
import type { InventoryScreen } from '../inventoryScreen.ts';
import { ActionBar, SplitDialog } from './actionBar.tsx';
import { moveFocusByArrow } from './arrowNavigation.ts';
import { hoverAt } from './dropSites.ts';
import { Panels } from './panels.tsx';
import { ItemPicture, type ScreenProps } from './tiles.tsx';

const GHOST_OFFSET_PIXELS = 12;

export function InventoryView({ screen }: ScreenProps) {
  const { open, view, selected, drag, splitting } = screen;
  const root = useRef<HTMLDivElement>(null);
  const layout = useWindowEvents(screen);
  useBodyClass('inventory-open', open);
  // A drag only moves the ghost; the panels are neither rendered nor measured again.
  const panels = useMemo(
    () => view && <Panels {...{ screen, view }} />,
    [screen, view, selected, layout, open],
  );
  useLayoutEffect(() => {
    // The focused tile disappears when its item moves.
    const focused = document.activeElement;
    const isLost = !focused || focused.matches('body, canvas, :disabled');
    if (open && isLost) root.current?.focus({ preventScroll: true });
  });
  return (
    <div
      id="inventory"
      ref={root}
      class={layout.compact ? 'compact' : ''}
      style={{ '--cell': `${layout.cell}px` }}
      role="dialog"
      aria-labelledby="inventoryTitle"
      tabIndex={-1}
      hidden={!open}
      onKeyDown={(event) => {
        trapTab(event);
        moveFocusByArrow(event);
      }}
    >
      <header class="inv-toolbar">
        <h1 id="inventoryTitle">Inventory</h1>
        {/* On the press: a second finger gets no click while the first one drags. */}
        <button
          type="button"
          data-action="rotate"
          title="While you drag an item, R rotates it"
          onPointerDown={() => screen.rotateDrag()}
          onClick={({ detail }) => detail === 0 && screen.rotateDrag()}
        >
          <Icon icon={RotateCw} />
          Rotate item
        </button>
        <button type="button" data-action="close" onClick={() => screen.hide()}>
          <Icon icon={X} />
          Close inventory
        </button>
      </header>
      {panels}
      <footer class="inv-footer">
        <ActionBar screen={screen} />
        <p role="status">{screen.status}</p>
      </footer>
      {drag?.started && <DragGhost drag={drag} />}
      {splitting && <SplitDialog screen={screen} stack={splitting} />}
    </div>
  );
}

/** Follows the dragging pointer over the whole window. Returns the layout for the window's size. */
function useWindowEvents(screen: InventoryScreen): InventoryLayout {
  const [layout, setLayout] = useState(() => inventoryLayout(innerWidth, innerHeight));
  useLayoutEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    const onDrag = (type: `pointer${'move' | 'up' | 'cancel'}`, listener: (event: PointerEvent) => void) =>
      addEventListener(type, (event) => event.pointerId === screen.drag?.pointerId && listener(event), {
        signal,
      });
    onDrag('pointermove', ({ clientX: x, clientY: y }) => screen.moveDrag({ x, y }, hoverAt({ x, y })));
    onDrag('pointerup', () => screen.releaseDrag());
    onDrag('pointercancel', () => screen.cancelDrag());
    addEventListener('blur', () => screen.cancelDrag(), { signal });
    function resize(): void {
      screen.cancelDrag();
      setLayout(inventoryLayout(innerWidth, innerHeight));
    }
    addEventListener('resize', resize, { signal });
    return () => listeners.abort();
  }, [screen]);
  return layout;
}

function DragGhost({ drag }: { readonly drag: Drag }) {
  const { item, rot, point } = drag;
  const [columns, rows] = Grid.size(item, rot);
  const box = landingBox(drag);
  const translate = `${point.x + GHOST_OFFSET_PIXELS}px ${point.y + GHOST_OFFSET_PIXELS}px`;
  return (
    <>
      {box && (
        <div
          class="inv-landing"
          style={{ translate: `${box.x}px ${box.y}px`, width: `${box.width}px`, height: `${box.height}px` }}
        />
      )}
      <div class="inv-ghost" style={{ translate, '--columns': columns, '--rows': rows }}>
        <ItemPicture {...{ item, rot }} />
        <span class="inv-name">{item.def.name}</span>
      </div>
    </>
  );
}
