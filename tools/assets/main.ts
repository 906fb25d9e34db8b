// Makes the models and whatever else the folders here have a maker for. The build runs it before the program.
import { resolve } from 'node:path';
import { makeAssets } from './makeAssets.ts';

const root = resolve(import.meta.dirname, '../..');
const start = performance.now();
const { made, kept } = await makeAssets(
  root,
  resolve(root, 'dist/assets'),
  resolve(root, '.cache/assets.json'),
);
const seconds = ((performance.now() - start) / 1000).toFixed(1);
console.log(made > 0 ? `assets: ${made} made in ${seconds} s, ${kept} kept` : `assets: ${kept} up to date`);
