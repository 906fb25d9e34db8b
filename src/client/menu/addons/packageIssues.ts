import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';

/** The problems of loading content and of installing it into the world. One that both lists know is named once. */
export function packageIssues({ issues }: Pick<PackageManager, 'issues'>): string[] {
  const isListed = (issue: string): boolean => {
    const reason = issue.replace(/^(?:Package|Mode) [^:]+: /, '');
    return PACKAGE_ISSUES.some((known) => known.includes(reason));
  };
  return [...PACKAGE_ISSUES, ...issues.filter((issue) => !isListed(issue))];
}
