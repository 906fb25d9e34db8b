import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import type { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { RigidBody } from '../../physics/engine.ts';
import type { ItemInstance } from '../item.ts';

/** A boat that piles are attached to. */
export interface Anchor {
  /** Its children move with the boat. */
  readonly group: Object3D;
  readonly removed?: boolean;
  toWorld(local: V, out: V): V;
}

/** A map's respawning item spawn point. */
export interface ItemSpot {
  readonly itemId: string;
  readonly pos: V;
  /** The respawn delay in seconds. */
  readonly respawn: number;
  /** Seconds until the respawn, while empty. */
  timer: number;
  current: Pile | undefined;
}

/** A pile of items, or of cash. */
export interface Pile {
  /** The first item is on top and is the one rendered. */
  readonly items: ItemInstance[];
  /** The top item's definition. */
  def: ItemDefinition;
  /** The amount, for a cash pile. */
  readonly cash: number | undefined;
  readonly group: Object3D;
  /** The item's model within `group`. */
  model: Object3D;
  readonly anchor: Anchor | undefined;
  /** The position in boat space if anchored, otherwise in world space. */
  readonly local: V;
  taken: boolean;
  /** Whether it spins and bobs. */
  readonly spin: boolean;
  /** The phase offset of that animation. */
  readonly seed: number;
  /** Seconds until it despawns; may be Infinity. */
  life: number;
  readonly spawnPoint: ItemSpot | undefined;
  /** Its rigid body, if it was thrown. */
  body?: RigidBody;
}

/** Metres above the ground at which a spinning item floats. */
export const FLOAT_HEIGHT = 0.55;

/** Writes the pile's world position and returns it. */
export const worldPos = ({ anchor, local }: Pile, out: V): V =>
  anchor ? anchor.toWorld(local, out) : out.copy(local);
