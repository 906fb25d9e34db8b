import { ModeHud } from '../../../js/sdk/modes.js';
import { STYLE } from './style.js';
import { ToolCard } from './toolCard.js';

/** The tool gun's card, its messages, and its preview in the world. Everything is drawn from the status. */
export class SandboxHud extends ModeHud {
  static css = STYLE;
  /** Whether the pause menu asks if everything is to be removed. */
  asksToCleanUp = false;

  constructor(root, world, core) {
    super(root, world, core);
    this.card = new ToolCard(this);
    this.message = this.ui.notice({ anchor: 'top-center', width: 520, hidden: true });
    this.preview = this.view.sandboxPreview();
    this.unsubscribe.push(this.preview.dispose);
  }

  get hasToolGun() {
    const { player } = this.view;
    return Boolean(player?.alive && !player.inVehicle && player.tool === 'creator');
  }

  update(status) {
    if (!this.view.menuOpen) this.asksToCleanUp = false;
    const hasCard = this.hasToolGun && Boolean(status.construction);
    // The touch controls take the bottom corners.
    const { touch } = this.view.controls;
    if (this.changed('card', [hasCard, touch])) {
      // The card replaces the core HUD's panel for the held item, which otherwise stands clear of the arm.
      this.ui.base({
        weapon: { anchor: touch ? 'bottom-center' : 'bottom-right', width: 220, visible: !hasCard },
      });
    }
    this.card.update(status, hasCard);
    this.preview.update(status);
    this.message.update({ text: status.message, hidden: !status.message });
  }

  actions(status) {
    if (!this.hasToolGun) return [];
    return status.creatorMode === 'manipulate' ? ['undo', 'nextAction', 'spawn'] : ['undo', 'manipulate'];
  }

  onAction(id, status) {
    if (this.view.menuOpen || !this.actions(status).includes(id)) return false;
    if (id === 'undo') this.view.command('free.undo');
    else if (id === 'nextAction') this.view.command('free.next');
    else this.view.command('free.mode', id);
    return true;
  }

  pauseMenu(entries, status) {
    const spawned = Number(status.spawned);
    const cleanUp = () => this.view.command('free.cleanup');
    const ask = (asks) => () => {
      this.asksToCleanUp = asks;
      return false;
    };
    if (!this.asksToCleanUp) {
      const run = spawned > 0 ? ask(true) : cleanUp;
      return [...entries, { id: 'free.cleanup', label: 'Clean up my spawns', run }];
    }
    return [
      ...entries,
      // First, where the second click of a double click lands.
      { id: 'free.keep', label: 'Keep my spawns', run: ask(false) },
      { id: 'free.cleanup', label: `Remove all my spawns (${spawned})`, run: cleanUp },
    ];
  }
}
