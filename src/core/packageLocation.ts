import { reasonOf } from './reasonOf.ts';

const PACKAGE_FRAME =
  /\/((?:gamemodes|maps|addons|assetpacks|packages)\/[^/\s]+)\/((?:[^/\s]+\/)*?[^/\s]+\.m?js:\d+)/;
/** The program's own files, which may lie below a folder that is named like a package root. */
const ENGINE_FRAME = /\/(node_modules|js\/(shared|sdk|tools|server))\//;

export interface PackageLocation {
  /** Such as "gamemodes/hill". */
  readonly folder: string;
  /** Such as "gamemodes/hill/hill.js:12". */
  readonly line: string;
}

/** Finds the innermost frame of package code in an error's stack trace, or in that of its cause. */
export function packageLocation(failure: unknown, depth = 0): PackageLocation | undefined {
  if (!(failure instanceof Error) || depth > 4) return undefined;
  for (const frame of String(failure.stack).split('\n')) {
    const [, folder, file] =
      (/^\s+at /.test(frame) && !ENGINE_FRAME.test(frame) && PACKAGE_FRAME.exec(frame)) || [];
    if (folder) return { folder, line: `${folder}/${file}` };
  }
  return packageLocation(failure instanceof AggregateError ? failure.errors[0] : failure.cause, depth + 1);
}

/** The text that an error, or one that caused it, has as its cause: what exactly is wrong. */
function detailOf(failure: unknown, depth = 0): string | undefined {
  if (typeof failure === 'string') return failure;
  return failure instanceof Error && depth <= 4 ? detailOf(failure.cause, depth + 1) : undefined;
}

/** The failure's message, followed by its detail in brackets. */
export function detailedReason(failure: unknown): string {
  const detail = failure instanceof Error ? detailOf(failure) : undefined;
  return `${reasonOf(failure)}${detail ? ` (${detail})` : ''}`;
}

/** The same, followed by " (at gamemodes/hill/hill.js:12)" if package code was involved. */
export function locatedReason(failure: unknown): string {
  const location = packageLocation(failure);
  return `${detailedReason(failure)}${location ? ` (at ${location.line})` : ''}`;
}
