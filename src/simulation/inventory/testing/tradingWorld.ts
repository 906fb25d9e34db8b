// A world for tests of carrying, dropping and looting items.
import { V } from '#core/vector.ts';
import { kitMap } from '../../testing/kitMap.ts';
import { TestPerson, TestWorld } from '../../testing/testWorld.ts';
import { Inventory } from '../inventory.ts';
import { makeItem } from '../item.ts';
import { Pickups } from '../pickups/pickups.ts';
import type { PickupEvents, PickupHooks, PickupWorld } from '../pickups/pickupWorld.ts';
import { InventoryService } from '../service/inventoryService.ts';
import type {
  InventoryHooks,
  InventoryOwner,
  InventoryWorld,
  LootableCorpse,
  Participant,
} from '../service/serviceWorld.ts';

/**
 * Shared by every trader in the module, so ids stay unique across worlds; the first trader gets
 * 1001.
 */
let actors = 0;

export class Trader extends TestPerson implements InventoryOwner {
  readonly id = 1000 + ++actors;
  /**
   * Field initializers run in order, so the inventory receives a trader whose name, cash and other
   * fields below are not set yet.
   */
  readonly inv = new Inventory(this);
  name = '';
  lootable = false;
  cash = 0;
  held: 'rocks' | 'primary1' = 'rocks';
  readonly selected: string[] = [];

  /** Adds these items to the inventory. */
  with(...ids: string[]): this {
    // Stops at the first item without room; the ones before it stay in the inventory.
    for (const id of ids) if (!this.inv.add(makeItem(id))) throw new Error(`${id} has no room`);
    return this;
  }

  /**
   * Only flips the two flags. The inventory stays on the trader, and no entry is made in the
   * world's `remains`.
   */
  die(): this {
    this.alive = false;
    this.lootable = true;
    return this;
  }

  lootPos(out: V): V {
    return out.copy(this.pos);
  }
  velocity(out: V): V {
    return out.set(0, 0, 0);
  }
  select(key: string): boolean {
    this.selected.push(key);
    return true;
  }
}

export class TradingWorld extends TestWorld<PickupEvents> implements PickupWorld, InventoryWorld {
  override characters: Trader[] = [];
  readonly participants: Participant[] = [];
  readonly remains = new Map<string, LootableCorpse>();
  /**
   * The lookup reads the map at the time of the call, so a test can add or remove corpses after
   * the world is built.
   */
  readonly corpses = { get: (id: string) => this.remains.get(id), renew: () => {} };
  mode: Partial<PickupHooks & InventoryHooks> | undefined;
  physics: PickupWorld['physics'];
  /** Blocks line of sight beyond this x. */
  wallAtX = Infinity;
  /**
   * Pickups and the service receive the world while it is still being constructed, so they come
   * after the fields they may read.
   */
  readonly pickups = new Pickups(this);
  readonly service = new InventoryService(this);

  constructor() {
    super(kitMap(() => {}));
  }

  /**
   * The trader joins the world only once all its items have found room.
   */
  character(x = 0, z = 0, ...ids: string[]): Trader {
    const actor = new Trader(x, z).with(...ids);
    this.characters.push(actor);
    return actor;
  }

  /**
   * Does not add the character to `characters`; one made by the method above is already there.
   */
  player(character: Trader): Participant {
    const participant = { character };
    this.participants.push(participant);
    return participant;
  }

  landingHeight(): number {
    return 0;
  }
  /**
   * Minus infinity keeps the water below any height.
   */
  waveHeight(): number {
    return -Infinity;
  }
  /**
   * With the wall at 2, a line from x 1 to x 3 is blocked because 3 is not below 2. Two points
   * beyond the wall can't see each other either.
   */
  lineOfSight(from: V, to: V): boolean {
    return Math.max(from.x, to.x) < this.wallAtX;
  }
}

export const at = (x: number, z = 0): V => new V(x, 0, z);
