// The Map Workshop's asset library, object list, terrain settings and lighting dialog, on a small furnished map.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { serializeDocument } from '#content/documents/documentText.ts';
import type { MapObject, Triple } from '#content/documents/mapDocument.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import type { StudioShell } from '#testing/browser/openStudioShell.ts';
import { clickAction, waitForStatus } from '#testing/browser/studioControls.ts';
import { studioViews } from '../studioView.ts';

const GROUND_METRES = 2;

const placed = (
  type: MapObject['type'],
  label: string,
  x: number,
  z: number,
  size: Triple,
  asset?: string,
): MapObject => ({
  ...{ id: label.toLowerCase().replaceAll(' ', '-'), type, label, size, yaw: 0, color: 0xa5afb8 },
  ...{ position: [x, GROUND_METRES + size[1] / 2, z], ...(asset && { asset }) },
});

async function openYard({ page, folder, dialogs }: StudioShell, ...actions: string[]): Promise<void> {
  const map = blankMap();
  map.compatibility = { apis: { ...map.compatibility?.apis, creatorProps: 1, mapPlaces: 1 } };
  map.data.objects = [
    placed('prop', 'Cottage', -4, -14, [8.62, 6.64, 8.24], 'suburban:building-type-a'),
    placed('prop', 'Pine', 4, -12, [3.74, 8.6, 3.69], 'props:pine'),
    placed('prop', 'Bench', 0, -7, [1.7, 0.91, 0.57], 'props:bench'),
    placed('block', 'Block', -5, -6, [3, 1, 3]),
    placed('spawn', 'Spawn marker', 2, -5, [0.7, 1.8, 0.7]),
  ];
  writeFileSync(join(folder, 'Yard.zbm'), serializeDocument(map));
  await waitForStatus(page, 'Ready');
  dialogs.answer(join(folder, 'Yard.zbm'));
  await clickAction(page, 'open');
  await page.locator('#project-name', { hasText: 'Yard' }).waitFor();
  await page.evaluate(() => __studio.select('bench'));
  for (const action of actions) await clickAction(page, action);
  // Thumbnails are drawn one a frame, for the tiles in view.
  await page.waitForFunction(() =>
    [...document.querySelectorAll<HTMLImageElement>('.thumbnail > img')].every((image) => {
      const { left, top } = image.getBoundingClientRect();
      return (
        document.elementFromPoint(left + 4, top + 4) !== image ||
        image.src.startsWith('data:image/png') ||
        image.src.startsWith('blob:')
      );
    }),
  );
}

export default studioViews(
  { workspace: 'map' },
  {
    'map-library': (studio) => openYard(studio, 'tool-menu'),
    'map-object-list': (studio) => openYard(studio, 'panels'),
    'map-terrain-settings': (studio) => openYard(studio, 'terrain', 'tool-menu'),
    'map-lighting': (studio) => openYard(studio, 'lighting'),
  },
);
