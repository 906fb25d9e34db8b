import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { InventoryPlace, InventoryRequest } from '#simulation/inventory/service/inventoryRequest.ts';
import type { InventoryTarget } from '#simulation/inventory/service/inventoryTarget.ts';
import { type DisplayView, type ItemRef, recordOf, SELF } from './displayItems.ts';

export interface Operation {
  readonly action: InventoryRequest['action'];
  /** Defaults to any free space. */
  readonly to?: InventoryPlace;
  readonly count?: number;
}

/** What to search when the screen opens. A body takes precedence. */
export interface InventorySource {
  readonly target?: InventoryTarget;
  readonly body?: Character;
}

export const targetOf = (world: World, { target = SELF, body }: InventorySource): InventoryTarget =>
  body ? { kind: 'body', id: world.corpses.forActor(body)?.id ?? body.netId } : target;

export function buildRequest(
  view: DisplayView,
  { uid, target: from }: ItemRef,
  { action, to, count }: Operation,
): Omit<InventoryRequest, 'operationId'> {
  const isHandover = action === 'quick' && from.kind === 'self';
  const place = to ?? { target: (isHandover && view.selected?.target) || SELF };
  return {
    action,
    from,
    itemUid: uid,
    to: place,
    ...(count !== undefined && { count }),
    expectedVersions: {
      from: recordOf(view, from)?.version,
      to: recordOf(view, place.target ?? SELF)?.version,
    },
  };
}
