import type { PackageManifest } from './packageManifest.ts';

interface Registered {
  readonly packages: ReadonlyMap<string, PackageManifest>;
  readonly failed: ReadonlySet<string>;
  /** Marks a package as failed, optionally recording an issue. */
  refuse(id: string, issue?: string): void;
}

/** Splits a requirement of the form "id@major". */
export function requirementParts(requirement: string): { readonly id: string; readonly major?: string } {
  const [id = '', major] = requirement.split('@');
  return major === undefined ? { id } : { id, major };
}

/** Topological sort (depth-first) of all registered packages, dependencies first. Includes those it refuses. */
export function dependencyOrder({ packages, failed, refuse }: Registered): string[] {
  const order: string[] = [];
  const visited = new Map<string, 'visiting' | 'done'>();

  /** Returns whether the package can be installed. */
  const visit = (id: string, requirer: string): boolean => {
    const manifest = packages.get(id);
    if (!manifest) {
      refuse(requirer, `Package ${requirer} requires ${id}, which isn't installed`);
      return false;
    }
    const state = visited.get(id);
    if (state === 'done') return !failed.has(id);
    if (state === 'visiting') {
      refuse(id, `Packages require each other in a loop: ${requirer} -> ${id}`);
      return false;
    }
    visited.set(id, 'visiting');
    for (const requirement of manifest.requires ?? []) {
      const needed = requirementParts(requirement);
      const found = packages.get(needed.id)?.version;
      if (found !== undefined && needed.major !== undefined && found.split('.')[0] !== needed.major) {
        refuse(id, `Package ${id} needs ${needed.id} version ${needed.major}.x, found ${found}`);
      }
      if (!visit(needed.id, id)) refuse(id);
    }
    visited.set(id, 'done');
    order.push(id);
    return !failed.has(id);
  };

  for (const id of packages.keys()) visit(id, id);
  return order;
}
