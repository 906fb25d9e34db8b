// The game window's entry point.
import { INSTALLED_PACKAGES, PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { announcingLoads, limitedTo, servedPackages } from '#content/packages/packageSource.ts';
import { locatedReason } from '#core/packageLocation.ts';
import { loadModes, MODES } from '#game/modes/modeCatalogue.ts';
import { publishThree } from '#scene/publishThree.ts';
import { setTeamChoiceStore } from '#sdk/hud/teamChoice.ts';
import { loadMaps, MAPS } from '#simulation/map/mapCatalogue.ts';
import { startAudioService } from '../audio/audioGraph.ts';
import { followKeyboardLayout } from '../bindings/keyNames.ts';
import { leaveKeysToInputMethod } from '../input/inputMethod.ts';
import { GraphicsError } from '../rendering/graphicsError.ts';
import { savedPreferences } from '../settings/clientPreferences.ts';
import { rememberPlayerPreferences, savedPlayerPreferences } from '../settings/playerPreferences.ts';
import { migrateLegacyStorage } from '../settings/storage.ts';
import { applyTheme } from '../settings/theme.ts';
import { preventClickScrolling } from '../ui/focus.ts';
import { nextPaint } from '../ui/nextPaint.ts';
import { boot } from './boot.ts';
import { pageElement } from './pageElement.ts';
import { showContentRecovery } from './recovery/contentRecovery.ts';
import { showRecoverySettings } from './recovery/recoverySettings.tsx';
import { carriedPackages } from './session/joinRecord.ts';

leaveKeysToInputMethod();
preventClickScrolling();
migrateLegacyStorage();
setTeamChoiceStore({ saved: savedPlayerPreferences, remember: rememberPlayerPreferences });
publishThree();
startAudioService();
applyTheme(savedPreferences().theme);
followKeyboardLayout();

const menu = document.getElementById('menu') ?? document.body;

function recover(...failures: readonly string[]): void {
  showContentRecovery(menu, {
    issues: [...PACKAGE_ISSUES, ...failures],
    installed: INSTALLED_PACKAGES,
    // Without the address's choices: a map that can't be built would fail again.
    retry: () => location.replace(location.pathname),
    settings: () => showRecoverySettings(menu),
  });
}

try {
  const loading = pageElement('loading');
  const showProgress = (text: string): void => {
    loading.textContent = text;
  };
  const announce = (text: string): Promise<void> => {
    showProgress(text);
    return nextPaint();
  };
  const served = servedPackages(document.baseURI);
  const packages = carriedPackages();
  await loadInstalledPackages(announcingLoads(packages ? limitedTo(served, packages) : served, announce));
  await loadMaps();
  await loadModes();
  if (Object.keys(MAPS).length === 0 || Object.keys(MODES).length === 0) recover();
  else await boot(showProgress, packages);
} catch (failure) {
  console.error(failure);
  if (failure instanceof GraphicsError) {
    showContentRecovery(menu, { title: 'The game could not start', advice: failure.message });
  } else recover(locatedReason(failure));
}
