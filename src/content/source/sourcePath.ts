import { assert } from '#core/checks.ts';

const MAX_PATH_LENGTH = 1024;

/** Normalises an asset path to lower case and forward slashes. Throws if it could reach outside its folder. */
export function sourcePath(value: unknown): string {
  assert(typeof value === 'string' && value.length <= MAX_PATH_LENGTH, 'Invalid Source asset path');
  const path = value.replaceAll('\\', '/').toLowerCase();
  assert(
    path !== '' && !path.startsWith('/') && !path.includes(':') && !path.includes('\0'),
    'Source assets must use relative paths',
  );
  assert(
    path.split('/').every((segment) => !['', '.', '..'].includes(segment)),
    'Source asset path contains an unsafe segment',
  );
  return path;
}

/** Turns each run of slashes and backslashes into one slash. Real files have paths such as `models\\/black`. */
export const collapseSeparators = (path: string): string => path.replace(/[\\/]+/g, '/');
