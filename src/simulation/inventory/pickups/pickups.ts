import { INVENTORY } from '#content/stock/inventory.ts';
import { V } from '#core/vector.ts';
import { releaseGeometries } from '#scene/releaseVisual.ts';
import type { Object3D } from '#scene/three.ts';
import { feetOf } from '../feet.ts';
import type { ItemInstance } from '../item.ts';
import { bundle, cashItem } from './bundle.ts';
import { dropAhead } from './dropAhead.ts';
import type { Collector, PickupWorld } from './pickupWorld.ts';
import { type Anchor, FLOAT_HEIGHT, type ItemSpot, type Pile, worldPos } from './pile.ts';

interface PileOptions {
  readonly anchor?: Anchor | undefined;
  /** Lifetime in seconds; unlimited by default. */
  readonly life?: number;
  readonly spawnPoint?: ItemSpot;
  /** Throw velocity in m/s, used if physics is running. */
  readonly vel?: V | undefined;
  /** Shows a ring on the ground. Defaults to true unless thrown. */
  readonly ring?: boolean;
}

/** Metres from the feet within which a pile can be picked up. People reach the top of a shelf. */
const PICKUP_HEIGHT = { below: 1.6, above: 2.2 };
/** The maximum height difference in metres for searching a pile. */
const MAX_SEARCH_HEIGHT = 2;

const place = new V();
const feet = new V();

/** A world's item piles, on the ground or on boats. */
export class Pickups {
  readonly world: PickupWorld;
  /** In creation order. Copy-on-write. */
  list: readonly Pile[] = [];
  readonly spawns: ItemSpot[] = [];

  constructor(world: PickupWorld) {
    this.world = world;
  }

  /** Adds a spawn point whose item respawns `respawn` seconds after it is taken. */
  addSpawn(itemId: string, position: V, respawn: number): void {
    const spot: ItemSpot = { itemId, pos: position.clone(), respawn, timer: respawn, current: undefined };
    this.#fill(spot);
    this.spawns.push(spot);
  }

  /** If the map names an unknown item, the spawn point stays empty. */
  #fill(spot: ItemSpot): void {
    spot.timer = spot.respawn;
    const lay = () => this.spawnItems(bundle(spot.itemId), spot.pos, { spawnPoint: spot });
    spot.current = this.world.guard.run('An item spot of the map', lay, undefined);
  }

  /** A new item, plus a gun's starting reserve ammunition. */
  bundle(itemId: string): ItemInstance[] {
    return bundle(itemId);
  }

  spawnItems(items: readonly ItemInstance[], position: V, options: PileOptions = {}): Pile {
    return this.#lay([...items], position, options);
  }

  spawnCash(position: V, amount: number): Pile {
    return this.#lay([cashItem(amount)], position, {}, amount);
  }

  #lay(items: ItemInstance[], position: V, options: PileOptions, cash?: number): Pile {
    const { anchor, life = Infinity, spawnPoint, vel, ring = !vel } = options;
    const { presentation, scene, physics, replication } = this.world;
    const [top] = items;
    if (!top) throw new Error('A pile needs an item');
    const group: Object3D & { readonly model?: Object3D } =
      presentation.pickup?.(top, ring) ?? presentation.node();
    const pile: Pile = {
      items,
      def: top.def,
      cash,
      group,
      anchor,
      life,
      spawnPoint,
      spin: !vel,
      taken: false,
      model: group.model ?? group,
      local: position.clone(),
      seed: this.world.random() * 6,
    };
    group.position.copy(position);
    (anchor?.group ?? scene).add(group);
    try {
      if (vel && !anchor && physics?.ready) physics.addPile(pile, vel);
      replication.track('pickup', pile);
    } catch (failure) {
      // On failure the caller keeps the items, so remove the pile to avoid duplicating them.
      this.take(pile);
      throw failure;
    }
    this.list = [...this.list, pile];
    return pile;
  }

  /** Throws items onto the ground in front of a character. */
  drop(character: Collector, items: readonly ItemInstance[]): Pile {
    const { world } = this;
    const { position, vel } = dropAhead(world, character);
    const pile = this.spawnItems(items, position, { life: INVENTORY.dropLife, vel });
    // If the script is at its ownership limit, the pile simply expires.
    const own = () => world.mode?._runtime?.inherit(character, pile, () => this.take(pile));
    world.guard.run('Owning dropped items', own, undefined);
    return pile;
  }

  /** Picks up the items that fit. Returns whether anything was taken. */
  collect(character: Collector, pile: Pile): boolean {
    const { inv } = character;
    if (pile.taken || !inv.canCarry) return false;
    if (pile.cash !== undefined) {
      this.#collectCash(character, pile, pile.cash);
      return true;
    }
    let taken = 0;
    for (const item of [...pile.items]) {
      if (!inv.add(item)) continue;
      pile.items.splice(pile.items.indexOf(item), 1);
      taken++;
      const where = inv.locate(item);
      if (where?.type === 'weapon' && character.held === 'rocks') character.select?.(where.key);
    }
    if (taken > 0) this.refresh(pile);
    return taken > 0;
  }

  #collectCash(character: Collector, pile: Pile, amount: number): void {
    const { events, guard, mode } = this.world;
    this.take(pile);
    character.cash = (character.cash ?? 0) + amount;
    guard.run('A listener of "cash"', () => events.emit('cash', { character, amount }), undefined);
    guard.run('The hook "onCashTaken"', () => mode?.onCashTaken?.(pile), undefined);
  }

  /** Call after removing items: shows the new top item, or removes an empty pile. */
  refresh(pile: Pile): void {
    const [top] = pile.items;
    if (!top) {
      this.take(pile);
      return;
    }
    pile.def = top.def;
    this.world.presentation.refreshPickup?.(pile);
  }

  /** Call after adding items: they stay as long as newly dropped ones. */
  renew(pile: Pile): void {
    pile.life = Math.max(pile.life, INVENTORY.dropLife);
  }

  worldPos(pile: Pile, out: V): V {
    return worldPos(pile, out);
  }

  /** The piles that a character can pick up, including cash, nearest to their feet first. */
  inReach(character: Collector, reach = 1.8): Pile[] {
    const from = feetOf(character, feet);
    const found: { readonly pile: Pile; readonly away: number }[] = [];
    for (const pile of this.list) {
      const { x, y, z } = worldPos(pile, place);
      const away = Math.hypot(x - from.x, z - from.z);
      const height = y - from.y;
      const isNear = height >= -PICKUP_HEIGHT.below && height <= PICKUP_HEIGHT.above && away < reach;
      if (isNear) found.push({ pile, away });
    }
    return found.sort((a, b) => a.away - b.away).map(({ pile }) => pile);
  }

  nearest(character: Collector, reach?: number): Pile | undefined {
    return this.inReach(character, reach)[0];
  }

  /** The piles that can be searched from the point, excluding cash. */
  near(position: V, reach: number = INVENTORY.lootReach): Pile[] {
    return this.list.filter((pile) => {
      if (pile.cash !== undefined) return false;
      const { x, y, z } = worldPos(pile, place);
      return (
        Math.hypot(x - position.x, z - position.z) < reach && Math.abs(y - position.y) < MAX_SEARCH_HEIGHT
      );
    });
  }

  /** Removes the pile and its remaining contents from the world. */
  take(pile: Pile): void {
    if (pile.taken) return;
    pile.taken = true;
    const { mode, physics } = this.world;
    mode?._runtime?.forget(pile);
    const { spawnPoint, group } = pile;
    if (spawnPoint) {
      spawnPoint.current = undefined;
      spawnPoint.timer = spawnPoint.respawn;
    }
    releaseGeometries(group.removeFromParent());
    physics?.removePile(pile);
    this.list = this.list.filter((other) => other !== pile);
  }

  update(dt = 0): void {
    for (const spot of this.spawns) {
      if (spot.current) continue;
      spot.timer -= dt;
      if (spot.timer <= 0) this.#fill(spot);
    }
    const { list } = this;
    for (let index = list.length - 1; index >= 0; index--) {
      const pile = list[index] as Pile;
      pile.life -= dt;
      if (pile.anchor?.removed || pile.life <= 0 || pile.items.length === 0) this.take(pile);
    }
  }

  /** Animates the spin and bob of piles for the next frame. */
  present(): void {
    const { time } = this.world;
    for (const { spin, model, seed } of this.list) {
      if (!spin) continue;
      model.rotation.y = time * 1.5 + seed;
      model.position.y = FLOAT_HEIGHT + 0.08 * Math.sin(time * 2 + seed);
    }
  }

  clear(): void {
    this.spawns.length = 0;
    for (const pile of this.list) this.take(pile);
  }
}
