import type { ComponentChild } from 'preact';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { Welcome } from '#session/protocol/messages.ts';
import { Store } from '../../ui/store.ts';
import { type PauseMenuEntry, type PauseMenuHook, pauseEntries } from './pauseEntries.ts';
import type { DescribedMode, SessionWorld } from './serverRows.ts';

export const PAUSE_TABS = [
  { value: 'game', label: 'Game' },
  { value: 'settings', label: 'Settings' },
  { value: 'server', label: 'This server' },
] as const;
type PauseTab = (typeof PAUSE_TABS)[number]['value'];

export interface PauseMenuHost {
  readonly world: SessionWorld;
  /** The running mode's HUD panel. */
  hud(): PauseMenuHook | undefined;
  status(): Status;
  /** The welcome of the joined server; undefined in local play. */
  remote(): Welcome | undefined;
  Mode(): DescribedMode | undefined;
  /** Returns the client settings page. */
  renderSettings(): ComponentChild;
  resume(): void;
  /** Opens the menu again. */
  pause(): void;
  /** Closes the menu after an entry has opened a screen of its own. Defaults to `resume`. */
  closeForEntry?(): void;
  /** Rejects if refused. Undefined where the page can't go fullscreen. */
  readonly fullscreen: (() => Promise<void>) | undefined;
  /** Leaves for the main menu. */
  leave(): void;
  /** Leaves for the main menu's play setup. */
  editSession(): void;
}

/** The pause card. It remembers its tab between openings. */
export class PauseMenu extends Store {
  readonly host: PauseMenuHost;
  open = false;
  tab: PauseTab = 'game';
  fullscreenStatus = '';
  /** The mode's entries of the Game tab. */
  entries: readonly PauseMenuEntry[] = [];

  constructor(host: PauseMenuHost) {
    super();
    this.host = host;
  }

  setOpen(open: boolean): void {
    if (open === this.open) return;
    this.open = open;
    this.fullscreenStatus = '';
    this.refresh();
  }

  show(tab: PauseTab): void {
    this.tab = tab;
    this.refresh();
  }

  refresh(): void {
    if (this.open && this.tab === 'game') {
      const entries = pauseEntries(this.host.hud(), this.host.status());
      this.entries = entries.filter(({ tab = 'game' }) => tab === 'game');
    }
    this.notify();
  }

  choose(entry: PauseMenuEntry): void {
    let result: unknown;
    try {
      result = entry.run?.();
    } catch (failure) {
      console.error(`Pause menu entry "${entry.id}" failed`, failure);
    }
    if (result === false) this.refresh();
    else (this.host.closeForEntry ?? this.host.resume)();
  }

  async resumeFullscreen(): Promise<void> {
    // First, because fullscreen uses up the click that capturing the mouse needs.
    this.host.resume();
    try {
      await this.host.fullscreen?.();
    } catch {
      this.host.pause();
      this.fullscreenStatus = 'Fullscreen was unavailable. You can still use Resume game.';
      this.notify();
    }
  }
}
