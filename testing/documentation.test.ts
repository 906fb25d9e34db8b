// The links of the documentation, and the paths in its page on the architecture.
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { filesBelow } from '../tools/build/fileTimes.mjs';

const root = resolve(import.meta.dirname, '..');
const pages = ['README.md', 'CONTRIBUTING.md', ...filesBelow(root, 'docs')].filter((path) =>
  path.endsWith('.md'),
);
const textOf = (page: string): string => readFileSync(join(root, page), 'utf8');
const anchorsOf = (page: string): string[] =>
  Array.from(textOf(page).matchAll(/^#+ (.*)$/gm), ([, heading = '']) =>
    heading
      .toLowerCase()
      .replace(/[^\w\- ]/g, '')
      .replaceAll(' ', '-'),
  );

test.each(pages)('every link in %s leads somewhere', (page) => {
  const links = [...textOf(page).matchAll(/\]\((?!https?:)([^)#]*)(?:#([^)]*))?\)/g)];
  const broken = links.filter(([, path, anchor]) => {
    const target = path ? join(dirname(page), path) : page;
    return !existsSync(join(root, target)) || (anchor && !anchorsOf(target).includes(anchor));
  });
  expect(broken.map(([link]) => link)).toEqual([]);
});

test('the architecture names folders and files that exist', () => {
  const paths = Array.from(
    textOf('docs/architecture.md').matchAll(/`([\w/]+\/[\w.]*)`/g),
    ([, path = '']) => path,
  );
  expect(paths).toContain('client/window/');
  const isThere = (path: string): boolean =>
    existsSync(join(root, 'src', path)) || existsSync(join(root, path));
  expect(paths.filter((path) => !isThere(path))).toEqual([]);
});
