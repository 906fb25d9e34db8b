import { readAssetPacks, readStockAssets, setAssetFiles } from './assetTable.ts';
import { readAddons, setInstalledAddons } from './installedAddons.ts';
import { onPackageFailure, readInstalledPackages } from './installedPackages.ts';
import type { PackageSource } from './packageSource.ts';
import { readPackCharacters, setPackCharacters } from './packCharacters.ts';

/**
 * The start-up step of every program that runs packages: lists the installed ones, runs the addons and fills the asset
 * and character tables. Maps and modes load their own packages afterwards.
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
  // Publish last: a late failure also disables dependents that were loaded earlier.
  const publishAssets = (): void => {
    setAssetFiles(stock, packs);
    setPackCharacters(characters);
  };
  publishAssets();
  onPackageFailure(publishAssets);
  setInstalledAddons(addons);
}
