import { expect, test } from 'vitest';
import { Markers } from './markers.js';
import { PlayerMarkers } from './playerMarkers.js';

test('a distant player has a marker, which follows them, also on a server that started after this window', () => {
  const hud = {
    world: { time: 600 },
    ui: { viewport: { width: 1280, height: 720, scale: 1 } },
    core: {},
    markers: {},
    view: { project: ({ x }: { x: number }) => ({ x, y: 30, visible: true, distance: 100 }) },
    el: () => ({ dataset: {} }),
    show() {},
    text() {},
    style() {},
  };
  const markers = new Markers(hud);
  hud.markers = markers;
  const players = new PlayerMarkers(hud);
  const frames = [
    { time: 3, x: 20 },
    { time: 3.1, x: 30 },
    { time: 4, x: 30 },
  ];
  const shown = frames.map(({ time, x }) => {
    hud.world.time = time;
    const targets = players.targets([{ id: 1, name: 'Ann', pos: { x, y: 0, z: 0 } }]);
    markers.update(targets);
    return Math.round(targets[0]?.projection.x);
  });
  expect(shown).toEqual([20, 25, 30]);
});
