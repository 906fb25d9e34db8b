// Resolves inventory targets and checks access to them.
import { INVENTORY } from '#content/stock/inventory.ts';
import { isRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { feetOf, type Standing } from '../feet.ts';
import type { Inventory } from '../inventory.ts';
import { type Pile, worldPos } from '../pickups/pile.ts';
import { Refused } from '../transaction.ts';
import type { InventoryTarget } from './inventoryTarget.ts';
import type { PileRecords } from './pileRecords.ts';
import type { InventoryOwner, InventoryWorld, Participant } from './serviceWorld.ts';

export interface ResolvedTarget {
  readonly inv: Inventory;
  readonly target: InventoryTarget;
  readonly label: string;
  readonly pile?: Pile;
  /** The position for the reach check; absent for the actor's own inventory. */
  readonly position?: V;
}

/** Metres above the target's position at which line of sight is tested. */
const SIGHT_TARGET_HEIGHT = 0.35;

/** The participant's living character. Throws a refusal if there is none. */
export function actorOf(world: InventoryWorld, participant: Participant): InventoryOwner {
  if (!world.participants.includes(participant)) throw new Refused('Participant is not in this session');
  const { character } = participant;
  if (!character?.alive || character.removed || character.capabilities.items === false) {
    throw new Refused('A living inventory-capable character is required');
  }
  return character;
}

export function resolveTarget(
  world: InventoryWorld,
  piles: PileRecords,
  participant: Participant,
  target: unknown,
  operation: string,
): ResolvedTarget {
  const actor = actorOf(world, participant);
  return admit(world, participant, actor, find(world, piles, actor, target), operation);
}

/** Returns `found` if it is in reach and the mode allows access; otherwise throws a refusal. */
export function admit(
  world: InventoryWorld,
  participant: Participant,
  actor: InventoryOwner,
  found: ResolvedTarget,
  operation: string,
): ResolvedTarget {
  const problem = found.position && reachProblem(world, actor, found.position);
  if (problem) throw new Refused(problem);
  if (!isAllowed(world, participant, found.target, operation)) {
    throw new Refused('You are not allowed to access this inventory');
  }
  return found;
}

function find(
  world: InventoryWorld,
  piles: PileRecords,
  actor: InventoryOwner,
  target: unknown,
): ResolvedTarget {
  if (!isRecord(target)) throw new Refused('Invalid inventory target');
  const { kind, id } = target;
  if (kind === 'self') return { inv: actor.inv, target: { kind }, label: 'You' };
  if (kind === 'body') return findBody(world, id);
  if (kind === 'pickup') return findPile(world, piles, id);
  throw new Refused('Unknown inventory target');
}

function findBody(world: InventoryWorld, id: unknown): ResolvedTarget {
  const remains = typeof id === 'string' ? world.corpses.get(id) : undefined;
  if (remains?.lootable && !remains.removed) {
    const { inv, phase, name, position } = remains;
    const label = phase === 'bag' ? 'Loot bag' : name;
    return { inv, label, position, target: { kind: 'body', id: remains.id } };
  }
  const body = typeof id === 'number' ? world.characters.find((one) => idOf(world, one) === id) : undefined;
  if (!body?.lootable || body.alive || body.removed) {
    throw new Refused('That body or bag is no longer available');
  }
  const position = body.lootPos(new V());
  return {
    inv: body.inv,
    label: body.name || 'Body',
    position,
    target: { kind: 'body', id: idOf(world, body) },
  };
}

/** A character's network id, or its local id if it isn't replicated. */
export const idOf = (world: InventoryWorld, character: InventoryOwner): number =>
  world.replication.id(character) ?? character.id;

function findPile(world: InventoryWorld, piles: PileRecords, id: unknown): ResolvedTarget {
  const pile = world.pickups.list.find((one) => !one.taken && piles.idOf(one) === id);
  if (!pile || pile.cash !== undefined) throw new Refused('That ground item is no longer available');
  return pileTarget(piles, pile);
}

export const pileTarget = (piles: PileRecords, pile: Pile): ResolvedTarget => ({
  pile,
  inv: piles.inventoryOf(pile),
  label: pile.items[0]?.def.name ?? 'Ground items',
  position: worldPos(pile, new V()),
  target: { kind: 'pickup', id: piles.idOf(pile) },
});

/** Why a character can't search what lies at the position, if so. */
export function reachProblem(
  world: Pick<InventoryWorld, 'lineOfSight'>,
  actor: Pick<InventoryOwner, 'eyeWorld'> & Standing,
  position: V,
): string | undefined {
  // Negated so that NaN counts as out of reach.
  if (!(feetOf(actor, new V()).distanceTo(position) <= INVENTORY.lootReach)) {
    return 'That inventory is out of reach';
  }
  const seen = position.clone();
  seen.y += SIGHT_TARGET_HEIGHT;
  return world.lineOfSight(actor.eyeWorld(new V()), seen) ? undefined : 'That inventory is obstructed';
}

/** Fails closed: a hook that throws denies access. */
function isAllowed(
  { mode, guard }: InventoryWorld,
  participant: Participant,
  target: InventoryTarget,
  operation: string,
): boolean {
  const copy = { ...target };
  return operation === 'inspect'
    ? guard.run(
        'The hook "canInspectInventory"',
        () => mode?.canInspectInventory?.(participant, copy, operation) !== false,
        false,
      )
    : guard.run(
        'The hook "canManageInventory"',
        () => mode?.canManageInventory?.(participant, copy, operation) !== false,
        false,
      );
}
