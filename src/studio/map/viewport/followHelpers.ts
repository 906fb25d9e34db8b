import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { ViewportHelpers } from './viewportHelpers.ts';

/** Gives every new world its helpers, and keeps them in line with the document and the grid setting. */
export function followHelpers(workshop: MapWorkshop): void {
  workshop.events.on('worldReplaced', (world) => rebuildHelpers(workshop, world));
  workshop.events.on('worldPatched', (world) => syncObjectHelpers(workshop, world));
  workshop.subscribe(() => showHelpers(workshop));
}

function rebuildHelpers(workshop: MapWorkshop, world: StudioWorld): void {
  workshop.helpers?.dispose();
  workshop.helpers = new ViewportHelpers();
  world.presentation.root.add(workshop.helpers);
  syncObjectHelpers(workshop, world);
}

function syncObjectHelpers({ helpers, document }: MapWorkshop, { map }: StudioWorld): void {
  helpers?.show(document.data, (x, z) => map.heightAt(x, z));
}

function showHelpers({ helpers, gridVisible, testing }: MapWorkshop): void {
  if (!helpers?.grid) return;
  helpers.grid.visible = gridVisible && !testing;
  helpers.markers.visible = !testing;
}
