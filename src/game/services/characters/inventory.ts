import type { Participant } from '#game/world/participant.ts';
import type { RoundWorld } from '#game/world/rounds/rounds.ts';
import type { InventoryRequest } from '#simulation/inventory/service/inventoryRequest.ts';
import {
  INVENTORY_API_VERSION,
  type InventoryResult,
  InventoryService,
} from '#simulation/inventory/service/inventoryService.ts';
import type { InventoryView } from '#simulation/inventory/service/views.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** Inventory operations that a mode performs on a participant's behalf. Results are plain copies. */
export interface InventoryServices {
  readonly version: typeof INVENTORY_API_VERSION;
  inspect(who: Participant, options?: object): InventoryView;
  /** Applies one operation to one item; idempotent per `operationId`. */
  execute(who: Participant, request: InventoryRequest): InventoryResult;
  /** Closes the participant's view of another inventory. */
  close(who: Participant): { readonly ok: true };
}

export function inventoryApi({ world, participant }: ServiceContext): InventoryServices {
  /** Validates the participant first, then calls the lazily created service. */
  const serve = <Result>(
    who: unknown,
    run: (service: InventoryService, checked: Participant) => Result,
  ): Result => {
    const checked = participant(who);
    world.inventoryService ??= new InventoryService(world as RoundWorld);
    return run(world.inventoryService, checked);
  };
  return Object.freeze<InventoryServices>({
    version: INVENTORY_API_VERSION,
    inspect: (who, options = {}) => serve(who, (service, checked) => service.inspect(checked, options)),
    execute: (who, request) => serve(who, (service, checked) => service.execute(checked, request)),
    close: (who) => serve(who, (service, checked) => service.close(checked)),
  });
}
