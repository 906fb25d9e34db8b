import { INVENTORY } from '#content/stock/inventory.ts';
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { Mesh, type Object3D } from '#scene/three.ts';
import { feetOf } from '../feet.ts';
import type { ItemInstance } from '../item.ts';
import { bundle, cashItem } from './bundle.ts';
import type { Collector, PickupWorld } from './pickupWorld.ts';
import { type Anchor, type ItemSpot, type Pile, worldPos } from './pile.ts';

export interface PileOptions {
  readonly anchor?: Anchor | undefined;
  /** Seconds; it stays when absent. */
  readonly life?: number;
  readonly spawnPoint?: ItemSpot;
  /** m/s: thrown like this, where physics runs. */
  readonly vel?: V | undefined;
  /** A ring on the ground around it; what is thrown has none when absent. */
  readonly ring?: boolean;
}

/** Metres up or down within which one reaches a pile from where one stands, and within which one searches it. */
const REACH_UP = 1.6;
const SEARCH_UP = 2;

const place = new V();
const feet = new V();

/** The things that lie in a world: in piles, on the ground or on boats. */
export class Pickups {
  readonly world: PickupWorld;
  /** In the order in which they were laid. Replaced whenever one is taken. */
  list: readonly Pile[] = [];
  readonly spawns: ItemSpot[] = [];

  constructor(world: PickupWorld) {
    this.world = world;
  }

  /** Makes a spot where the item lies from now on, and lies again a while after it was taken. */
  addSpawn(itemId: string, position: V, respawn: number): void {
    const spot: ItemSpot = { itemId, pos: position.clone(), respawn, timer: respawn, current: undefined };
    this.#fill(spot);
    this.spawns.push(spot);
  }

  /** A map may name an item that nobody knows: its spot stays empty. */
  #fill(spot: ItemSpot): void {
    spot.timer = spot.respawn;
    const lay = () => this.spawnItems(bundle(spot.itemId), spot.pos, { spawnPoint: spot });
    spot.current = this.world.guard.run('An item spot of the map', lay, undefined);
  }

  /** A new item, and the spare rounds that a gun comes with. */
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
      ...{ items, def: top.def, cash, group, anchor, life, spawnPoint, spin: !vel, taken: false },
      model: group.model ?? group,
      local: position.clone(),
      seed: rand(0, 6),
    };
    group.position.copy(position);
    (anchor?.group ?? scene).add(group);
    try {
      if (vel && !anchor && physics?.ready) physics.addPile(pile, vel);
      replication.track('pickup', pile);
    } catch (failure) {
      // Whoever lays items down still has them when this fails: they must not lie here as well.
      this.take(pile);
      throw failure;
    }
    this.list = [...this.list, pile];
    return pile;
  }

  /** Throws items onto the ground in front of somebody. */
  drop(character: Collector, items: readonly ItemInstance[]): Pile {
    const { world } = this;
    const ahead = character.lookDir(new V()).setY(0).normalize();
    const position = character.eyeWorld(new V()).addScaledVector(ahead, 0.6);
    position.y -= 0.5;
    let vel: V | undefined;
    if (world.physics?.ready) vel = ahead.multiplyScalar(2.5).add(character.velocity(new V())).setY(1.5);
    else position.y = world.groundHeight(position.x, position.z, position.y);
    const pile = this.spawnItems(items, position, { life: INVENTORY.dropLife, vel });
    // Scripts that own too much already leave the pile to vanish by itself.
    const own = () => world.mode?._runtime?.inherit(character, pile, () => this.take(pile));
    world.guard.run('Owning dropped items', own, undefined);
    return pile;
  }

  /** Lets somebody take from the pile what they have room for. Answers whether that was anything. */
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

  /** After items left the pile: shows the one that is on top now, or takes away what is empty. */
  refresh(pile: Pile): void {
    const [top] = pile.items;
    if (!top) {
      this.take(pile);
      return;
    }
    pile.def = top.def;
    this.world.presentation.refreshPickup?.(pile);
  }

  worldPos(pile: Pile, out: V): V {
    return worldPos(pile, out);
  }

  /** The pile that is closest to somebody's feet, cash included. */
  nearest(character: Collector, reach = 1.8): Pile | undefined {
    const from = feetOf(character, feet);
    let nearest: Pile | undefined;
    let closest = reach;
    for (const pile of this.list) {
      const { x, y, z } = worldPos(pile, place);
      const away = Math.hypot(x - from.x, z - from.z);
      if (Math.abs(y - from.y) > REACH_UP || away >= closest) continue;
      nearest = pile;
      closest = away;
    }
    return nearest;
  }

  /** The piles that can be searched from the point; cash is none. */
  near(position: V, reach: number = INVENTORY.lootReach): Pile[] {
    return this.list.filter((pile) => {
      if (pile.cash !== undefined) return false;
      const { x, y, z } = worldPos(pile, place);
      return Math.hypot(x - position.x, z - position.z) < reach && Math.abs(y - position.y) < SEARCH_UP;
    });
  }

  /** Takes the pile out of the world, with whatever is left in it. */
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
    group.removeFromParent();
    group.traverse((node) => {
      if (node instanceof Mesh) node.geometry.dispose();
    });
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

  /** Turns and bobs what lies there, for the coming picture. */
  present(): void {
    const { time } = this.world;
    for (const { spin, model, seed } of this.list) {
      if (!spin) continue;
      model.rotation.y = time * 1.5 + seed;
      model.position.y = 0.55 + 0.08 * Math.sin(time * 2 + seed);
    }
  }

  clear(): void {
    this.spawns.length = 0;
    for (const pile of this.list) this.take(pile);
  }
}
