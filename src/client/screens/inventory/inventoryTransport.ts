import type { RoundWorld } from '#game/world/rounds/rounds.ts';
import type { World } from '#game/world/world.ts';
import type { InventoryRequest } from '#simulation/inventory/service/inventoryRequest.ts';
import { type InventoryResult, InventoryService } from '#simulation/inventory/service/inventoryService.ts';
import type { InventoryTarget } from '#simulation/inventory/service/inventoryTarget.ts';
import type { InventoryView } from '#simulation/inventory/service/views.ts';
import type { RemoteSession } from '../../network/remoteSession.ts';

/** Without a target it is a poll, which keeps the inventory being searched. */
export interface Inspection {
  readonly target?: InventoryTarget;
  /** A bag within a pile. */
  readonly itemUid?: number;
}

/** The connection to the inventory authority. A promise rejects when the transport itself fails. */
export interface InventoryTransport {
  inspect(inspection: Inspection): Promise<InventoryView>;
  execute(request: InventoryRequest): Promise<InventoryResult>;
  close(): Promise<unknown>;
}

/** Asks the world's own service. Its answers are asynchronous, like a server's. */
export function localTransport(world: World): InventoryTransport {
  function connect() {
    if (!world.viewer) throw new Error('Inventory transport is not available');
    world.inventoryService ??= new InventoryService(world as RoundWorld);
    return { service: world.inventoryService, viewer: world.viewer };
  }
  return {
    async inspect(inspection) {
      const { service, viewer } = connect();
      return service.inspect(viewer, inspection);
    },
    async execute(request) {
      const { service, viewer } = connect();
      return service.execute(viewer, request);
    },
    async close() {
      const { service, viewer } = connect();
      return service.close(viewer);
    },
  };
}

export const remoteTransport = (session: RemoteSession): InventoryTransport => ({
  inspect: (inspection) => session.inventoryRequest({ ...inspection, action: 'inspect' }),
  execute: (request) => session.inventoryRequest({ request, action: 'execute' }),
  close: () => session.inventoryRequest({ action: 'close' }),
});
