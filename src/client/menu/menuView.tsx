import type { FunctionComponent } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { PACKAGE_HINTS } from '#content/packages/installedPackages.ts';
import { packageIssues } from '#game/packages/packageIssues.ts';
import { Icon } from '../ui/icon.tsx';
import { AddonsPage } from './addons/addonsPage.tsx';
import { DesktopStatus } from './desktop/desktopStatus.tsx';
import type { MenuPage, MenuProps } from './menuState.ts';
import { MORE, type NavigationEntry, PRIMARY, TITLES } from './navigation.ts';
import { Devlog } from './news/devlog.tsx';
import { Warning } from './pageParts.tsx';
import { PlayPage } from './play/playPage.tsx';
import { JoinPage } from './servers/joinPage.tsx';
import { recentServers } from './servers/recentServers.ts';
import { SettingsPage } from './settings/settingsPage.tsx';
import { WorkshopPage } from './workshop/workshopPage.tsx';

const PAGES: Readonly<Record<MenuPage, FunctionComponent<MenuProps>>> = {
  home: HomePage,
  start: PlayPage,
  join: JoinPage,
  addons: AddonsPage,
  workshop: WorkshopPage,
  settings: ({ menu }) => (
    <>
      <SettingsPage menu={menu} />
      <DesktopStatus />
    </>
  ),
};

export function MenuView({ menu }: MenuProps) {
  const { currentPage } = menu;
  return (
    <div class="launcher" data-page={currentPage}>
      <header class="launcher-masthead">
        <button
          type="button"
          class="launcher-brand"
          aria-label="Zembrick home"
          onClick={() => menu.show('home')}
        >
          <img src="assets/brand/menu-mark.svg" alt="" />
          Zembrick
        </button>
        <span class="launcher-player" title="Local player name; accounts are not enabled">
          <img src="assets/ui/player-avatar.svg" alt="" />
          {recentServers().name || 'You'}
        </span>
      </header>
      <nav aria-label="Main menu">
        <div class="launcher-primary">
          <Entries menu={menu} entries={PRIMARY} />
        </div>
        <div class="launcher-more">
          <h2>More</h2>
          <Entries menu={menu} entries={MORE} />
        </div>
        {currentPage === 'home' && <DesktopStatus />}
      </nav>
      <PageFrame key={currentPage} menu={menu} />
    </div>
  );
}

const Entries = ({ menu, entries }: MenuProps & { readonly entries: readonly NavigationEntry[] }) =>
  entries
    .filter(({ isShown }) => isShown?.(menu) ?? true)
    .map(({ label, icon, page, tag, disabledReason, run }) => (
      <button
        key={label}
        type="button"
        class={page === 'start' ? 'main' : undefined}
        aria-current={page === menu.currentPage ? 'page' : undefined}
        disabled={disabledReason?.() !== undefined}
        title={disabledReason?.()}
        onClick={() => (page ? menu.show(page) : run?.(menu))}
      >
        <Icon icon={icon} />
        {label}
        {tag && <small class="launcher-tag">{tag}</small>}
      </button>
    ));

function PageFrame({ menu }: MenuProps) {
  const { currentPage, message } = menu;
  const isHome = currentPage === 'home';
  const Page = PAGES[currentPage];
  const area = useRef<HTMLDivElement>(null);
  // Tab continues in the page, and the paging keys scroll it.
  useLayoutEffect(() => {
    if (!isHome) area.current?.focus();
  }, [isHome]);
  return (
    <main class={isHome ? undefined : 'panel'}>
      <header hidden={isHome}>
        <strong>{TITLES[currentPage]}</strong>
        <small>Use the logo to return home</small>
      </header>
      <div ref={area} class="launcher-page" tabIndex={-1}>
        <Page menu={menu} />
      </div>
      <p class="launcher-error" role="alert" hidden={!message}>
        {message}
      </p>
    </main>
  );
}

function HomePage({ menu }: MenuProps) {
  const issues = packageIssues(menu.world.packages).filter((issue) => !PACKAGE_HINTS.has(issue));
  return (
    <>
      {issues.length > 0 && <Warning>{issues.join(' · ')}</Warning>}
      <DesktopStatus compact />
      <Devlog />
    </>
  );
}
