// Runs every asset generator in this folder. Called by the build.
import './portableMath.ts';
import { resolve } from 'node:path';
import '../setup/output.mjs';
import { generateAssets } from './generateAssets.ts';
import { writeStockAssets } from './stock/stockAssets.ts';

const root = resolve(import.meta.dirname, '../..');
const start = performance.now();
const { generated, kept } = await generateAssets(
  root,
  resolve(root, 'dist/assets'),
  resolve(root, '.cache/assets.json'),
);
writeStockAssets(resolve(root, 'dist'));
const seconds = ((performance.now() - start) / 1000).toFixed(1);
console.log(
  generated > 0
    ? `assets: ${generated} generated in ${seconds} s, ${kept} kept`
    : `assets: ${kept} up to date`,
);
