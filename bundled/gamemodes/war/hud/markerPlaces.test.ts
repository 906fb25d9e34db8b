import { expect, test } from 'vitest';
import { placeMarkers } from './markerPlaces.js';

const SIZE = { width: 80, height: 40 };
const ahead = { visible: true, behind: false, bearing: 0 };
const WINDOW = { width: 1280, height: 720 };
/** The score at the top, the meters and the weapon at the bottom. */
const HUD = [
  { left: 400, right: 880, top: 0, bottom: 120 },
  { left: 12, right: 200, top: 580, bottom: 708 },
  { left: 1060, right: 1268, top: 580, bottom: 708 },
];

type Projection = Parameters<typeof placeMarkers>[0][number]['projection'];
const place = (projections: Projection[], occupied = HUD, window = WINDOW) =>
  placeMarkers(
    projections.map((projection) => ({ projection, sizeAt: () => SIZE })),
    occupied,
    window,
  );

test.each<[string, Projection, object]>([
  ['over a place in the view', { ...ahead, x: 25, y: 40 }, { x: 320, y: 288, edge: undefined }],
  ['below the score', { ...ahead, x: 50, y: 5 }, { x: 640, y: 144, edge: undefined }],
  ['above the crosshair', { ...ahead, x: 50, y: 49 }, { x: 640, y: 308, edge: undefined }],
  ['at the left', { x: -80, y: 30, visible: false, behind: false, bearing: -1.2 }, { x: 52, edge: 'left' }],
  [
    'at the right, for one behind',
    { x: 30, y: 60, visible: false, behind: true, bearing: 3 },
    { x: 1228, edge: 'right' },
  ],
  [
    'at the bottom, from the air',
    { ...ahead, visible: false, x: 50, y: 140 },
    { x: 640, y: 688, edge: 'bottom' },
  ],
])('a marker stands %s', (_name, projection, spot) => {
  expect(place([projection])[0]).toMatchObject(spot);
});

test('markers cover neither each other nor the HUD, and disappear where there is no room', () => {
  const behind = { x: 50, y: 50, visible: false, behind: true, bearing: -3 };
  const spots = place([behind, behind, behind, { ...ahead, x: 3, y: 24 }, { ...ahead, x: 50, y: 49 }]);
  const boxes = spots.map((spot) => {
    if (!spot) throw new Error('No room');
    const { x, y } = spot;
    return { left: x - 40, right: x + 40, top: y - 20, bottom: y + 20 };
  });
  const all = [...boxes, ...HUD];
  for (const [index, a] of boxes.entries()) {
    for (const b of all.slice(index + 1)) {
      expect(a.right <= b.left || b.right <= a.left || a.bottom <= b.top || b.bottom <= a.top).toBe(true);
    }
  }
  expect(spots.slice(0, 3).map((spot) => spot?.y)).toEqual([144, 188, 232]);
  expect(place([behind], [{ left: 0, right: 100, top: 0, bottom: 720 }])).toEqual([undefined]);
});
