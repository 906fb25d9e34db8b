// Every operation that edits or replaces the document runs through `change`, one at a time.
import { input } from '#client/input/deviceInput.ts';
import type { EditorCommand } from '#content/documents/editorCommand.ts';
import { BUSY_REASON } from '#studio/shared/page/studioPage.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { pruneSelection } from './selection.ts';

interface ChangeOptions {
  /** The world keeps running, and keeps its input. */
  readonly live?: boolean;
}

export async function change<Result>(
  workshop: MapWorkshop,
  operation: () => Promise<Result>,
  { live = false }: ChangeOptions = {},
): Promise<Result> {
  workshop.currentTool.cancelStroke?.();
  if (workshop.uiBusy) throw new Error(BUSY_REASON);
  const before = workshop.world;
  if (!live) suspendInput();
  workshop.liveEditing = live;
  workshop.showsBusy = !live;
  workshop.uiBusy = true;
  try {
    workshop.redraw();
    return await operation();
  } finally {
    workshop.uiBusy = false;
    workshop.liveEditing = false;
    workshop.showsBusy = false;
    input.ui = !(input.locked || input.lockless);
    // Also after a failure: an operation may fail after it has replaced the world.
    followWorld(workshop, before);
    if (workshop.status === BUSY_REASON) workshop.forgetFailure();
    workshop.redraw();
    workshop.startWaiting();
  }
}

/** Shift and Alt stay held, so that they still apply to the next stroke or placement. */
function suspendInput(): void {
  const modifiers = [...input.down].filter((code) => /^(Shift|Alt)/.test(code));
  input.reset();
  input.ui = true;
  for (const code of modifiers) input.down.add(code);
}

function followWorld(workshop: MapWorkshop, before: MapWorkshop['world']): void {
  const { world } = workshop;
  if (!world) return;
  pruneSelection(workshop);
  if (world !== before) workshop.currentTool.placement?.reset();
  workshop.events.emit(world === before ? 'worldPatched' : 'worldReplaced', world);
}

/** Applies one command, as one undo step if it changes anything. It clears the status line: note the result after it. */
export const edit = (workshop: MapWorkshop, command: EditorCommand, options?: ChangeOptions): Promise<void> =>
  change(workshop, () => workshop.editor.executeChange(command).then(() => workshop.forgetStatus()), options);

/** Reports the map's size after an expansion. */
export function reportMapSize(workshop: MapWorkshop): void {
  const { minX, maxX, minZ, maxZ } = workshop.document.data.bounds;
  workshop.note(`Walkable land is now ${maxX - minX} × ${maxZ - minZ} meters. Ctrl+Z undoes the expansion.`);
}
