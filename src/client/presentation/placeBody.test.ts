import { expect, it, test, vi } from 'vitest';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import type { Object3D } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { startRagdoll } from '#simulation/combat/startRagdoll.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { occupantMarkerOf } from '../models/vehicles/occupants.ts';
import { BrowserPresentation } from './browserPresentation.ts';
import { CharacterLod } from './characterLod.ts';
import { testStage } from './testing/testStage.ts';

const HALF = Math.PI / 2;

function open() {
  const presentation = new BrowserPresentation(testStage());
  const world = new SmallWorld(
    kitMap(() => {}),
    { presentation },
  );
  world.waveHeight = () => 2;
  const character = world.character(3, 4);
  character.yaw = HALF;
  return {
    world,
    character,
    group: character.model.group,
    show: () => presentation.updateCharacter(character),
  };
}

test.each<[string, (character: Character) => void, number[], number]>([
  ['stands', () => {}, [3, 0, 4], 0],
  // When lying down, the hips stay in place.
  ['lies', (character) => Object.assign(character, { prone: 1 }), [3.95, 0.12, 4], HALF],
  ['half lies', (character) => Object.assign(character, { prone: 0.5 }), [3.475, 0.06, 4], HALF / 2],
  ['falls', (character) => character.setState('air'), [3, 0, 4], 0],
  ['swims', (character) => character.setState('swim'), [3, 0.6, 4], 0],
  ['drowns', (character) => Object.assign(character, { state: 'drown', stateT: 2 }), [3, -1.2, 4], 0],
  [
    'floats, dead',
    (character) => Object.assign(character, { state: 'dead', diedOn: 'water', stateT: 1 }),
    [3, -0.2, 4],
    0,
  ],
  ['lies, dead without a ragdoll', (character) => character.setState('dead'), [3.95, 0.12, 4], HALF],
])('a character that %s is at its simulated position', (_, become, place, tipped) => {
  const { character, group, show } = open();
  become(character);
  show();
  expect(group.position.distanceTo(new V(...place))).toBeLessThan(1e-9);
  expect([group.rotation.x, group.rotation.y]).toEqual([expect.closeTo(tipped), expect.closeTo(HALF * 3)]);
});

test.each([-1, 1])('someone lying on a slope lies along it, and is hit there', (uphill) => {
  const { world, character, group, show } = open();
  world.waveHeight = () => -Infinity;
  // It faces −x.
  Object.assign(world.map, { heightAt: (x: number) => 0.4 * uphill * (3 - x) });
  Object.assign(character, { prone: 1 });
  show();
  character.updateHitbox();
  for (const height of [0.15, 0.8, 1.7]) {
    const part = group.localToWorld(new V(0, height, 0));
    expect(part.y - world.map.heightAt(part.x, part.z)).toBeCloseTo(0.12, 1);
    const shot = world.hitscan(part.clone().setZ(9), new V(0, 0, -1), 9, world.character(3, 12));
    expect(shot.character?.id).toBe(character.id);
  }
  const ahead = group.children[0]?.getWorldDirection(new V()) ?? new V();
  expect(ahead.y / -ahead.x).toBeCloseTo(0.4 * uphill);
  const eye = character.eyeWorld(new V());
  expect(eye.y - world.map.heightAt(eye.x, eye.z)).toBeCloseTo(0.38);
});

test.each<[string, (character: Character) => void, number[]]>([
  ['swims with its eyes as high as people do', (character) => character.setState('swim'), [3, 1.3, 4]],
  ...[9, -9].map((y): [string, (character: Character) => void, number[]] => [
    `lies where its corpse is, after it died at a height of ${y} m`,
    (character) =>
      Object.assign(character, {
        state: 'dead',
        diedOn: 'ground',
        pos: new V(3, y, 4),
        corpse: { position: new V(3.5, 0.2, 4) },
      }),
    [3.5, 0, 4],
  ]),
  ...['dead', 'drown'].map((state): [string, (character: Character) => void, number[]] => [
    `floats on the water in the state "${state}"`,
    (character) =>
      Object.assign(character, {
        state,
        diedOn: 'water',
        corpse: { position: new V(3.5, 2, 4), createdAt: -1 },
      }),
    [3.5, 2, 4],
  ]),
])('a half-sized body made of parts %s', (_, become, place) => {
  const { character, group, show } = open();
  Object.assign(character.model, { bodyVisual: true });
  character.body = { ...character.body, eyeHeight: 0.81 };
  become(character);
  show();
  expect(group.position.distanceTo(new V(...place))).toBeLessThan(1e-9);
});

it('poses bodies that have no animation', () => {
  const { character, group, show } = open();
  const model = character.model as CharacterModel & { animated: boolean; updateAnimation?: unknown };
  model.animated = false;
  delete model.updateAnimation;
  character.activity = 'sit';
  show();
  expect(group.position.toArray()).toEqual([expect.closeTo(3.32), expect.closeTo(-0.3), expect.closeTo(4)]);
  expect(model.legL?.rotation.x).toBeCloseTo(-HALF);
  character.activity = undefined;
  character.crouch = 1;
  show();
  expect(group.position.y).toBeCloseTo(-0.55);
  expect(model.legR?.rotation.x).toBeCloseTo(-0.8);
});

test("the viewer's own body is posed before the camera shows it, and dies in that pose", () => {
  const { character, group, show } = open();
  vi.spyOn(character, 'isViewer', 'get').mockReturnValue(true);
  group.visible = false;
  const animate = vi.spyOn(character.model as CharacterModel, 'updateAnimation');
  Object.assign(character, { prone: 1, corpse: {} });
  show();
  expect(animate).toHaveBeenCalledOnce();
  startRagdoll(character);
  expect([character.ragdoll === undefined, group.rotation.x]).toEqual([false, expect.closeTo(HALF)]);
});

test("an NPC's model turns over a few frames, the short way round, and a player's at once", () => {
  const { character, group } = open();
  const lod = new CharacterLod(new V());
  const drawnAfter = (frames: number, yaw: number): number => {
    character.yaw = yaw;
    for (let n = 0; n < frames; n++) lod.pose(character, 1 / 60);
    return wrapAngle(group.rotation.y - Math.PI);
  };
  expect([drawnAfter(1, 0), drawnAfter(1, 2)]).toEqual([expect.closeTo(0), expect.closeTo(2)]);
  Object.assign(character, { brain: { release() {} } });
  expect(drawnAfter(1, 2)).toBeCloseTo(2);
  expect(drawnAfter(1, -2)).toBeCloseTo(2.2, 1);
  expect(drawnAfter(15, -2)).toBeCloseTo(-2);
  // Aboard, the yaw is relative to the boat, so it leaps once.
  Object.assign(character, { state: 'deck', boat: { group } });
  expect([drawnAfter(1, 1), drawnAfter(1, -1)]).toEqual([expect.closeTo(1), expect.closeTo(0.8, 1)]);
});

test.each(['turret', 'mg'])("a tank's machine gunner, seated on the %s, stays behind the gun", (part) => {
  const { world, character, group, show } = open();
  const tank = world.tank(0, 0, character.team);
  tank.enter(character, tank.seats[1]);
  tank.parts[part]!.attach(occupantMarkerOf(character)!);
  tank.mgYaw = 3;
  tank.syncGroup();
  tank.poseParts();
  show();
  group.updateMatrixWorld();
  const muzzle = group.worldToLocal(tank.muzzle(tank.seats[1]!.weapons[0]!, new V()));
  expect([muzzle.x, muzzle.z]).toEqual([expect.closeTo(0), expect.closeTo(1)]);
});

test('whoever steers a boat without oars faces the bow, and looks aside with the head only', () => {
  const { character, group, show } = open();
  character.seat = { helm: true, pos: new V() } as Character['seat'];
  character.setState('seat');
  show();
  const head = group.getObjectByName('Head') as Object3D;
  expect([group.rotation.y, head.getWorldDirection(new V()).x < -0.5]).toEqual([0, true]);
  // It does not snap round when the view passes astern.
  const [right, left] = [0.05, -0.05].map((yaw) => {
    character.yaw = yaw;
    show();
    return head.getWorldDirection(new V());
  });
  expect(right!.distanceTo(left!)).toBeLessThan(0.2);
});
