import { isWithin } from '#core/checks.ts';
import { Disposal } from '#core/disposal.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { SpawnMenu as PresentedMenu } from '#game/presentation/presentation.ts';
import {
  type ConstructionAction,
  type ConstructionSettings,
  ROPE_METRES,
} from '#game/sandbox/construction/constructionSettings.ts';
import type { SpawnOptions, ToolGunStatus } from '#game/sandbox/tools/sandboxHooks.ts';
import { MAX_MODEL_BYTES } from '#scene/modelFiles/outsideModel.ts';
import { Store } from '../../ui/store.ts';
import { importCharacter, UNSUITABLE_FILE } from './importCharacter.ts';
import { type MenuContent, type MenuWorld, menuContent } from './menuContent.ts';

const REFRESHED_FIELDS = ['selected', 'spawned', 'spawnLimit', 'creatorMode'] as const;

/** The gravity tool's form. The rope length is the text as typed. */
export interface ConstructionFields extends Omit<ConstructionSettings, 'length'> {
  readonly action: ConstructionAction;
  readonly length: string;
}

const DEFAULT_FIELDS: ConstructionFields = { action: 'grab', axis: 'y', length: '3', input: 'power' };

/**
 * The spawn menu's state and actions. It reads the mode's status and sends the mode's `free.*` commands, so it works
 * the same locally and on a server.
 */
export class SpawnMenu extends Store implements PresentedMenu {
  readonly world: MenuWorld;
  /** Disposed with the menu: its view and listeners. */
  readonly owned = new Disposal();
  open = false;
  disposed = false;
  /** The category that the menu was last opened on. */
  category = '';
  /** The selected categories; empty for all. */
  categories = new Set<string>();
  /** A source id; empty for all packs. */
  pack = '';
  search = '';
  options: SpawnOptions = { faction: 'friendly', ai: true, modelId: '' };
  fields = DEFAULT_FIELDS;
  /** Replaces the message line at the next `render`, once. */
  note = '';
  /** Whether the menu asks if everything that the player spawned is to be removed. */
  asksToCleanUp = false;
  /** The result of the last `render`; undefined until the first. */
  content: MenuContent | undefined;
  /** Whether `fields` has been filled from the status since the menu opened. From then on it is the player's draft. */
  #hasDraft = false;
  /** Whether the player has changed `fields` since. */
  #isEdited = false;

  constructor(world: MenuWorld) {
    super();
    this.world = world;
  }

  status(): ToolGunStatus {
    try {
      return this.world.status() ?? {};
    } catch {
      return {};
    }
  }

  /** A refusal by a local mode becomes the note. */
  send(name: string, ...args: readonly unknown[]): void {
    const { guard } = this.world;
    try {
      guard.watch('A mode command', this.world.command(name, ...args));
    } catch (failure) {
      // The menu sends nothing that a mode should refuse, so its author may look for a mistake.
      guard.report('A mode command', failure);
      this.note = reasonOf(failure);
    }
  }

  show(category = this.category): void {
    if (this.disposed) return;
    this.category = category;
    if (category) this.categories = new Set([category]);
    this.open = true;
    this.asksToCleanUp = false;
    this.#hasDraft = false;
    this.#isEdited = false;
    this.render();
  }

  hide(): void {
    this.open = false;
    this.notify();
  }

  /** For the player, closing the menu uses the action that they have chosen in it. */
  close(): void {
    if (this.#isEdited) this.applyAction();
    else this.hide();
  }

  toggle(): void {
    if (this.open) this.close();
    else this.show();
  }

  /** Reads the catalogue and the status again, and redraws. */
  render(): void {
    const { pack, categories, search: query } = this;
    this.content = menuContent(this.world, this.status(), { pack, categories, query }, this.note);
    this.note = '';
    const { isGravity, status } = this.content;
    if (isGravity && !this.#hasDraft) {
      this.#hasDraft = true;
      const { action, axis, length, input } = { ...this.fields, ...status.construction };
      this.fields = { action, axis, length: String(length), input };
    }
    this.notify();
  }

  /** Redraws if the status has news: a server's answer to a command arrives only later. */
  refresh(): void {
    const [shown, now] = [this.content?.status ?? {}, this.status()];
    const hasMessage = now.message && now.message !== shown.message;
    if (hasMessage || REFRESHED_FIELDS.some((name) => now[name] !== shown[name])) this.render();
  }

  filter(changes: { readonly pack?: string; readonly search?: string }): void {
    Object.assign(this, changes);
    this.render();
  }

  /** An empty category clears the selection. */
  toggleCategory(category: string): void {
    if (!category) this.categories.clear();
    else if (!this.categories.delete(category)) this.categories.add(category);
    this.category = '';
    this.render();
  }

  clearFilters(): void {
    this.pack = this.search = '';
    this.toggleCategory('');
  }

  /** The spawn options, without a model that the server doesn't have. */
  selectOptions(): SpawnOptions {
    const { options, world } = this;
    const isShared = world.remote?.sharedModel(options.modelId) ?? true;
    return { ...options, modelId: isShared ? options.modelId : '' };
  }

  setOptions(changes: Partial<SpawnOptions>): void {
    this.options = { ...this.options, ...changes };
    const { selected } = this.status();
    if (selected) this.send('free.select', selected, this.selectOptions());
    this.notify();
  }

  choose(entryId: string): void {
    this.send('free.select', entryId, this.selectOptions());
    this.hide();
  }

  /** Chooses the entry whose name is searched for, or else the first whose name contains the text. */
  chooseFound(): void {
    const text = this.search.trim().toLowerCase();
    if (!text) return;
    // "House" also finds a whole pack, and "car" a Plate Carrier before the Car.
    const entries = this.content?.groups.flatMap((group) => group.entries) ?? [];
    const entry =
      entries.find(({ label }) => label.toLowerCase() === text) ??
      entries.find(({ label }) => label.toLowerCase().includes(text));
    if (entry) this.choose(entry.id);
  }

  choosePreset(entryId: string): void {
    this.choose(entryId);
    this.send('free.mode', 'spawn');
  }

  /** Sends a command after which the menu stays open. */
  run(command: 'free.place' | 'free.undo' | 'free.cleanup'): void {
    this.asksToCleanUp = false;
    this.send(command);
    this.render();
  }

  /** Asks first if there is anything to lose. */
  cleanUp(): void {
    if (this.asksToCleanUp || !this.status().spawned) {
      this.run('free.cleanup');
    } else {
      this.asksToCleanUp = true;
      this.notify();
    }
  }

  keepSpawns(): void {
    this.asksToCleanUp = false;
    this.notify();
  }

  setFields(changes: Partial<ConstructionFields>): void {
    this.fields = { ...this.fields, ...changes };
    this.#isEdited = true;
    this.notify();
  }

  applyAction(): void {
    const { action, axis, input } = this.fields;
    const length = Number(this.fields.length);
    if (isWithin(length, ROPE_METRES.min, ROPE_METRES.max)) {
      this.send('free.construct', action, { axis, length, input });
      this.hide();
      return;
    }
    // The field is hidden for the other actions, where the player couldn't correct it.
    this.fields = {
      ...this.fields,
      length: String(this.status().construction?.length ?? DEFAULT_FIELDS.length),
    };
    this.#showNote(`Rope length must be between ${ROPE_METRES.min} and ${ROPE_METRES.max} meters`);
  }

  /** Cancels the gravity tool's staged move, if there is one. */
  cancelMove(): void {
    if (this.status().construction?.preview) this.send('free.construct', 'grab', {});
  }

  async importModel(file: File): Promise<void> {
    try {
      if (!/\.glb$/i.test(file.name) || file.size > MAX_MODEL_BYTES) throw new Error(UNSUITABLE_FILE);
      this.#showNote('Loading local character…');
      const modelId = await importCharacter(await file.arrayBuffer(), file.name);
      this.options = { ...this.options, modelId };
      this.category = 'NPCs';
      this.categories = new Set([this.category]);
      // The search text could hide the new entry.
      this.pack = this.search = '';
      this.#showNote(
        this.world.remote
          ? "Imported on this computer only: a server can't spawn it for other players yet."
          : 'Imported for this session. Compatible skeleton validated; minimum Idle/Walk clips found. Select the addon to spawn it.',
      );
    } catch (failure) {
      this.#showNote(reasonOf(failure));
    }
  }

  dispose(): void {
    this.disposed = true;
    this.open = false;
    this.owned.dispose();
  }

  #showNote(note: string): void {
    if (this.disposed) return;
    this.note = note;
    this.render();
  }
}
