import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { Field } from '../ui/field.tsx';
import { Select } from '../ui/select.tsx';
import { DesktopStatus } from './desktopStatus.tsx';
import type { MenuModel } from './menuModel.ts';
import { PackageDetails } from './packageDetails.tsx';
import { SettingsPage } from './settingsPage.tsx';

interface Props {
  readonly menu: MenuModel;
}

export function MenuView({ menu }: Props) {
  const { currentPage, options, message } = menu;
  return (
    <div class="launcher">
      <nav>
        <h1>Zembrick</h1>
        {menu.sessionStarted && !options.world.result && (
          <button type="button" onClick={() => options.onResume()}>
            Resume session
          </button>
        )}
        <button type="button" class="main" onClick={() => menu.show('start')}>
          Play
        </button>
        <button type="button" onClick={() => menu.show('settings')}>
          Settings
        </button>
        {currentPage === 'home' && <DesktopStatus compact />}
      </nav>
      <main class={currentPage === 'home' ? undefined : 'panel'}>
        {currentPage === 'home' && PACKAGE_ISSUES.length > 0 && <p>{PACKAGE_ISSUES.join(' · ')}</p>}
        {currentPage === 'start' && <PlayPage menu={menu} />}
        {currentPage === 'settings' && <SettingsPage menu={menu} />}
        {currentPage === 'settings' && <DesktopStatus />}
        {message && <p role="alert">{message}</p>}
      </main>
    </div>
  );
}

const optionsOf = (catalogue: Readonly<Record<string, { readonly label: string } | undefined>>) =>
  Object.entries(catalogue).map(([value, entry]) => ({ value, label: entry?.label ?? value }));

function PlayPage({ menu }: Props) {
  const { modes, maps } = menu.options;
  const Mode = modes[menu.mode];
  return (
    <>
      <h1>Start a game</h1>
      <Field label="Game mode">
        <Select options={optionsOf(modes)} value={menu.mode} onChange={(mode) => menu.choose({ mode })} />
      </Field>
      <Field label="Map">
        <Select options={optionsOf(maps)} value={menu.map} onChange={(map) => menu.choose({ map })} />
      </Field>
      {Mode?.packageManifest && <PackageDetails manifest={Mode.packageManifest} legacy={Mode} />}
      <button type="button" class="main" disabled={menu.busy} onClick={() => menu.launch()}>
        {menu.busy ? 'Starting…' : 'Start Game'}
      </button>
    </>
  );
}
