import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { cloneData } from '#core/plainData.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { itemDefinition } from './itemChecks.ts';

export interface ItemServices {
  /** A copy of the item's definition. */
  get(id: string): ItemDefinition;
}

export const createItemServices = ({ active }: ServiceContext): ItemServices =>
  Object.freeze<ItemServices>({
    get(id) {
      active();
      return cloneData(itemDefinition(id));
    },
  });
