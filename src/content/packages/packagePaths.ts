// How the files of a package are addressed: `<directory>/<folder>/<file>`, relative to the content root.
import type { CatalogRecord } from './catalogRecord.ts';

/** Any character from U+0000 to U+001F. */
const CONTROL = /[^ -\uffff]/;

/** A folder name that every file system can hold and that leads nowhere else. */
export const safeFolder = (name: unknown): name is string =>
  typeof name === 'string' &&
  name !== '' &&
  !/[<>:"/\\|?*]/.test(name) &&
  !CONTROL.test(name) &&
  !name.endsWith('.') &&
  !name.endsWith(' ');

/** A path with plain "/" between its parts that stays inside the folder it starts from. */
export const safeRelativePath = (path: unknown): path is string =>
  typeof path === 'string' &&
  !/[\\:%?#]/.test(path) &&
  !CONTROL.test(path) &&
  path.split('/').every((part) => part !== '' && part !== '.' && part !== '..');

/** The address of a file of a package, or of its folder. */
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
