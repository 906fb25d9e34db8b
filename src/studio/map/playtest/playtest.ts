import type { GameMode } from '#game/modes/gameMode.ts';
import { AUTHORING_MODE } from '#studio/shared/runtime/authoringMode.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import { change } from '../editing/change.ts';
import { applyTyped } from '../editing/properties.ts';
import type { MapWorkshop, PlaytestMode } from '../mapWorkshop.ts';

/** Lists the modes for a new world, and keeps the chosen one if the map still supports it. */
export function listPlaytestModes(workshop: MapWorkshop, { modes, map, guard }: StudioWorld): void {
  const installed = Object.entries(modes) as [string, typeof GameMode][];
  workshop.playtestModes = installed
    .filter(([id]) => id !== AUTHORING_MODE)
    .map(([id, mode]): PlaytestMode => {
      const missing = guard.run(`The needs of mode ${id}`, () => [...mode.missingOn(map)], [
        'a working mode',
      ]);
      return { id, label: mode.label, missing };
    });
  const playable = workshop.playtestModes.filter(({ missing }) => missing.length === 0).map(({ id }) => id);
  if (!playable.includes(workshop.playtestMode)) workshop.playtestMode = playable[0] ?? '';
}

export async function play(workshop: MapWorkshop): Promise<void> {
  await applyTyped(workshop);
  await change(workshop, () => workshop.editor.play(workshop.playtestMode));
  workshop.note('Playtest active. Escape returns the cursor; Stop restores your map.');
}

export async function stop(workshop: MapWorkshop): Promise<void> {
  await change(workshop, () => workshop.editor.stop());
  workshop.note('Authoring restored; playtest changes discarded.');
}
