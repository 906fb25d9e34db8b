// Starts the game's window.
import { INSTALLED_PACKAGES, PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { servedPackages } from '#content/packages/packageSource.ts';
import { clientValues, PREFERENCES_KEY } from '../settings/clientPreferences.ts';
import { migrateLegacyStorage, readSaved } from '../settings/storage.ts';
import { applyTheme } from '../settings/theme.ts';
import { showContentRecovery } from './recovery/contentRecovery.ts';
import { showRecoverySettings } from './recovery/recoverySettings.ts';

migrateLegacyStorage();
applyTheme(clientValues(readSaved(PREFERENCES_KEY, {})).theme);

const menu = document.getElementById('menu') ?? document.body;
await loadInstalledPackages(servedPackages(document.baseURI));
showContentRecovery(menu, {
  issues: PACKAGE_ISSUES,
  installed: INSTALLED_PACKAGES,
  settings: () => showRecoverySettings(menu),
});
