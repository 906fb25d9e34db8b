import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { ItemInstance } from '../item.ts';

/** A boat that things lie on. */
export interface Anchor {
  /** What hangs under it moves with the boat. */
  readonly group: Object3D;
  readonly removed?: boolean;
  toWorld(local: V, out: V): V;
}

/** Where the map puts an item, again and again. */
export interface ItemSpot {
  readonly itemId: string;
  readonly pos: V;
  /** Seconds from when the item is taken until the next one lies there. */
  readonly respawn: number;
  /** Seconds left while nothing lies there. */
  timer: number;
  current: Pile | undefined;
}

/** Things that lie together, or a bundle of cash. */
export interface Pile {
  /** The first one lies on top and is what is drawn. */
  readonly items: ItemInstance[];
  /** Of the item on top. */
  def: ItemDefinition;
  /** Money instead of items. */
  readonly cash: number | undefined;
  readonly group: Object3D;
  /** The drawn item within the group. */
  model: Object3D;
  readonly anchor: Anchor | undefined;
  /** In the space of the boat, or in the world. */
  readonly local: V;
  taken: boolean;
  /** Turns and bobs while it lies there. */
  readonly spin: boolean;
  /** Where in that motion it is. */
  readonly seed: number;
  /** Seconds until it vanishes; Infinity for what stays. */
  life: number;
  readonly spawnPoint: ItemSpot | undefined;
  /** Carries it while it falls and tumbles. */
  body?: RigidBody;
}

/** Writes where the pile lies in the world, and answers it. */
export const worldPos = ({ anchor, local }: Pile, out: V): V =>
  anchor ? anchor.toWorld(local, out) : out.copy(local);
