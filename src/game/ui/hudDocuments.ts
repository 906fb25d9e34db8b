import { type HudDocument, normalizeHudDocument } from '#content/definitions/ui/hudDocument.ts';
import {
  type HudChoice,
  type HudDocumentEntry,
  type HudStatusEntry,
  shownMenu,
} from '#content/definitions/ui/hudStatus.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import { Guard } from '#core/guard.ts';
import { cloneData } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { assertSendable } from '#core/sendable.ts';
import type { Participant } from '../world/participant.ts';
import { type HudDefinition, hudDefinition } from './hudDefinition.ts';
import { hudValues } from './hudValues.ts';

/** The participant viewing a HUD; undefined for a spectator. */
export type Viewer = Participant | undefined;

/** Supplies a HUD document's values, and handles its input, per viewer. */
export interface HudPresenter {
  /** Return null or undefined to hide the HUD from this viewer. */
  read(viewer: Viewer): HudReading | null | undefined;
  press?(viewer: Viewer, elementId: string): void;
  /** Called when the viewer dismisses the mouse cursor. */
  dismiss?(viewer: Viewer): void;
}

interface HudReading {
  /** Shows the mouse cursor and enables the HUD's buttons. */
  readonly cursor?: boolean;
  /** Live values, by element id. */
  readonly values?: Readonly<Record<string, unknown>>;
}

/** Supplies a notice and a choice menu, without a document. */
export interface HudOverlayProvider {
  read(viewer: Viewer): HudOverlay | null | undefined;
  /** Must reject an index that was not offered. */
  pick?(viewer: Viewer, token: string, index: unknown): void;
  dismiss?(viewer: Viewer): void;
}

interface HudOverlay {
  readonly cursor?: boolean;
  readonly notice?: string;
  readonly choice?: HudChoice;
}

/** A click on what is no longer shown, such as the second of a double click that closes a server's shop. */
export class LateHudClick extends Error {}

const ID = /^[a-z][a-z0-9.-]{0,119}$/;
const MAX_ENTRIES = 12;
const MAX_ID_LENGTH = 128;

/**
 * The HUDs of one world: their layouts and presenters. Validates a viewer's presses and picks against what that viewer
 * is currently shown.
 */
export class HudDocuments implements Restorable {
  definitions = new Map<string, HudDefinition>();
  presenters = new Map<string, HudPresenter>();
  overlays = new Map<string, HudOverlayProvider>();
  readonly #guard: Guard;

  constructor(guard = new Guard()) {
    this.#guard = guard;
  }

  define(id: string, layout: unknown): void {
    if (typeof id !== 'string' || !ID.test(id)) throw new Error('Invalid HUD ID.');
    if (this.definitions.has(id)) throw new Error(`HUD is already defined: ${id}`);
    this.definitions.set(id, hudDefinition(id, normalizeHudDocument(layout)));
  }

  /** Returns a copy. */
  get(id: string): HudDocument | undefined {
    return cloneData(this.definitions.get(id)?.document);
  }

  /** Shows a document until the returned function is called. */
  present(id: string, presenter: HudPresenter): CleanUp {
    if (!this.definitions.has(id) || this.presenters.has(id) || typeof presenter?.read !== 'function') {
      throw new Error('HUD presentation needs an installed layout and one reader.');
    }
    this.presenters.set(id, presenter);
    return removeOnce(() => this.presenters, id, presenter);
  }

  /** Shows an overlay until the returned function is called. */
  overlay(id: string, provider: HudOverlayProvider): CleanUp {
    if (this.overlays.has(id) || this.presenters.has(id) || typeof provider?.read !== 'function') {
      throw new Error('A HUD overlay needs a unique ID and a reader.');
    }
    this.overlays.set(id, provider);
    return removeOnce(() => this.overlays, id, provider);
  }

  capture(): CleanUp {
    const shrink = captureGrowth(this.definitions);
    const presenters = new Map(this.presenters);
    const overlays = new Map(this.overlays);
    return () => {
      shrink();
      Object.assign(this, { presenters, overlays });
    };
  }

  /** Whether any presenter or overlay is registered. */
  get inUse(): boolean {
    return this.presenters.size > 0 || this.overlays.size > 0;
  }

  /** The entries currently shown to a viewer, documents first. */
  status(viewer: Viewer): HudStatusEntry[] {
    const entries: HudStatusEntry[] = [];
    const add = (id: string, read: () => HudStatusEntry | undefined): void => {
      if (entries.length >= MAX_ENTRIES) return;
      const entry = this.#guard.run(`The HUD ${id}`, read, undefined);
      if (entry) entries.push(entry);
    };
    for (const [id, presenter] of this.presenters) add(id, () => this.#documentEntry(id, presenter, viewer));
    for (const [id, provider] of this.overlays) {
      add(id, () => {
        const overlay = provider.read(viewer);
        assertSendable(overlay);
        return overlay
          ? { id, cursor: overlay.cursor === true, notice: overlay.notice, choice: overlay.choice }
          : undefined;
      });
    }
    return entries;
  }

  #documentEntry(id: string, presenter: HudPresenter, viewer: Viewer): HudDocumentEntry | undefined {
    const reading = presenter.read(viewer);
    const definition = this.definitions.get(id);
    if (!reading || !definition) return undefined;
    definition.checkValues(reading.values);
    return { id, cursor: reading.cursor === true, values: hudValues(definition, reading.values) };
  }

  /** Handles a viewer's HUD command; throws if it is invalid. */
  command(viewer: Viewer, name: string, args: readonly unknown[]): void {
    if (name === 'hud.dismiss' && args.length === 0) this.#dismiss(viewer);
    else if (name === 'hud.pick') this.#pick(viewer, args);
    else if (name === 'hud.press') this.#press(viewer, args);
    else throw new Error('Invalid HUD action.');
  }

  /** The viewer has yet to see the other choice menus, which stay open. */
  #dismiss(viewer: Viewer): void {
    const entries = this.status(viewer);
    const menu = shownMenu(entries);
    const isMenu = (entry: HudStatusEntry): boolean => 'choice' in entry && Boolean(entry.choice);
    const shown = entries.filter((entry) => entry.cursor && (entry === menu || !isMenu(entry)));
    runAll(
      shown.map(({ id }) => () => {
        (this.presenters.get(id) ?? this.overlays.get(id))?.dismiss?.(viewer);
      }),
      'A HUD could not be closed',
    );
  }

  #pick(viewer: Viewer, args: readonly unknown[]): void {
    const [id, token, index] = args;
    const provider = this.overlays.get(id as string);
    const isOffered = (entry: HudStatusEntry): boolean =>
      entry.id === id && 'choice' in entry && entry.choice?.token === token;
    if (
      args.length !== 3 ||
      !provider?.pick ||
      typeof token !== 'string' ||
      !this.status(viewer).some(isOffered)
    ) {
      throw new LateHudClick('Invalid HUD choice.');
    }
    provider.pick(viewer, token, index);
  }

  #press(viewer: Viewer, args: readonly unknown[]): void {
    const [id, elementId] = args;
    if (args.length !== 2 || !isShortText(id) || !isShortText(elementId)) {
      throw new Error('Invalid HUD action.');
    }
    const presenter = this.presenters.get(id);
    const elements = this.definitions.get(id)?.elements;
    const entry = this.status(viewer).find((shown) => shown.id === id);
    const isButton = elements?.get(elementId)?.element.kind === 'button';
    if (!entry?.cursor || !('values' in entry) || !isButton || !presenter?.press) {
      throw new LateHudClick('This HUD button is unavailable.');
    }
    for (let at: string | undefined = elementId; at !== undefined; at = elements?.get(at)?.parent) {
      if (entry.values[at]?.visible === false) throw new LateHudClick('This HUD button is hidden.');
    }
    presenter.press(viewer, elementId);
  }
}

const isShortText = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= MAX_ID_LENGTH;

/** Returns a function that removes an entry. Calling it again has no effect on a later entry. */
function removeOnce(entries: () => Map<string, object>, id: string, entry: object): CleanUp {
  let isRemoved = false;
  return () => {
    if (!isRemoved && entries().get(id) === entry) entries().delete(id);
    isRemoved = true;
  };
}
