import { input } from '#client/input/deviceInput.ts';
import { isEditableTarget } from '#client/input/editableTarget.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { cancelWork, type ModeInterface, pressFieldKey, pressKey } from './keys.ts';
import { pressLeft, pressRight, turnWheel } from './mouse.ts';

/** Connects the keyboard and the mouse for the life of the page. */
export function listenToDevices(workshop: MapWorkshop, canvas: HTMLCanvasElement, mode: ModeInterface): void {
  input.ui = true;
  input.worldPlaying = () => workshop.world !== undefined && !workshop.uiBusy;
  input.init(canvas, {
    onLockLost() {
      input.ui = true;
      workshop.currentTool.cancelStroke?.();
      workshop.redraw();
    },
    onEscape: () => cancelWork(workshop),
    onLockAcquired() {
      // A dialog may have opened since the request.
      if (workshop.dialog || workshop.question || workshop.inventory?.open) input.exitLock();
      else input.ui = workshop.uiBusy && !workshop.liveEditing;
      workshop.redraw();
    },
  });

  const trackModifiers = (event: KeyboardEvent): void => {
    input.authoringModifiers = event.ctrlKey || event.metaKey;
  };
  window.addEventListener('keyup', trackModifiers);
  window.addEventListener('keydown', (event) => {
    trackModifiers(event);
    if (event.repeat) return;
    // The spawn menu opens with the focus in its search field, and Tab closes it.
    const closesSpawnMenu = event.code === 'Tab' && workshop.world?.mode.spawnMenu?.open;
    const isUsed =
      isEditableTarget(event.target) && !closesSpawnMenu
        ? pressFieldKey(workshop, event, mode)
        : pressKey(workshop, event, mode);
    if (isUsed) event.preventDefault();
  });
  window.addEventListener('blur', () => {
    input.authoringModifiers = false;
    workshop.currentTool.cancelStroke?.();
  });

  const pointAt = ({ clientX, clientY }: MouseEvent): void => {
    const { left, top, width, height } = canvas.getBoundingClientRect();
    workshop.pointer.set((2 * (clientX - left)) / width - 1, 1 - (2 * (clientY - top)) / height);
  };
  canvas.addEventListener('mousemove', pointAt);
  canvas.addEventListener('mousedown', (event) => {
    // A field commits what was typed when it loses the focus, which must come before the tool reads it.
    if (isEditableTarget(document.activeElement)) (document.activeElement as HTMLElement).blur();
    pointAt(event);
    if (event.button === 0) void workshop.report(() => pressLeft(workshop, event));
    else if (event.button === 2) void workshop.report(() => pressRight(workshop));
  });
  window.addEventListener('mouseup', ({ button }) => {
    const { currentTool } = workshop;
    if (button === 0 && currentTool.stroke) void workshop.report(() => currentTool.finishStroke?.());
  });
  const onWheel = (event: WheelEvent): void => {
    if (isEditableTarget(document.activeElement) || !turnWheel(workshop, event)) return;
    event.preventDefault();
    event.stopPropagation();
  };
  canvas.addEventListener('wheel', onWheel, { passive: false });
}
