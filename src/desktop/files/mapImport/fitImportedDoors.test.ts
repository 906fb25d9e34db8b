/*
 * Builds small maps with one hinged door, takes them through import and door conversion, and
 * checks what `fitImportedDoors` makes of the space around the door. It compares both the
 * properties set on the door and the returned summary.
 */
import { expect, test } from 'vitest';
import { convertSourceDoors } from '#content/documents/sourceDoors.ts';
import { importSourceBsp } from '#content/source/maps/importSourceBsp.ts';
import { brush, bspFile, type Face, floorFace, PLAYER_START } from '#testing/source/bspFile.ts';
import { fitImportedDoors } from './fitImportedDoors.ts';

/** The door spans x = 0 to 48 and is hinged at x = 0. Floor and lintel touch it. */
const frame = (width: number): Face[] => [
  floorFace([-128, -128, 0], 256, 'a'),
  ...brush([-64, -4, 0], [0, 4, 108], 'a'),
  ...brush([width, -4, 0], [112, 4, 108], 'a'),
  ...brush([-64, -4, 108], [112, 4, 128], 'a'),
];
/**
 * With `y` = 24 the crate covers x 8 to 40 and y 16 to 32, inside the 48-unit sweep on the north
 * side only.
 */
const crate = (y: number): Face[] => brush([8, y - 8, 0], [40, y + 8, 32], 'a');

// With a width of 44 the frame begins 4 units before the door ends, so they overlap.
test.each<[string, Face[], Face[], object]>([
  ['is flush with its frame', frame(48), [], { swing: 'away' }],
  ['has a crate to its north', [...frame(48), ...crate(24)], [], { swing: 'fixed', openAngle: -Math.PI / 2 }],
  ['has a crate to its south', [...frame(48), ...crate(-24)], [], { swing: 'fixed', openAngle: Math.PI / 2 }],
  ['has crates on both sides', [...frame(48), ...crate(24), ...crate(-24)], [], { needsFit: true }],
  ['is wider than its frame', frame(44), [], { needsFit: true }],
  ['swings through an illusion', frame(48), crate(24), { swing: 'away' }],
])('a door that %s', (_, world, illusion, properties) => {
  const entities = [
    PLAYER_START,
    { classname: 'func_door_rotating', model: '*1', origin: '0 0 54' },
    { classname: 'func_illusionary', model: '*2' },
  ];
  // The origin lifts the door by 54, so z -54 to 54 becomes 0 to 108, exactly from floor to
  // lintel.
  const models = [brush([0, -1, -54], [48, 1, 54], 'wood'), illusion];
  const { document } = importSourceBsp(bspFile({ world, models, entities }));
  convertSourceDoors(document);
  const fit = fitImportedDoors(document);
  const door = document.data.objects.find(({ type }) => type === 'door');
  expect(door?.properties).toMatchObject(properties);
  expect(fit).toMatchObject({
    oneWay: 'openAngle' in properties ? 1 : 0,
    needsFit: 'needsFit' in properties ? [{ id: door?.id, label: 'func_door_rotating 1' }] : [],
  });
});
