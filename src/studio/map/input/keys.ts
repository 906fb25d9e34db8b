// The Map Workshop's keys, apart from those that move the character.
import { actionsForKey } from '#client/bindings/boundActions.ts';
import { itemInterfaceAction } from '#client/controls/itemInterfaceAction.ts';
import { input } from '#client/input/deviceInput.ts';
import { isTextTarget } from '#client/input/editableTarget.ts';
import { spawnMenuOf } from '#client/window/routing/spawnMenuOf.ts';
import { CREATOR_MODES } from '#content/documents/creatorTool.ts';
import { interfaceProfile } from '#simulation/playerInput/inputProfiles.ts';
import { type KeyPress, shortcutAction } from '#studio/shared/page/shortcuts.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { closeToolMenu, freeCursor, openToolMenu, toggleInventory } from '../tools/cursor.ts';
import { holdsToolGun, nextOf, TURN_STEP_DEGREES } from '../tools/modes.ts';

/** What a playtest's mode shows. Each method returns whether it used the input. */
export interface ModeInterface {
  back(): boolean;
  onAction(id: string): boolean;
  onKey(code: string): boolean;
}

const isSave = (name: string | undefined): boolean => name === 'save' || name === 'save-as';

const TURN_KEYS = new Map([
  ['BracketLeft', -1],
  ['BracketRight', 1],
]);

/** Handles a key press outside text fields. Returns whether the browser's default must be prevented. */
export function pressKey(workshop: MapWorkshop, press: KeyPress, mode: ModeInterface): boolean {
  const { world, dialog, inventory } = workshop;
  const { code } = press;
  if (!world || workshop.question) return false;
  const name = shortcutAction(workshop, press);
  // A dialog leaves the map alone, but what was typed there is saved with it.
  if (dialog && dialog !== 'tool-menu' && !(isSave(name) && workshop.drafts.edited)) return false;
  if (code === 'Escape' && mode.back()) return true;
  const isCrouching = press.ctrlKey && workshop.testing && input.looking;
  if ((press.ctrlKey || press.metaKey) && !isCrouching) {
    if (name) void workshop.runInTurn(name);
    return name !== undefined;
  }
  // Tab opens a menu, so the keyboard focus moves with Shift+Tab.
  if (code === 'Tab' && press.shiftKey && input.ui) return false;
  const actions = actionsForKey(interfaceProfile(world), code, world.preferences);
  if (actions.some((action) => runInterfaceAction(workshop, world, action, mode))) return true;
  if (inventory?.open) {
    if (code === 'Escape') inventory.hide();
    return false;
  }
  if (code === 'Escape') {
    cancelWork(workshop);
    freeCursor();
    workshop.redraw();
    return false;
  }
  if (!workshop.testing) return pressAuthoringKey(workshop, code, actions);
  if (actions.includes('view')) {
    world.view.cycle();
    return false;
  }
  const isUsed =
    modeActionsFor(workshop, world, code, actions).some((id) => mode.onAction(id)) || mode.onKey(code);
  if (isUsed) input.consume(code);
  return isUsed;
}

/** Handles a key press in a field. Returns whether the browser's default must be prevented. */
export function pressFieldKey(workshop: MapWorkshop, event: KeyboardEvent, mode: ModeInterface): boolean {
  if (event.code === 'Escape') return mode.back();
  if ((event.ctrlKey || event.metaKey) && !isTextTarget(event.target)) return pressKey(workshop, event, mode);
  if (event.key === 'Enter' && !workshop.dialog && !workshop.testing) return finishField(event.target);
  const name = shortcutAction(workshop, event);
  if (!name || !isSave(name)) return false;
  // Commits what was typed.
  (event.target as HTMLElement).blur();
  void workshop.runInTurn(name);
  return true;
}

/**
 * Applies and leaves a field of one line, so that the next key chooses a tool in place of changing the number. A search
 * goes on: Delete would remove the selected object.
 */
function finishField(field: EventTarget | null): boolean {
  if (!(field instanceof HTMLInputElement && isTextTarget(field)) || field.enterKeyHint === 'search')
    return false;
  field.blur();
  field.form?.requestSubmit();
  return true;
}

/** Cancels what Escape cancels: the placement and the stroke under way, or the move that a playtest has staged. */
export function cancelWork({ testing, currentTool, world }: MapWorkshop): void {
  if (!testing) currentTool.placement?.cancel();
  else if (world) spawnMenuOf({ world })?.cancelMove();
  currentTool.cancelStroke?.();
}

/** What a key means to the mode under test, as in the game: its own UI actions, and the tool gun's next mode. */
function modeActionsFor(
  workshop: MapWorkshop,
  world: StudioWorld,
  code: string,
  actions: readonly string[],
): readonly string[] {
  if (actions.includes('toolMode') && holdsToolGun(workshop)) {
    const { creatorModes, creatorMode } = world.status();
    return Array.isArray(creatorModes) ? [nextOf(creatorModes, creatorMode)] : [];
  }
  const profile = world.modeClass.controls?.ui;
  return profile
    ? actionsForKey(world.packages.controls.get('inputs', profile), code, world.preferences)
    : [];
}

function runInterfaceAction(
  workshop: MapWorkshop,
  world: StudioWorld,
  action: string,
  mode: ModeInterface,
): boolean {
  const { inventory } = workshop;
  const redirected = itemInterfaceAction(world.player?.item, action);
  if (action === 'rotateItem' && inventory?.open) inventory.rotateDrag();
  else if (redirected !== action && mode.onAction(redirected)) return true;
  else if (action === 'inventory' || (action === 'menu' && (redirected !== 'spawnMenu' || inventory?.open))) {
    toggleInventory(workshop);
  } else if (action !== 'menu') return false;
  else if (workshop.testing) {
    const menu = world.mode.spawnMenu;
    world.guard.run('The spawn menu', () => (menu?.open ? menu.hide() : menu?.show()), undefined);
  } else if (workshop.dialog) closeToolMenu(workshop);
  else openToolMenu(workshop);
  return true;
}

function pressAuthoringKey(workshop: MapWorkshop, code: string, actions: readonly string[]): boolean {
  const turn = TURN_KEYS.get(code);
  const { placement } = workshop.currentTool;
  if (turn && placement?.isActive) placement.turn(turn * TURN_STEP_DEGREES);
  const name = code === 'Delete' ? 'remove' : !workshop.dialog && authoringAction(workshop, code, actions);
  if (name) void workshop.runInTurn(name);
  return false;
}

function authoringAction(
  workshop: MapWorkshop,
  code: string,
  actions: readonly string[],
): string | undefined {
  if (code === 'KeyN') return 'cycle-movement';
  if (actions.includes('toolMode') && holdsToolGun(workshop))
    return nextOf(CREATOR_MODES, workshop.tool.mode);
  return CREATOR_MODES.find((mode) => code === `Digit${workshop.tools[mode].digit}`);
}
