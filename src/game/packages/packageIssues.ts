import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import type { WorldPackages } from '../world/worldPackages.ts';
import type { PackageManager } from './packageManager.ts';

/** Everything that went wrong while packages were loaded and installed into a world; each failure once. */
export function packageIssues(packages: WorldPackages): string[] {
  const { issues, listedIssues } = packages as PackageManager;
  return [...PACKAGE_ISSUES, ...issues.filter((issue) => !listedIssues.has(issue))];
}
