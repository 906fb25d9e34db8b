import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

/** The example files of a guide that lie under a package root, such as "maps". */
export function guideFiles(root: string, page = 'packages.md'): Record<string, string> {
  const guide = readFileSync(resolve(import.meta.dirname, '../docs', page), 'utf8');
  const examples = [...guide.matchAll(/^`([\w./]+)`\n\n```\w+\n(.*?)^```$/gms)];
  return Object.fromEntries(
    examples.flatMap(([, path = '', text = '']) => (path.startsWith(`${root}/`) ? [[path, text]] : [])),
  );
}

/** The scripts that a page of the documentation shows. */
export function documentedScripts(page: string): string[] {
  const text = readFileSync(resolve(import.meta.dirname, '../docs', page), 'utf8');
  return [...text.matchAll(/^```js\n(.*?)^```$/gms)].map(([, script = '']) => script);
}
