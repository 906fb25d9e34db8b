import { type EquipmentSlot, INVENTORY } from '#content/stock/inventory.ts';
import { cssColor, parseCssColor } from '#core/cssColor.ts';
import type { ItemInstance } from '#simulation/inventory/item.ts';
import { Note, Section } from '../pageParts.tsx';
import { type PanelProps, SLOT_LABELS } from './panelProps.ts';
import type { WorkshopState } from './workshopState.ts';

const DEFAULT_TINT = 0x7799aa;

function tintOf({ color, def }: ItemInstance): string {
  const own = def.kind === 'clothing' ? def.look?.color : undefined;
  const tint = color ?? (typeof own === 'number' ? own : DEFAULT_TINT);
  return cssColor(tint);
}

export function EquippedGear({ state }: PanelProps) {
  const containers = state.inv.containers();
  return (
    <>
      <Section title="Equipped gear">
        <ul class="workshop-rows">
          {INVENTORY.slots.map((slot) => (
            <SlotRow key={slot} state={state} slot={slot} />
          ))}
        </ul>
      </Section>
      <Section title="Pockets & containers">
        {containers.length === 0 ? (
          <Note>Equip clothing with pockets or a bag to inspect its carrying capacity.</Note>
        ) : (
          <ul class="workshop-pockets">
            {containers.map(({ item, grid, index }) => (
              <li key={`${item.uid} ${index}`}>
                <strong>{item.def.name}</strong>
                <small>{`Pocket ${index + 1} · ${grid.w} × ${grid.h} cells · empty`}</small>
              </li>
            ))}
          </ul>
        )}
      </Section>
    </>
  );
}

function SlotRow({ state, slot }: { readonly state: WorkshopState; readonly slot: EquipmentSlot }) {
  const item = state.inv.slots[slot];
  const label = SLOT_LABELS[slot];
  return (
    <li>
      <small>{label}</small>
      {item ? <strong>{item.def.name}</strong> : <span>Empty</span>}
      {item && (
        <div class="dense">
          <button type="button" onClick={() => state.remove(slot)}>
            Remove
          </button>
          <input
            type="color"
            title="Tint"
            aria-label={`${label} tint`}
            value={tintOf(item)}
            onInput={({ currentTarget }) => state.tint(item, parseCssColor(currentTarget.value))}
          />
          <button type="button" onClick={() => state.tint(item, undefined)}>
            Default tint
          </button>
        </div>
      )}
    </li>
  );
}
