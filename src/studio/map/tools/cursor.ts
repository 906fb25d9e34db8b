// Who has the mouse: the world, or the page with its tool menu and inventory screen.
import { input } from '#client/input/deviceInput.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

export function freeCursor(): void {
  input.reset();
  input.ui = true;
  input.exitLock();
}

/** A playtest's screen that needs the cursor keeps it. */
export function enterWorld(workshop: MapWorkshop): void {
  if (workshop.working || input.screenCapture?.cursor) return;
  // First, because an open modal dialog makes the canvas inert.
  closeToolMenu(workshop, { resume: false });
  input.ui = false;
  input.requestLock();
}

export function openDialog(workshop: MapWorkshop, dialog: MapWorkshop['dialog']): void {
  workshop.currentTool.cancelStroke?.();
  freeCursor();
  workshop.dialog = dialog;
  workshop.redraw();
}

export function closeDialog(workshop: MapWorkshop): void {
  workshop.dialog = undefined;
  workshop.redraw();
}

export function openToolMenu(workshop: MapWorkshop): void {
  if (!workshop.testing && !workshop.working) openDialog(workshop, 'tool-menu');
}

export function closeToolMenu(workshop: MapWorkshop, { resume = true } = {}): void {
  if (workshop.dialog !== 'tool-menu') return;
  closeDialog(workshop);
  if (resume) enterWorld(workshop);
}

export function toggleInventory(workshop: MapWorkshop): void {
  closeToolMenu(workshop, { resume: false });
  const { world } = workshop;
  world?.guard.run('The spawn menu', () => world.mode.spawnMenu?.hide(), undefined);
  workshop.inventory?.toggle();
}
