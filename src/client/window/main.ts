// Starts the game's window.

import { nextPaint } from '#client/ui/nextPaint.ts';
import { INSTALLED_PACKAGES, PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { announcingLoads, servedPackages } from '#content/packages/packageSource.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { loadModes } from '#game/modes/modeCatalogue.ts';
import { publishThree } from '#scene/publishThree.ts';
import { loadMaps, MAPS } from '#simulation/map/mapCatalogue.ts';
import { migrateLegacyStorage } from '../settings/storage.ts';
import { applyTheme } from '../settings/theme.ts';
import { boot } from './boot.ts';
import { savedPreferences } from './preferences.ts';
import { showContentRecovery } from './recovery/contentRecovery.ts';
import { showRecoverySettings } from './recovery/recoverySettings.ts';

migrateLegacyStorage();
publishThree();
applyTheme(savedPreferences().theme);

const element = (id: string): HTMLElement => document.getElementById(id) ?? document.body;
const menu = element('menu');

function recover(...failures: readonly string[]): void {
  showContentRecovery(menu, {
    issues: [...PACKAGE_ISSUES, ...failures],
    installed: INSTALLED_PACKAGES,
    settings: () => showRecoverySettings(menu),
  });
}

try {
  const announce = (text: string): Promise<void> => {
    element('loading').textContent = text;
    return nextPaint();
  };
  await loadInstalledPackages(announcingLoads(servedPackages(document.baseURI), announce));
  await loadMaps();
  await loadModes();
  if (Object.keys(MAPS).length === 0) recover();
  else {
    const loading = element('loading');
    await boot({ picture: element('game'), menu }, (text) => {
      loading.textContent = text;
    });
  }
} catch (failure) {
  console.error(failure);
  recover(reasonOf(failure));
}
