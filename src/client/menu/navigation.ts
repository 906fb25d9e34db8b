// The entries of the main menu's navigation column.
import {
  Blocks,
  Globe,
  House,
  type IconNode,
  PencilRuler,
  Play,
  Power,
  Server,
  Settings,
  Shirt,
  StepForward,
} from 'lucide';
import { reasonOf } from '#core/reasonOf.ts';
import { desktopBridge } from './desktop/desktopBridge.ts';
import type { MenuPage, MenuState } from './menuState.ts';

export interface NavigationEntry {
  readonly label: string;
  readonly icon: IconNode;
  readonly page?: MenuPage;
  readonly tag?: string;
  isShown?(menu: MenuState): boolean;
  disabledReason?(): string | undefined;
  run?(menu: MenuState): void;
}

/** Whether a paused session waits behind the menu. */
export const canResume = ({ sessionStarted, world }: MenuState): boolean => sessionStarted && !world.result;

export const PRIMARY: readonly NavigationEntry[] = [
  {
    label: 'Resume session',
    icon: StepForward,
    isShown: canResume,
    run: ({ options }) => options.onResume(),
  },
  { label: 'Play', icon: Play, page: 'start' },
  { label: 'Find Servers', icon: Server, page: 'join' },
  {
    label: 'Orrindel',
    icon: PencilRuler,
    disabledReason: () => (desktopBridge()?.openStudio ? undefined : 'Orrindel opens from the desktop app'),
    run: (menu) =>
      void desktopBridge()
        ?.openStudio?.()
        .catch((failure) => menu.error(`Could not open Orrindel: ${reasonOf(failure)}`)),
  },
  {
    label: 'Workshop',
    icon: Globe,
    tag: 'Soon',
    disabledReason: () => 'Coming soon: share and download maps, modes and addons',
  },
  { label: 'Settings', icon: Settings, page: 'settings' },
  {
    label: 'Quit',
    icon: Power,
    disabledReason: () => (desktopBridge() ? undefined : 'Close the browser tab to quit'),
    run: () => window.close(),
  },
];

export const MORE: readonly NavigationEntry[] = [
  { label: 'Home', icon: House, page: 'home' },
  { label: 'Character Workshop', icon: Shirt, page: 'workshop' },
  { label: 'Addons', icon: Blocks, page: 'addons' },
];

export const TITLES: Readonly<Record<MenuPage, string>> = {
  home: 'HOME',
  start: 'PLAY',
  join: 'FIND SERVERS',
  addons: 'ADDONS',
  settings: 'SETTINGS',
  workshop: 'CHARACTER WORKSHOP',
};
