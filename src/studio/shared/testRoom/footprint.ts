import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import type { Stage } from '#client/rendering/stage.ts';
import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';

export type Footprint = ReturnType<typeof footprint>;

/** Everything that outlives a world, for leak checks: the renderer's resources, and the ids in the game's tables. */
export function footprint({ renderer, scene }: Stage) {
  const { memory, programs } = renderer.info;
  let nodes = 0;
  scene.traverse(() => nodes++);
  const ids = [
    ...Object.values(PACKAGE_ROWS).flatMap((table) => [...table.list(), ...table.owners.keys()]),
    ...spawnRegistry.entries.keys(),
    ...Object.keys(CHARACTER_MODELS),
    ...characterLibrary.models.keys(),
  ];
  return { counts: { ...memory, programs: programs?.length ?? 0, nodes, rows: ids.length }, ids };
}
