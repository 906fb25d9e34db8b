// Package file URLs: `<directory>/<folder>/<file>`, relative to the content root.
import type { CatalogRecord } from './catalogRecord.ts';

/** Any character from U+0000 to U+001F. */
const CONTROL = /[^ -\uffff]/;

/** A folder name that is portable across file systems and allows no path traversal. */
export const safeFolder = (name: unknown): name is string =>
  typeof name === 'string' &&
  name !== '' &&
  !/[<>:"/\\|?*]/.test(name) &&
  !CONTROL.test(name) &&
  !name.endsWith('.') &&
  !name.endsWith(' ');

/** A "/"-separated relative path without path traversal. */
export const safeRelativePath = (path: unknown): path is string =>
  typeof path === 'string' &&
  !/[\\:%?#]/.test(path) &&
  !CONTROL.test(path) &&
  path.split('/').every((part) => part !== '' && part !== '.' && part !== '..');

/** The URL of a package file, or of the package folder. */
export function packagePath(record: Pick<CatalogRecord, 'directory' | 'folder'>, file = ''): string {
  const { directory, folder } = record;
  const path = `${directory}/${folder}${file === '' ? '' : `/${file}`}`;
  if (
    !/^[a-z]+$/.test(directory) ||
    !safeFolder(folder) ||
    !(file === '' || safeRelativePath(file)) ||
    !path.isWellFormed()
  ) {
    throw new Error('Invalid package asset path');
  }
  return path.split('/').map(encodeURIComponent).join('/');
}
