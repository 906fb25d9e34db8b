import { readAssetPacks, readStockAssets, setAssetFiles } from './assetTable.ts';
import { readAddons, setInstalledAddons } from './installedAddons.ts';
import { readInstalledPackages } from './installedPackages.ts';
import type { PackageSource } from './packageSource.ts';
import { readPackCharacters, setPackCharacters } from './packCharacters.ts';

/**
 * The start-up step of every program that runs packages: lists what is installed, runs the addons and fills the
 * tables of assets and characters. Maps and modes load their own packages afterwards.
 */
export async function loadInstalledPackages(
  source: PackageSource,
  warn?: (issue: string) => void,
): Promise<void> {
  await readInstalledPackages(source, warn);
  const stock = await readStockAssets(source);
  const packs = await readAssetPacks(stock);
  const characters = await readPackCharacters(source);
  const addons = await readAddons();
  // Only now is it known who failed: a late failure also takes out those that were loaded before it and need it.
  setAssetFiles(stock, packs);
  setPackCharacters(characters);
  setInstalledAddons(addons);
}
