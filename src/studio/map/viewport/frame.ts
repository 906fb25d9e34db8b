import type { Viewmodel } from '#client/camera/heldItem/heldItemView.ts';
import { input } from '#client/input/deviceInput.ts';
import { findInteraction } from '#simulation/interaction/findInteraction.ts';
import { authoringStep } from '#studio/shared/runtime/authoringStep.ts';
import { presentWorld } from '#studio/shared/runtime/presentWorld.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import { isAltHeld } from '../input/mouse.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';

/** Whether the world may be stepped and drawn: not while it is being replaced. */
export const isRunning = ({ world, uiBusy, liveEditing }: MapWorkshop): boolean =>
  world !== undefined && (!uiBusy || liveEditing);

/** Steps the world and its previews by `dt` seconds. `now` is in milliseconds. */
export function stepFrame(workshop: MapWorkshop, dt: number, now: number, hands?: Viewmodel): void {
  const { runtime } = workshop.editor;
  if (!runtime) return;
  const { world } = runtime;
  const { testing, tool } = workshop;
  const isPaused = workshop.dialog === 'tool-menu';
  authoringStep(runtime, dt, isPaused ? 'paused' : workshop.movement);
  workshop.currentTool.continueStroke?.(now);
  updatePreviews(workshop);
  if (!testing) {
    // A door previewed from the tool menu swings behind it.
    if (isPaused) world.doors.update(dt);
    useHands(workshop, world);
  }
  presentWorld(world, dt);
  const { player, view } = world;
  if (!player) {
    hands?.reset();
    return;
  }
  const showsHands = input.looking && view.current(player).showsHands();
  hands?.update(player, world.time, showsHands, testing ? player.creatorMode : tool.mode);
}

function updatePreviews({ helpers, testing, dialog, currentTool }: MapWorkshop): void {
  helpers?.hidePreviews();
  if (helpers && !testing && !dialog) currentTool.preview?.(helpers, isAltHeld());
}

function useHands({ tool }: MapWorkshop, world: StudioWorld): void {
  const { player } = world;
  if (!player) return;
  if (input.looking && input.wasPressed('KeyF')) findInteraction(player, world)?.run();
  if (player.creatorMode === tool.mode) return;
  player.creatorMode = tool.mode;
  player.onInventoryChanged();
}
