// The mouse buttons and the wheel over the viewport.
import { input } from '#client/input/deviceInput.ts';
import { adjustPreviewHeight, placementWithHeight } from '#game/sandbox/workflow/transformPreview.ts';
import { drill } from '../editing/selection.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { picked } from '../picking/aim.ts';
import { enterWorld } from '../tools/cursor.ts';
import { isPlacing, placementHeightHint } from '../tools/hints.ts';
import { holdsToolGun } from '../tools/modes.ts';
import { snapStep } from '../tools/snapping.ts';
import { beginStroke } from '../tools/terrainStroke.ts';
import { cancelPlacement, type Modifiers, useTool } from '../tools/useTool.ts';

export const isAltHeld = (): boolean => input.isDown('AltLeft', 'AltRight');

export async function pressLeft(
  workshop: MapWorkshop,
  press: Modifiers & Pick<MouseEvent, 'detail' | 'timeStamp'>,
): Promise<void> {
  if (workshop.testing) return;
  const { mode } = workshop.tool;
  if (!holdsToolGun(workshop)) workshop.note('Select a Creator Tool mode with 1 / 2 / 3 to equip it.');
  else if (mode === 'terrain') await beginStroke(workshop, press.timeStamp);
  // With Shift it adds: a locked pointer doesn't move, so quick clicks on two objects count as a double click.
  else if (mode !== 'spawn' && press.detail === 2 && !press.shiftKey) drill(workshop, picked(workshop));
  else await useTool(workshop, press);
}

export function pressRight(workshop: MapWorkshop): void {
  if (!workshop.testing && isPlacing(workshop)) {
    const isSpawn = workshop.tool.mode === 'spawn';
    cancelPlacement(workshop);
    workshop.note(isSpawn ? 'Spawn height cancelled. Rotation setting retained.' : 'Transform cancelled.');
    if (!isSpawn || input.looking) return;
  }
  enterWorld(workshop);
}

/** Raises or lowers what is being placed. Returns whether it used the wheel. */
export function turnWheel(
  workshop: MapWorkshop,
  { deltaY, altKey, ctrlKey, metaKey }: Pick<WheelEvent, 'deltaY' | 'altKey' | 'ctrlKey' | 'metaKey'>,
): boolean {
  const isAvailable = !workshop.testing && !workshop.working && !workshop.dialog && isPlacing(workshop);
  const isShortcut = ctrlKey || metaKey || input.authoringModifiers;
  if (!isAvailable || !input.looking || isShortcut || deltaY === 0) return false;
  const before = workshop.previewHeight;
  const fine = altKey || isAltHeld();
  workshop.previewHeight = adjustPreviewHeight(before, deltaY, { step: snapStep(workshop), fine });
  // A click may come before the next frame.
  workshop.transformPreview = workshop.transformPreview.map((copy) => ({
    ...copy,
    position: placementWithHeight(copy.position, workshop.previewHeight - before),
  }));
  workshop.note(placementHeightHint(workshop));
  return true;
}
