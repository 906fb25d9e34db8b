import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import type { WorldPackages } from '../world/worldPackages.ts';
import type { PackageManager } from './packageManager.ts';

/** Everything that went wrong while packages were loaded and installed into a world; each failure once. */
export function packageIssues(packages: WorldPackages): string[] {
  return [...PACKAGE_ISSUES, ...worldIssues(packages)];
}

/** Those of one world that `PACKAGE_ISSUES` doesn't list. */
export function worldIssues(packages: WorldPackages): string[] {
  const { issues, listedIssues } = packages as PackageManager;
  return issues.filter((issue) => !listedIssues.has(issue));
}
