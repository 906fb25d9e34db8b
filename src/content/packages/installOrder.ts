import type { CatalogProblems } from './catalogProblems.ts';
import { type CatalogRecord, packageKey } from './catalogRecord.ts';
import { requiredKey } from './manifestRules.ts';
import { byLoadOrder } from './packageOrder.ts';

/** A stack frame of the depth-first search. */
interface Visit {
  readonly record: CatalogRecord;
  readonly key: string;
  /** Index of the next requirement. */
  next: number;
  complete: boolean;
}

/**
 * Topological sort of the candidates, by load order where dependencies allow. Packages with a missing requirement or on
 * a dependency cycle are omitted and reported in `problems`.
 */
export function installOrder(
  candidates: ReadonlyMap<string, CatalogRecord>,
  problems: CatalogProblems,
): CatalogRecord[] {
  const ordered: CatalogRecord[] = [];
  const states = new Map<string, 'visiting' | 'done' | 'failed'>();
  /** The depth-first search stack. */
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
    problems.exclude(visit.key, reason);
    visit.complete = false;
    visit.next++;
  }

  function visitRequirement(visit: Visit, requirement: string): void {
    const key = requiredKey(requirement);
    const major = requirement.slice(key.length + 1);
    const found = candidates.get(key);
    const state = states.get(key);
    if (!found || (major !== '' && found.version.split('.', 1)[0] !== major)) {
      refuse(visit, `requires ${requirement}`);
    } else if (state === undefined) {
      // This requirement is revisited after the dependency is finished.
      enter(found);
    } else if (state === 'done') {
      visit.next++;
    } else {
      if (state === 'visiting') {
        const cycle = [...path.map((open) => open.key), key].join(' -> ');
        problems.issues.push(`Package dependency cycle: ${cycle}`);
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
      else visitRequirement(visit, requirement);
    }
  }
  return ordered;
}
