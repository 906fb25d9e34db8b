import { type CatalogRecord, packageKey } from './catalogRecord.ts';
import { requiredKey } from './manifestRules.ts';
import { byLoadOrder } from './packageOrder.ts';

/** A package whose requirements are being looked at. */
interface Visit {
  readonly record: CatalogRecord;
  readonly key: string;
  /** The requirement to look at next. */
  next: number;
  complete: boolean;
}

/**
 * Lists the candidates in load order, each after the packages it requires. What lacks a requirement, or stands
 * on a circle of them, is left out and adds to the issues.
 */
export function installOrder(
  candidates: ReadonlyMap<string, CatalogRecord>,
  issues: string[],
): CatalogRecord[] {
  const ordered: CatalogRecord[] = [];
  const states = new Map<string, 'visiting' | 'done' | 'failed'>();
  /** From the package where the walk started down to the one it is at. */
  const path: Visit[] = [];

  function enter(record: CatalogRecord): void {
    const key = packageKey(record);
    states.set(key, 'visiting');
    path.push({ record, key, next: 0, complete: true });
  }

  function leave({ record, key, complete }: Visit): void {
    path.pop();
    states.set(key, complete ? 'done' : 'failed');
    if (complete) ordered.push(record);
  }

  function refuse(visit: Visit, reason: string): void {
    issues.push(`${visit.key} unavailable: ${reason}`);
    visit.complete = false;
    visit.next++;
  }

  function look(visit: Visit, requirement: string): void {
    const key = requiredKey(requirement);
    const major = requirement.slice(key.length + 1);
    const found = candidates.get(key);
    const state = states.get(key);
    if (!found || (major !== '' && found.version.split('.', 1)[0] !== major)) {
      refuse(visit, `requires ${requirement}`);
    } else if (state === undefined) {
      // The walk comes back to this requirement when it has left the package.
      enter(found);
    } else if (state === 'done') {
      visit.next++;
    } else {
      if (state === 'visiting') {
        issues.push(`Package dependency cycle: ${[...path.map((open) => open.key), key].join(' -> ')}`);
        states.set(key, 'failed');
      }
      refuse(visit, `dependency ${key} could not load`);
    }
  }

  for (const start of [...candidates.values()].sort(byLoadOrder)) {
    if (!states.has(packageKey(start))) enter(start);
    for (let visit = path.at(-1); visit; visit = path.at(-1)) {
      const requirement = visit.record.requires[visit.next];
      if (requirement === undefined) leave(visit);
      else look(visit, requirement);
    }
  }
  return ordered;
}
