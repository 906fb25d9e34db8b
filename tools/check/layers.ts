// Checks the import rules of `src/`, prints every violation and fails if there is one.
import { readdirSync, readFileSync } from 'node:fs';
import { join, resolve, sep } from 'node:path';
import { findViolations } from './layerRules.ts';

const source = resolve(import.meta.dirname, '../../src');
const sources = new Map(
  readdirSync(source, { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.tsx?$/.test(name))
    .map((name) => [name.replaceAll(sep, '/'), readFileSync(join(source, name), 'utf8')]),
);
const violations = findViolations(sources);
for (const violation of violations) console.error(violation);
console.log(`layers: ${sources.size} files, ${violations.length} violations`);
process.exitCode = violations.length > 0 ? 1 : 0;
