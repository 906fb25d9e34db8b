// The preview's views, and the adjustment of the held gun in the two that look through the player's eyes.
import { type Axis, nudgeHeldAlignment } from '#content/projects/weapons/heldAlignment.ts';
import { assert, isWithin } from '#core/checks.ts';
import type { PreviewView, WeaponWorkshop } from '../weaponWorkshop.ts';

/** Metres. */
const ALIGN_STEP_RANGE = [0.001, 0.1] as const;

const HOLD_HELP =
  'Camera locked. Drag background or arrows to adjust the held weapon. Scroll to change depth. Use the view selector to orbit.';
const SIGHT_HELP =
  'Camera locked. Drag background or arrows to adjust the sight. Scroll to change sight distance. Use the view selector to orbit.';
const OPENING = {
  label: 'WEAPON PREVIEW',
  help: 'Drag background to orbit · Scroll to zoom · Click gun to place point · Drag arrows to move point',
};
const VIEWS: Readonly<Record<PreviewView, { label: string; help: string; note: string }>> = {
  orbit: {
    label: 'EDITOR CAMERA - orbit around the gun',
    help: 'Drag background to orbit. Scroll to zoom. Click gun to place point. Drag arrows to move point.',
    note: 'Orbit view: drag to inspect.',
  },
  hip: {
    label: 'HELD PREVIEW - normal hold, same pose as the test room',
    help: HOLD_HELP,
    note: 'Player view is locked. Drag the background to adjust the held weapon, or use Left/Right/Up/Down/Nearer/Farther.',
  },
  ads: {
    label: 'HELD PREVIEW - aiming down sights, same pose and zoom as the test room',
    help: HOLD_HELP,
    note: 'Aim alignment is locked. Drag background or use adjustment buttons; edits change the saved sight/hold, not the camera.',
  },
};

export function viewCaptions({ view, hasChosenView, profile }: WeaponWorkshop): {
  label: string;
  help: string;
} {
  if (!hasChosenView) return OPENING;
  return view === 'ads' && profile.sight ? { ...VIEWS.ads, help: SIGHT_HELP } : VIEWS[view];
}

export function setPreviewView(workshop: WeaponWorkshop, view: PreviewView): void {
  workshop.view = view;
  workshop.hasChosenView = true;
  workshop.page.note(VIEWS[view].note);
}

/** Moves the held gun by one adjustment step. From the orbit view it adjusts the aim. */
export function nudgeAlignment(workshop: WeaponWorkshop, axis: Axis, sign: 1 | -1, gesture?: unknown): void {
  const { alignStep } = workshop;
  const view = workshop.view === 'orbit' ? 'ads' : workshop.view;
  if (view !== workshop.view) setPreviewView(workshop, view);
  assert(isWithin(alignStep, ...ALIGN_STEP_RANGE), 'Adjustment step must be between 0.001 and 0.1 metres');
  const moved = workshop.change((entry) => nudgeHeldAlignment(entry, view, axis, sign * alignStep), gesture);
  workshop.page.note(`${moved} adjusted. The camera stays fixed.`);
}
