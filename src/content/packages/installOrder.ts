import { type CatalogRecord, packageKey } from './catalogRecord.ts';
import { requiredKey } from './manifestRules.ts';
import { byLoadOrder } from './packageOrder.ts';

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
  const path: string[] = [];

  function visit(record: CatalogRecord): boolean {
    const key = packageKey(record);
    const state = states.get(key);
    if (state === 'visiting') {
      issues.push(`Package dependency cycle: ${[...path, key].join(' -> ')}`);
      states.set(key, 'failed');
    }
    if (state !== undefined) return state === 'done';

    states.set(key, 'visiting');
    path.push(key);
    let complete = true;
    // Every requirement is looked at, so that people see all that is missing at once.
    for (const requirement of record.requires) {
      const reason = missingReason(requirement);
      if (reason === undefined) continue;
      issues.push(`${key} unavailable: ${reason}`);
      complete = false;
    }
    path.pop();
    states.set(key, complete ? 'done' : 'failed');
    if (complete) ordered.push(record);
    return complete;
  }

  function missingReason(requirement: string): string | undefined {
    const key = requiredKey(requirement);
    const found = candidates.get(key);
    const major = requirement.slice(key.length + 1);
    if (!found || (major !== '' && found.version.split('.', 1)[0] !== major))
      return `requires ${requirement}`;
    return visit(found) ? undefined : `dependency ${key} could not load`;
  }

  for (const record of [...candidates.values()].sort(byLoadOrder)) visit(record);
  return ordered;
}
