import { INVENTORY } from '#content/stock/inventory.ts';
import { isWithin } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';

/** A vertical cylinder, such as foliage, that hides characters whose eyes are inside. Metres. */
export interface ConcealmentVolume {
  readonly x: number;
  readonly z: number;
  readonly radius: number;
  /** Its bottom and top; unbounded by default. */
  readonly y0?: number | undefined;
  readonly y1?: number | undefined;
  /** Visibility inside, 0 to 1. */
  readonly factor: number;
}

export class ConcealmentVolumes {
  readonly #volumes = new Map<number, ConcealmentVolume>();
  #lastId = 0;

  /** Returns the volume's id. */
  add({ x, z, radius, y0, y1, factor }: ConcealmentVolume): number {
    if (!Number.isFinite(x) || !Number.isFinite(z) || !(radius > 0) || !isWithin(factor, 0, 1)) {
      throw new Error('Concealment volume needs x, z, radius > 0 and factor 0..1');
    }
    this.#volumes.set(++this.#lastId, { x, z, radius, y0, y1, factor });
    return this.#lastId;
  }

  remove(id: number): boolean {
    return this.#volumes.delete(id);
  }

  /** The lowest factor of the volumes containing the point; 1 outside all of them. */
  at(point: V): number {
    let lowest = 1;
    for (const { x, z, radius, y0, y1, factor } of this.#volumes.values()) {
      const isWithinHeight = point.y >= (y0 ?? -Infinity) && point.y <= (y1 ?? Infinity);
      if (isWithinHeight && Math.hypot(point.x - x, point.z - z) < radius) lowest = Math.min(lowest, factor);
    }
    return lowest;
  }

  /** Ids are not reused afterwards. */
  clear(): void {
    this.#volumes.clear();
  }
}

/** The product of the worn items' camouflage; lower hides better. */
export function camouflage({ inv }: CharacterState): number {
  let product = 1;
  for (const slot of INVENTORY.slots) {
    const def = inv.slots[slot]?.def;
    const camo = def?.kind === 'clothing' ? def.camo : undefined;
    if (camo !== undefined && Number.isFinite(camo)) product *= clamp(camo, 0, 1);
  }
  return product;
}
