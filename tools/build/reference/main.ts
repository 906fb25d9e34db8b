// Writes `installed/reference.md`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { referenceText } from './referenceText.ts';

const root = resolve(import.meta.dirname, '../../..');
const text = referenceText(root);
mkdirSync(resolve(root, 'installed'), { recursive: true });
writeFileSync(resolve(root, 'installed/reference.md'), text);
