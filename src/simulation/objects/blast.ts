// The share of an explosion that objects take.
import { V } from '#core/vector.ts';
import type { Actor } from '../world.ts';
import { damageObject } from './damage.ts';
import { stillHere } from './eventContext.ts';
import type { ObjectKeeper } from './objectKeeper.ts';
import type { ObjectRecord } from './objectRecord.ts';
import { bodyOf, sync } from './pose.ts';

export interface Blast {
  readonly damage: number;
  /** Metres. */
  readonly radius: number;
  /** The impulse at the centre. */
  readonly push: number;
  readonly instigator?: Actor | null;
  /** The object that exploded. */
  readonly skipObject?: ObjectRecord | null;
}

/** At the edge of a blast a quarter of it is left. */
const LOST_AT_EDGE = 0.75;
/** So much of it gets past a wall. */
const BEHIND_WALL = 0.25;
/** Metres by which a wall may touch the object without sheltering it. */
const TOUCH = 0.1;
/** Things fly up at least so much, as a share of the way. */
const LIFT = 0.2;

export function blastObjects(objects: ObjectKeeper, centre: V, { skipObject, ...blast }: Blast): void {
  const { world, records } = objects;
  // Rays begin outside of what exploded.
  const shell = skipObject ? Math.hypot(...skipObject.definition.size) / 2 + 0.01 : 0;
  for (const record of [...records.values()]) {
    if (record === skipObject || record.removed) continue;
    sync(record);
    const away = new V(...record.position).sub(centre);
    const distance = away.length();
    const extent = Math.min(...record.definition.size) / 2;
    const edge = Math.max(0, distance - extent);
    if (edge > blast.radius) continue;

    away.normalize();
    const gap = distance - extent - shell - TOUCH;
    const wall = gap > 0 && world.rayStatic(away.clone().multiplyScalar(shell).add(centre), away, gap);
    // Seen from a corner, an object's own side comes before its middle.
    const isSheltered = !!wall && wall.object !== record.handle;
    const share = (1 - (LOST_AT_EDGE * edge) / blast.radius) * (isSheltered ? BEHIND_WALL : 1);
    damageObject(objects, record, blast.damage * share, {
      ...{ source: 'explosion', position: [...record.position] },
      instigator: stillHere(world, blast.instigator),
    });
    const body = record.removed ? undefined : bodyOf(record);
    if (!body?.isDynamic()) continue;
    away.y = Math.max(away.y, LIFT);
    world.physics?.impulse(body, away, blast.push * share);
  }
}
