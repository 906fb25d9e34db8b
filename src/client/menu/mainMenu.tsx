import type { ComponentChild } from 'preact';
import { makeElement } from '../ui/makeElement.ts';
import { mountView } from '../ui/store.ts';
import { MenuBackdrop } from './backdrop/menuBackdrop.ts';
import { type MainMenuOptions, MenuState } from './menuState.ts';
import { MenuView } from './menuView.tsx';
import { SettingsPage } from './settings/settingsPage.tsx';

/** The launcher of the game window. It hands every launch, join and resume to its owner, which also opens and closes it. */
export class MainMenu extends MenuState {
  readonly root: HTMLElement;
  /** Undefined until the menu is first painted, and without a second rendering context. */
  backdrop: MenuBackdrop | undefined;
  readonly #host = makeElement(document, 'div', { className: 'launcher-host' });

  constructor(root: HTMLElement, options: MainMenuOptions) {
    super(options);
    this.root = root;
    // Closing the menu unmounts the page, which releases what it created.
    mountView(this, this.#host, () => this.#host.isConnected && !root.hidden && <MenuView menu={this} />);
  }

  /** The first time, the menu replaces the loading card. */
  open(): void {
    if (!this.#host.isConnected) {
      const layer = makeElement(document, 'div', { className: 'launcher-backdrop' });
      this.root.replaceChildren(layer, this.#host);
      // After the first paint, so that the menu doesn't wait for the island's shaders.
      requestAnimationFrame(() => setTimeout(() => this.#addBackdrop(layer)));
    }
    this.root.hidden = false;
    this.show(this.currentPage);
  }

  close(): void {
    this.root.hidden = true;
    this.notify();
  }

  /** Returns whether the Character Workshop owns this frame. */
  updateWorkshop(dt: number): boolean {
    if (this.root.hidden || this.currentPage !== 'workshop') return false;
    this.workshopPreview?.update(dt);
    return true;
  }

  /** The settings page, for the pause menu. */
  renderSettings(): ComponentChild {
    return <SettingsPage menu={this} />;
  }

  #addBackdrop(layer: HTMLElement): void {
    try {
      this.backdrop = new MenuBackdrop(layer, this.root);
    } catch (failure) {
      console.warn('Menu scenery unavailable:', failure);
    }
  }
}
