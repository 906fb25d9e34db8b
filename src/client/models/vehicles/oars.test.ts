import { expect, it } from 'vitest';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import { V } from '#core/vector.ts';
import { BoxGeometry, Group, Mesh } from '#scene/three.ts';
import { partName } from '#simulation/vehicles/registry/createVehicleRig.ts';
import { PALM } from '../characters/animation/gunHands.ts';
import { RenderedCharacter, STEP } from '../characters/testing/animatedCharacter.ts';
import { loadStockCharacters } from '../characters/testing/stockCharacters.ts';
import { isRowing, OAR_LENGTH, oarsOf } from './oars.ts';
import { rowboat } from './rowboat.ts';

it('whoever is at the helm of a rowboat has both hands on the oars, which dip into the water', async () => {
  await loadStockCharacters();
  const { group } = rowboat({ wood: 0, trim: 0 });
  const oars = oarsOf({ group })!;
  const type = BOAT_TYPES.rowboat;
  const blade = group.children.find(({ position }) => position.x > 1 && position.y > 1)!;
  const bladeTip = () => blade.localToWorld(new V(0, 0, OAR_LENGTH / 2));
  oars.update({ group, speed: 0 }, 1);
  const laid = bladeTip();
  expect(Math.abs(laid.x)).toBeLessThan(1.35);

  const body = new RenderedCharacter();
  const [helm] = type.seats;
  const seat = { ...helm, pos: new V(...helm!.pos) };
  Object.assign(body.character, { state: 'seat', boat: { group, type }, seat, moving: true, yaw: 1 });
  group.add(body.model.group);
  const tips: V[] = [];
  for (let n = 0; n < 180; n++) {
    oars.update({ group, speed: 1, driver: body.character }, STEP);
    body.draw();
    if (n < 90) continue;
    tips.push(bladeTip());
    for (const [side, hand, palm] of [
      ['left', 'PalmL', PALM.L],
      ['right', 'PalmR', PALM.R],
    ] as const) {
      const held = body.at(hand, palm.x, palm.y, palm.z);
      expect(held.distanceTo(oars.handles[side].getWorldPosition(new V())), side).toBeLessThan(0.03);
    }
  }
  const heights = tips.map(({ y }) => y + type.floatOffset);
  expect([Math.min(...heights) < 0, Math.max(...heights) > 0.1]).toEqual([true, true]);
  // In the water, the blade moves astern.
  const lowest = heights.indexOf(Math.min(...heights));
  expect(tips[lowest + 3]!.z).toBeLessThan(tips[lowest]!.z);
});

it.each([
  [0.4, 0.48],
  [0.8, undefined],
])('oars that are moving parts, and end at %d m from the middle, are held at %d m', (end, held) => {
  const group = new Group();
  for (const [id, side] of [
    ['oarL', -1],
    ['oarR', 1],
  ] as const) {
    const frame = Object.assign(new Group().translateX(side), { name: partName(id) });
    const oar = new Mesh(new BoxGeometry(2, 0.06, 0.06).translate(side * end, 0, 0));
    group.add(frame.add(oar));
  }
  const { left, right } = oarsOf({ group })?.handles ?? {};
  const places = [left, right].map((handle) => handle?.getWorldPosition(new V()).x);
  expect(places).toEqual(held ? [expect.closeTo(held), expect.closeTo(-held)] : [undefined, undefined]);
  if (left) expect(left.getWorldDirection(new V()).x).toBeCloseTo(1);
});

it.each([
  ['row', true],
  ['motor', false],
])('at the helm of a boat with the propulsion "%s", rowing is %s', (propulsionMode, expected) => {
  const { character } = new RenderedCharacter();
  const boat = { group: new Group(), type: { physics: { propulsionMode } } };
  Object.assign(character, { state: 'seat', boat, seat: { helm: true }, moving: true });
  expect(isRowing(character)).toBe(expected);
});
