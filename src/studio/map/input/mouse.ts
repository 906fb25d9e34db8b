// The mouse buttons and the wheel over the viewport.
import { input } from '#client/input/deviceInput.ts';
import { adjustPreviewHeight } from '#game/sandbox/workflow/transformPreview.ts';
import { applyTyped } from '../editing/properties.ts';
import { drill } from '../editing/selection.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { picked } from '../picking/aim.ts';
import { enterWorld } from '../tools/cursor.ts';
import { placementHeightHint } from '../tools/hints.ts';
import type { Press } from '../tools/mapTool.ts';
import { holdsToolGun } from '../tools/modes.ts';
import { snapStep } from '../tools/snapping.ts';

export const isAltHeld = (): boolean => input.isDown('AltLeft', 'AltRight');

export async function pressLeft(
  workshop: MapWorkshop,
  press: Press & Pick<MouseEvent, 'detail'>,
): Promise<void> {
  if (workshop.testing) {
    if (!input.looking) enterWorld(workshop);
    return;
  }
  const { currentTool } = workshop;
  if (!holdsToolGun(workshop)) {
    workshop.note('Select a Creator Tool mode with 1 / 2 / 3 to equip it.');
    return;
  }
  // A stroke must begin at once, to end when the button is released, and it leaves the selection as it is.
  if (!workshop.working && currentTool.edits === 'selection') await applyBeforeClick(workshop, press);
  // With Shift it adds: a locked pointer doesn't move, so quick clicks on two objects count as a double click.
  if (currentTool.selects && press.detail === 2 && !press.shiftKey) drill(workshop, picked(workshop));
  else if (!workshop.working) await currentTool.click(press);
}

async function applyBeforeClick(workshop: MapWorkshop, { altKey }: Press): Promise<void> {
  const applying = applyTyped(workshop);
  if (!applying) return;
  await applying;
  // The click commits the last preview, which doesn't have the typed values.
  if (workshop.helpers) workshop.currentTool.preview?.(workshop.helpers, altKey);
}

export function pressRight(workshop: MapWorkshop): void {
  const { placement } = workshop.currentTool;
  if (!workshop.testing && placement?.isActive) {
    placement.cancel();
    workshop.note(placement.cancelled);
    if (!placement.entersWorld || input.looking) return;
  }
  enterWorld(workshop);
}

/** Raises or lowers what is being placed. Returns whether it used the wheel. */
export function turnWheel(
  workshop: MapWorkshop,
  event: Pick<WheelEvent, 'deltaY' | 'deltaMode' | 'timeStamp' | 'altKey' | 'ctrlKey' | 'metaKey'>,
): boolean {
  const { altKey, ctrlKey, metaKey } = event;
  const { placement } = workshop.currentTool;
  if (!placement?.isActive || workshop.testing || workshop.working || workshop.dialog) return false;
  const isShortcut = ctrlKey || metaKey || input.authoringModifiers;
  if ((!input.looking && placement.refusal) || isShortcut) return false;
  const notch = input.wheelNotches.add(event);
  if (notch === 0) return true;
  const fine = altKey || isAltHeld();
  placement.raiseTo(adjustPreviewHeight(placement.previewHeight, notch, { step: snapStep(workshop), fine }));
  workshop.note(placementHeightHint(workshop, placement));
  return true;
}
