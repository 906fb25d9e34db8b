import type { CSSProperties } from 'preact';
import { Grid, type Turn } from '#simulation/inventory/grid.ts';
import { insertSlots } from '#simulation/inventory/insertSlots.ts';
import { effectiveDef } from '#simulation/inventory/weaponStats.ts';
import { itemIcon } from '../../../models/previews/itemIcon.ts';
import type { DisplayGrid, DisplayItem } from '../displayItems.ts';
import type { DropSite } from '../drag.ts';
import type { InventoryScreen } from '../inventoryScreen.ts';
import { dropSite } from './dropSites.ts';

export interface ScreenProps {
  readonly screen: InventoryScreen;
}

interface ItemProps extends ScreenProps {
  readonly item: DisplayItem;
}

const WEAPON_SLOT_NAMES = new Map([
  ['primary1', 'Primary'],
  ['primary2', 'Secondary'],
  ['sidearm', 'Sidearm'],
  ['melee', 'Melee'],
  ['tool', 'Tool'],
  ['radio', 'Radio'],
]);

/** The attributes of a button that stands for an item. */
function itemButton(screen: InventoryScreen, item: DisplayItem, rot: Turn = 0) {
  function run(action: 'quick' | 'equip'): void {
    screen.select(item);
    void screen.operation({ action });
  }
  return {
    'data-uid': item.uid,
    'aria-pressed': screen.selected?.uid === item.uid,
    title: item.def.name,
    onPointerDown({ button, pointerId, clientX: x, clientY: y }: PointerEvent) {
      if (button === 0 && !screen.drag) screen.armDrag(item, rot, pointerId, { x, y });
    },
    onClick: ({ shiftKey }: MouseEvent) => (shiftKey ? run('quick') : screen.select(item)),
    onDblClick: () => run('equip'),
    // A long touch also asks for the context menu, but is the start of a drag.
    onContextMenu: () => screen.drag || run('quick'),
  };
}

function badgeOf({ count, ammo = 0, def, inserts }: DisplayItem): string {
  if (count > 1) return String(count);
  if (def.kind !== 'gun') return '';
  // `def` is the stock definition, without the effects of the attachments.
  const attachments = [...inserts.values()].flatMap((item) =>
    item?.def.kind === 'attachment' ? { id: item.id, def: item.def } : [],
  );
  return `${ammo}/${effectiveDef(def, attachments).magazine ?? 0}`;
}

/** The icon, turned with its footprint. */
export const ItemPicture = ({ item, rot }: { readonly item: DisplayItem; readonly rot: Turn }) => (
  <span class="inv-picture" data-rot={rot}>
    <img src={itemIcon(item) || undefined} alt="" />
  </span>
);

export function Tile({ screen, item, rot = 0, style }: ItemProps & { rot?: Turn; style?: CSSProperties }) {
  const badge = badgeOf(item);
  const [columns, rows] = Grid.size(item);
  // Outside a grid a tile is wide, so a long item lies down in it.
  const shownRot = !style && rows >= 2 * columns ? 1 : rot;
  return (
    <button type="button" class="inv-tile" style={style} {...itemButton(screen, item, rot)}>
      <ItemPicture item={item} rot={shownRot} />
      <span class="inv-name">{item.def.name}</span>
      {badge && <span class="inv-badge">{badge}</span>}
    </button>
  );
}

function Sockets({ screen, item: host }: ItemProps) {
  return (
    <div class="inv-sockets">
      {insertSlots(host.def).map(({ id, label }) => {
        const item = host.inserts.get(id);
        const to = { target: host.target, hostUid: host.uid, insert: id };
        return (
          <button
            key={id}
            type="button"
            class="inv-socket"
            ref={dropSite({ kind: 'socket', to, occupied: item !== undefined })}
            {...(item ? itemButton(screen, item) : { tabIndex: -1 })}
          >
            {label || id}: {item?.def.name ?? 'Empty'}
          </button>
        );
      })}
    </div>
  );
}

interface SlotProps extends ScreenProps {
  readonly type: 'slot' | 'weapon';
  readonly name: string;
  readonly item: DisplayItem | undefined;
}

/** A clothing or weapon slot of the player's own inventory. */
export function EquipmentSlot({ screen, type, name, item }: SlotProps) {
  const to = { target: { kind: 'self' }, [type]: name } as const;
  return (
    <div class="inv-equipment" {...{ [`data-${type}`]: name }}>
      <div class="inv-slot" ref={dropSite({ kind: 'slot', to, host: item })}>
        <span class="inv-slot-label">
          {WEAPON_SLOT_NAMES.get(name) ?? name.replace(/(?<=[a-z])(?=[A-Z])/g, ' ')}
        </span>
        {item ? <Tile {...{ screen, item }} /> : <span class="inv-vacant">Empty</span>}
      </div>
      {item && <Sockets {...{ screen, item }} />}
    </div>
  );
}

export function ItemGrid({ screen, grid, site }: ScreenProps & { grid: DisplayGrid; site: DropSite }) {
  return (
    <div class="inv-grid" style={{ '--columns': grid.w, '--rows': grid.h }} ref={dropSite(site, grid)}>
      {grid.items.map(({ item, x, y, rot }) => {
        const [columns, rows] = Grid.size(item, rot);
        const gridArea = `${y + 1} / ${x + 1} / span ${rows} / span ${columns}`;
        return <Tile key={item.uid} {...{ screen, item, rot }} style={{ gridArea }} />;
      })}
    </div>
  );
}
