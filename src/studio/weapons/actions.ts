// The Weapon Workshop's action table.
import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp, Focus, Trash2, Upload, ZoomIn, ZoomOut } from 'lucide';
import { weaponHandFitStatus } from '#content/projects/weapons/handFit.ts';
import { assert } from '#core/checks.ts';
import { chooseFile } from '#studio/shared/forms/panels.tsx';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import {
  type FileOperations,
  fileActions,
  historyActions,
  packageJsonAction,
} from '#studio/shared/project/projectActions.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import { alignModel, clearMarks, pickMark } from './editing/alignModel.ts';
import { editAmmo } from './editing/ammo.ts';
import { nudgeAlignment, setPreviewView } from './editing/heldViews.ts';
import { normalizeLength } from './editing/model.ts';
import { addMount, addMuzzle, addSupportHand, removePoint, selectedPoint } from './editing/points.ts';
import { quarterTurn } from './editing/quarterTurn.ts';
import { addSight, NO_SIGHT, placeSight, removeSight } from './editing/sight.ts';
import { addWeapon, clampSelection, removeWeapon } from './editing/weaponList.ts';
import { testActions } from './testRoom/testActions.ts';
import type { WeaponTestRoom } from './testRoom/weaponTestRoom.ts';
import type { WeaponWorkshop } from './weaponWorkshop.ts';

export const MODEL_INPUT = 'model-file';
const HAS_SIGHT = 'This weapon already has a sight point';
const NO_SIGHT_MOUNT = 'Add a Sight mount first, in "3. Hands, barrel and attachments"';

const listActions = (workshop: WeaponWorkshop): ActionTable => ({
  ...historyActions(workshop.store, () => clampSelection(workshop)),
  'add-pistol': { label: 'Add pistol', run: () => addWeapon(workshop, 'glock') },
  'add-revolver': { label: 'Add revolver', run: () => addWeapon(workshop, 'revolver') },
  'add-rifle': { label: 'Add rifle', run: () => addWeapon(workshop, 'rifle') },
  'add-shotgun': { label: 'Add shotgun', run: () => addWeapon(workshop, 'shotgun') },
  'add-launcher': { label: 'Add launcher', run: () => addWeapon(workshop, 'rpg') },
  remove: { label: 'Remove selected weapon', icon: Trash2, run: () => removeWeapon(workshop) },
  'new-ammo': { label: 'New ammo type…', run: () => editAmmo(workshop) },
  'edit-ammo': {
    label: 'Edit pack ammo…',
    run: () => editAmmo(workshop, String(workshop.current.definition.ammo)),
  },
});

const modelActions = (workshop: WeaponWorkshop): ActionTable => ({
  import: { label: 'Import a GLB model...', icon: Upload, run: () => chooseFile(MODEL_INPUT) },
  normalize: { label: 'Fit to normal weapon length', run: () => normalizeLength(workshop) },
  'mark-front': {
    label: 'Mark front',
    active: () => workshop.pick === 'front',
    run: () => pickMark(workshop, 'front'),
  },
  'mark-rear': {
    label: 'Mark back',
    active: () => workshop.pick === 'rear',
    run: () => pickMark(workshop, 'rear'),
  },
  'align-model': {
    label: 'Align model',
    why() {
      const { ok, reason } = weaponHandFitStatus(workshop.current);
      return !ok && reason;
    },
    run: () => alignModel(workshop),
  },
  'clear-direction': { label: 'Re-pick direction', run: () => clearMarks(workshop) },
  'roll-left': {
    label: 'Roll left 90 degrees',
    run: () => quarterTurn(workshop, 'model', 'z', -1),
  },
  'roll-right': {
    label: 'Roll right 90 degrees',
    run: () => quarterTurn(workshop, 'model', 'z', 1),
  },
});

const pointActions = (workshop: WeaponWorkshop): ActionTable => ({
  'add-muzzle': { label: 'Add barrel exit', run: () => addMuzzle(workshop) },
  'remove-point': {
    label: 'Remove point',
    run: () => (selectedPoint(workshop).kind === 'sight' ? removeSight : removePoint)(workshop),
  },
  secondary: { label: 'Add support hand', run: () => addSupportHand(workshop) },
  'add-socket': { label: 'Add attachment mount', run: () => addMount(workshop) },
  'add-sight': {
    label: 'Add sight point',
    why: () => workshop.profile.sight && HAS_SIGHT,
    run() {
      assert(!workshop.profile.sight, HAS_SIGHT);
      addSight(workshop);
    },
  },
  'remove-sight': {
    label: 'Remove sight point',
    why: () => !workshop.profile.sight && NO_SIGHT,
    run: () => removeSight(workshop),
  },
  'sight-from-mount': {
    label: 'Put sight point on the sight mount',
    why: () => !workshop.profile.sockets.optic && NO_SIGHT_MOUNT,
    run() {
      assert(workshop.profile.sockets.optic, NO_SIGHT_MOUNT);
      placeSight(workshop);
    },
  },
});

const viewActions = (workshop: WeaponWorkshop): ActionTable => ({
  fit: {
    label: 'Fit model',
    icon: Focus,
    run() {
      setPreviewView(workshop, 'orbit');
      return workshop.fit();
    },
  },
  'preview-hip': {
    label: 'Preview player view: normal hold',
    active: () => workshop.view === 'hip',
    run: () => setPreviewView(workshop, 'hip'),
  },
  'preview-ads': {
    label: 'Preview player view: aiming down sights',
    active: () => workshop.view === 'ads',
    run: () => setPreviewView(workshop, 'ads'),
  },
  'align-left': { label: 'Left', icon: ArrowLeft, run: () => nudgeAlignment(workshop, 0, -1) },
  'align-right': { label: 'Right', icon: ArrowRight, run: () => nudgeAlignment(workshop, 0, 1) },
  'align-up': { label: 'Up', icon: ArrowUp, run: () => nudgeAlignment(workshop, 1, 1) },
  'align-down': { label: 'Down', icon: ArrowDown, run: () => nudgeAlignment(workshop, 1, -1) },
  'align-near': { label: 'Nearer', icon: ZoomIn, run: () => nudgeAlignment(workshop, 2, 1) },
  'align-far': { label: 'Farther', icon: ZoomOut, run: () => nudgeAlignment(workshop, 2, -1) },
});

/** The actions that edit the project or change the preview. */
export const editActions = (workshop: WeaponWorkshop): ActionTable => ({
  ...listActions(workshop),
  ...modelActions(workshop),
  ...pointActions(workshop),
  ...viewActions(workshop),
});

export const weaponActions = (
  workshop: WeaponWorkshop,
  files: FileOperations,
  testRoom: WeaponTestRoom,
): ActionTable => ({
  ...whileEditing(testRoom.session, {
    ...fileActions('weapon pack', files),
    'package-json': {
      ...packageJsonAction(workshop.page, workshop.store),
      label: 'Edit package JSON...',
    },
    ...editActions(workshop),
  }),
  ...testActions(workshop, testRoom),
});
