// The asset generators, for tests in `src/` that need the real models.
export { generateAssets } from '../tools/assets/generateAssets.ts';
