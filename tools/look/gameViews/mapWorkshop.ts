// The Map Workshop over a house with a hill: the viewport with each tool, the side panels, the dialogs, a playtest.
import type { MapDocument, MapObject } from '#content/documents/mapDocument.ts';
import { brushSamples } from '#content/documents/terrainBrush.ts';
import { blankMap } from '#studio/map/editing/blankMap.ts';
import { BLOCKS, DOOR } from '#studio/map/testing/house.ts';
import { mapReady, openMap, pointAt } from '#testing/browser/mapControls.ts';
import type { StudioShell } from '#testing/browser/openStudioShell.ts';
import { studioViews } from '../studioView.ts';

function houseMap(): MapDocument {
  const map = blankMap();
  const { data } = map;
  data.objects = [
    ...BLOCKS.map(
      (block, n): MapObject => ({
        id: `block-${n}`,
        type: 'block',
        label: 'Block',
        ...block,
        yaw: 0,
        color: 0xa5afb8,
      }),
    ),
    { id: 'door', type: 'door', label: 'Door', ...DOOR, yaw: 0, color: 0x846345 },
    {
      id: 'spawn',
      type: 'spawn',
      label: 'Spawn marker',
      position: [0, 2.9, 1],
      size: [0.7, 1.8, 0.7],
      yaw: 0,
      color: 0,
    },
  ];
  const hill = { mode: 'raise', x: -13, z: -4, radius: 9, strength: 4, softness: 1, target: 0 } as const;
  for (const { index, height } of brushSamples(data.terrain, hill)) data.terrain.heights[index] = height;
  data.importReport = {
    format: 'BSP 20',
    faces: 1204,
    missingMaterials: ['brick/wall01'],
    doors: { converted: 1 },
  };
  return map;
}

/** Runs in the page: whether no tile in view still shows its placeholder. */
const thumbnailsDrawn = (): boolean =>
  [...document.querySelectorAll<HTMLImageElement>('.thumbnail > img')].every((image) => {
    const { left, top } = image.getBoundingClientRect();
    return document.elementFromPoint(left + 4, top + 4) !== image || image.src.startsWith('data:image/png');
  });

/** Opens the house, selects an object and runs actions. */
const house =
  (selected: string | undefined, ...actions: string[]) =>
  async (studio: StudioShell): Promise<void> => {
    await openMap(studio, houseMap());
    await studio.page.evaluate(
      async ([id, names]) => {
        __studio.select(id);
        for (const name of names) await __studio.actions[name]?.();
        __studio.refresh();
      },
      [selected, actions] as const,
    );
    if (!actions.includes('enter')) await pointAt(studio.page, [-7, 2.5, 0]);
    // The held item rises into view.
    else await studio.page.waitForFunction(() => (__studio.world?.time ?? 0) > 1);
    await studio.page.waitForFunction(thumbnailsDrawn);
  };

async function playtest(studio: StudioShell): Promise<void> {
  await house(undefined)(studio);
  await studio.page.locator('#test-mode').selectOption('sandbox', { force: true });
  await studio.page.evaluate(() => __studio.actions.play?.());
}

export default studioViews(
  { workspace: 'map' },
  {
    'map-start': ({ page }) => mapReady(page),
    'map-panels': house('door', 'panels'),
    'map-brush': house(undefined, 'terrain'),
    'map-menu-spawn': house(undefined, 'tool-menu'),
    'map-menu-gravity': house('block-3', 'manipulate', 'tool-menu'),
    'map-menu-properties': house('door', 'configure', 'tool-menu'),
    'map-menu-terrain': house(undefined, 'terrain', 'tool-menu'),
    'map-lighting': house(undefined, 'lighting'),
    'map-help': house(undefined, 'help'),
    'map-import-report': house(undefined, 'import-report'),
    'map-move': house('block-7', 'manipulate', 'enter'),
    'map-playtest': playtest,
    async 'map-death'(studio) {
      await playtest(studio);
      await studio.page.evaluate(() => void __studio.world?.player?.damage(1000));
      await studio.page.getByText('Click or tap to continue').waitFor();
    },
    async 'map-inventory'(studio) {
      await house(undefined)(studio);
      await studio.page.keyboard.press('KeyG');
    },
    async 'map-discard'(studio) {
      await house('door', 'remove')(studio);
      await studio.page.keyboard.press('Control+N');
    },
  },
);
