import type { EquipmentSlot } from '#content/stock/inventory.ts';
import type { WorkshopState } from './workshopState.ts';

export interface PanelProps {
  readonly state: WorkshopState;
  /** Runs an action, and shows the text that it returns or throws on the page's message line. */
  attempt(action: () => string): void;
}

export const SLOT_LABELS: Readonly<Record<EquipmentSlot, string>> = {
  head: 'Head',
  mask: 'Face',
  shirt: 'Shirt',
  jacket: 'Jacket',
  vest: 'Vest',
  pants: 'Pants',
  gloves: 'Gloves',
  shoes: 'Shoes',
  backpack: 'Backpack',
};
