import type { InventoryRequest } from '#simulation/inventory/service/inventoryRequest.ts';
import {
  INVENTORY_API_VERSION,
  type InventoryResult,
  InventoryService,
} from '#simulation/inventory/service/inventoryService.ts';
import type { InventoryView } from '#simulation/inventory/service/views.ts';
import type { Participant } from '../../world/participant.ts';
import type { RoundWorld } from '../../world/rounds.ts';
import type { ServiceContext } from './serviceContext.ts';

/** What participants may do with inventories by hand, done by the mode for them. It answers plain copies. */
export interface InventoryServices {
  readonly version: typeof INVENTORY_API_VERSION;
  inspect(who: Participant, options?: object): InventoryView;
  /** Does one thing to one item, once for each `operationId`. */
  execute(who: Participant, request: InventoryRequest): InventoryResult;
  /** Stops looking at another inventory. */
  close(who: Participant): { readonly ok: true };
}

export function inventoryApi({ world, participant }: ServiceContext): InventoryServices {
  /** Whoever asks is checked before anything else happens. */
  const serve = <Answer>(
    who: unknown,
    answer: (service: InventoryService, checked: Participant) => Answer,
  ): Answer => {
    const checked = participant(who);
    world.inventoryService ??= new InventoryService(world as RoundWorld);
    return answer(world.inventoryService, checked);
  };
  return Object.freeze<InventoryServices>({
    version: INVENTORY_API_VERSION,
    inspect: (who, options = {}) => serve(who, (service, checked) => service.inspect(checked, options)),
    execute: (who, request) => serve(who, (service, checked) => service.execute(checked, request)),
    close: (who) => serve(who, (service, checked) => service.close(checked)),
  });
}
