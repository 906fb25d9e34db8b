import { reasonOf } from '#core/reasonOf.ts';
import type { World } from '#game/world/world.ts';
import type { Turn } from '#simulation/inventory/grid.ts';
import { type InventoryResult, STALE_VIEW } from '#simulation/inventory/service/inventoryService.ts';
import type { InventoryView } from '#simulation/inventory/service/views.ts';
import { Store } from '../../ui/store.ts';
import {
  type DisplayItem,
  type DisplayView,
  hydrateView,
  type ItemRef,
  lookup,
  SELF,
} from './displayItems.ts';
import { DRAG_START_PIXELS, type Drag, type Hover, type Point, resolveDrop } from './drag.ts';
import { buildRequest, type InventorySource, type Operation, targetOf } from './inventoryRequests.ts';
import type { Inspection, InventoryTransport } from './inventoryTransport.ts';

export const HELP =
  'Drag to move or swap  |  Shift-click to transfer  |  Double-click to equip  |  R rotates  |  Drop uses the marked area';
const POLL_INTERVAL_MS = 300;
/** How long a result or refusal stays in the status line before a poll restores the help text. */
const MESSAGE_MS = 3000;

interface InventoryScreenOptions {
  transport(world: World): InventoryTransport;
  onOpen(): void;
  onClose(): void;
  /** Milliseconds. */
  now(): number;
}

/** The state of the inventory screen. It shows the authority's snapshots and sends it requests; it moves no item itself. */
export class InventoryScreen extends Store {
  /** The host may replace it while the screen is closed. */
  world: World;
  open = false;
  view: DisplayView | undefined;
  selected: DisplayItem | undefined;
  drag: Drag | undefined;
  /** The stack that the split dialog is open for. */
  splitting: DisplayItem | undefined;
  status = HELP;
  /** Set by the view: draws the character preview. */
  onFrame: (() => void) | undefined;

  readonly #options: InventoryScreenOptions;
  readonly #prefix = `inv${Math.random().toString(36).slice(2)}`;
  #sequence = 0;
  #viewRevision: string | undefined;
  /** An inspection is outstanding. */
  #pending = false;
  /** The newest explicit inspection that waits for the outstanding one. */
  #queued: Inspection | undefined;
  /** An operation is outstanding. */
  #busy = false;
  /** Counts the closings, to discard late answers. */
  #epoch = 0;
  #lastPoll = 0;
  #messageUntil = 0;

  constructor(world: World, options: InventoryScreenOptions) {
    super();
    this.world = world;
    this.#options = options;
  }

  get player(): World['player'] {
    return this.world.player;
  }

  show(source: InventorySource = {}): void {
    if (!this.player?.alive) return;
    this.open = true;
    this.#options.onOpen();
    this.note('Loading inventory | ', 0);
    this.notify();
    void this.refresh({ target: targetOf(this.world, source) });
  }

  hide(): void {
    if (!this.open) return;
    this.open = false;
    this.drag = this.selected = this.splitting = this.#viewRevision = this.#queued = undefined;
    this.#epoch++;
    // A failure leaves nothing to undo: the next opening names its target anew.
    this.#transport.close().catch(() => {});
    this.notify();
    this.#options.onClose();
  }

  toggle(): void {
    if (this.open) this.hide();
    else this.show();
  }

  /** Call once per frame. */
  update(): void {
    if (!this.player?.alive) this.hide();
    if (!this.open) return;
    const now = this.#options.now();
    if (!this.drag && now - this.#lastPoll > POLL_INTERVAL_MS) {
      this.#lastPoll = now;
      void this.refresh();
    }
    this.onFrame?.();
  }

  /** Writes the status line; an empty text restores the help. */
  note(text: string, holdMs = MESSAGE_MS): void {
    this.#messageUntil = text ? this.#options.now() + holdMs : 0;
    if (this.status === (text || HELP)) return;
    this.status = text || HELP;
    this.notify();
  }

  /** Asks for a fresh view. Without an inspection it is a poll, which is dropped while an answer is outstanding. */
  async refresh(inspection?: Inspection): Promise<void> {
    if (this.#pending) {
      this.#queued = inspection ?? this.#queued;
      return;
    }
    this.#pending = true;
    const epoch = this.#epoch;
    try {
      const answer = await this.#transport.inspect(inspection ?? {});
      if (this.open && epoch === this.#epoch) this.#receive(answer);
    } catch (failure) {
      if (epoch === this.#epoch) this.note(reasonOf(failure));
    }
    this.#pending = false;
    const next = this.#queued;
    this.#queued = undefined;
    if (next) await this.refresh(next);
  }

  select(item: DisplayItem | undefined): void {
    this.selected = item;
    this.notify();
  }

  inspectSelected(): void {
    if (this.selected) void this.refresh({ target: this.selected.target, itemUid: this.selected.uid });
  }

  stopSearching(): void {
    this.select(undefined);
    void this.refresh({ target: SELF });
  }

  /** Sends one operation at a time; a second one is dropped. */
  async operation(operation: Operation, item: ItemRef | undefined = this.selected): Promise<void> {
    if (!item || !this.view || this.#busy || !lookup(this.view, item)) return;
    this.#busy = true;
    const epoch = this.#epoch;
    const { view } = this;
    try {
      let answer = await this.#execute(view, item, operation);
      // A reload changes the player's own inventory, and others take things from the searched one. Only what is put into
      // that one needs an up-to-date view of it.
      if (!answer.ok && answer.reason === STALE_VIEW && epoch === this.#epoch) {
        const isTaken = item.target.kind !== 'self' && (operation.to?.target ?? SELF).kind === 'self';
        const fresh = { ...view, self: this.view.self, selected: isTaken ? undefined : view.selected };
        answer = await this.#execute(fresh, item, operation);
      }
      if (epoch === this.#epoch) this.note(answer.ok ? answer.result : answer.reason);
    } catch (failure) {
      if (epoch === this.#epoch) this.note(reasonOf(failure));
    } finally {
      this.#busy = false;
    }
  }

  async #execute(view: DisplayView, item: ItemRef, operation: Operation): Promise<InventoryResult> {
    const epoch = this.#epoch;
    const operationId = `${this.#prefix}_${++this.#sequence}`;
    const answer = await this.#transport.execute({ operationId, ...buildRequest(view, item, operation) });
    if (answer.view && epoch === this.#epoch) this.#receive(answer.view);
    return answer;
  }

  askSplit(): void {
    this.splitting = this.selected;
    this.notify();
  }

  /** Closes the split dialog. Without a count, it cancels. */
  finishSplit(count?: number): void {
    const stack = this.splitting;
    this.splitting = undefined;
    this.notify();
    if (stack && count !== undefined) void this.operation({ action: 'split', count }, stack);
  }

  armDrag(item: DisplayItem, rot: Turn, pointerId: number, origin: Point): void {
    this.drag = { item, rot, pointerId, origin, point: origin, started: false, hover: undefined };
    this.select(item);
  }

  moveDrag(point: Point, hover: Hover | undefined): void {
    const { drag } = this;
    if (!drag) return;
    drag.started ||= Math.hypot(point.x - drag.origin.x, point.y - drag.origin.y) >= DRAG_START_PIXELS;
    if (!drag.started) return;
    Object.assign(drag, { point, hover });
    this.note(resolveDrop(drag).status, 0);
    this.notify();
  }

  rotateDrag(): void {
    if (!this.drag) return;
    this.drag.rot = this.drag.rot === 1 ? 0 : 1;
    this.note(this.drag.rot === 1 ? 'Rotated sideways' : 'Rotated upright', 0);
  }

  releaseDrag(): void {
    const { drag } = this;
    this.cancelDrag();
    const operation = drag?.started && resolveDrop(drag).operation;
    if (operation) void this.operation(operation, drag.item);
  }

  cancelDrag(): void {
    this.drag = undefined;
    this.notify();
  }

  get #transport(): InventoryTransport {
    return this.#options.transport(this.world);
  }

  #receive(answer: InventoryView): void {
    if (!answer.ok) {
      this.note(answer.reason);
      if (!this.player?.alive) this.hide();
      return;
    }
    const revision = JSON.stringify(answer);
    if (revision !== this.#viewRevision) {
      this.#viewRevision = revision;
      this.view = hydrateView(answer);
      this.select(this.selected && lookup(this.view, this.selected));
    }
    if (answer.notice || this.#options.now() >= this.#messageUntil) this.note(answer.notice);
  }
}
