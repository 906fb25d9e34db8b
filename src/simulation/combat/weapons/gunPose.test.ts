import { beforeEach, expect, it, test } from 'vitest';
import type { WeaponBlock } from '#content/definitions/weapons/weaponBlock.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { WalkingWorld } from '#simulation/characterEntity/testing/walkingWorld.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { kitMap } from '#simulation/testing/kitMap.ts';
import { firstPersonGunPose, gunPose, placeHeldGun } from './gunPose.ts';
import { aimFieldOfView } from './gunView.ts';

let character: Character;
beforeEach(() => {
  character = new WalkingWorld(kitMap(() => {})).character();
  character.heldOverride = makeItem('revolver');
});

const rounded = ({ x, y, z }: V): number[] => [x, y, z].map((value) => Math.round(value * 1000) / 1000);
const hold = (weapon: Partial<WeaponBlock>, attachmentIds: readonly string[] = []): void => {
  const point = { position: [0, 0, 0], rotation: [0, 0, 0] } as const;
  const def = {
    ...(ITEMS.rifle as GunDefinition),
    attachmentIds,
    weapon: { emitters: [], primaryGrip: point, scale: 1, heldScale: 1, hip: [0.2, -0.2, -0.4], ...weapon },
  };
  character.heldOverride = { id: 'own.gun', def, count: 1, ammo: 1 };
};

it.each<[string, Partial<Character>, number[]]>([
  ['at the hip', {}, [0.2, -0.17, -0.56]],
  ['aimed', { aimT: 1 }, [0, -0.072, -0.42]],
  ['after a shot', { fireAnim: 1 }, [0.2, -0.17, -0.51]],
  ['in the middle of a reload', { reloadT: 1.2 }, [0.2, -0.29, -0.56]],
  ['halfway through a stride', { moving: true, walkPhase: Math.PI / 2 }, [0.2, -0.158, -0.56]],
])('is in front of the eyes %s', (_, state, expected) => {
  Object.assign(character, state);
  expect(rounded(firstPersonGunPose(character).position)).toEqual(expected);
});

test('its muzzle is ahead of the look, whichever way that goes', () => {
  character.yaw = Math.PI / 2;
  const { muzzle } = gunPose(character, 'third');
  const eye = character.eyeWorld(new V());
  expect(rounded(muzzle.sub(eye))).toEqual([-0.759, -0.194, -0.23]);
});

test('a shotgun does not shake while it is loaded round by round', () => {
  character.heldOverride = makeItem('shotgun');
  const heights = [0.5, 0.4, 0.3, 0.2, 0.1].map((reloadT) => {
    character.reloadT = reloadT;
    return gunPose(character, 'third').position.y;
  });
  expect(Math.max(...heights) - Math.min(...heights)).toBeLessThan(0.1);
});

test.each([0.3, 0, -0.5])('a swimmer holds it above the water, also at pitch %d', (pitch) => {
  const world = new WalkingWorld(kitMap(() => {}));
  world.water = 0;
  character = world.character();
  character.setState('swim');
  character.pitch = pitch;
  for (const id of ['glock', 'ak', 'rpg']) {
    character.heldOverride = makeItem(id);
    expect(gunPose(character, 'third').muzzle.y, id).toBeGreaterThan(0.1);
  }
});

test.each([
  ['its sight', [], [0, 0.06, -0.1]],
  ['the dot of a fitted optic', ['suppressor', 'redDot'], [0.01, 0.12, 0.1]],
])('aimed, %s stands in the middle of the view, however the grip is turned', (_, attachmentIds, point) => {
  const sight = { position: [0, 0.06, -0.1], eyeRelief: 0.3 } as const;
  const sockets = { optic: { position: [0.01, 0.1, 0.1], rotation: [0, 0, 0] } };
  const primaryGrip = { position: [0, -0.05, 0.1], rotation: [0.3, 0.1, 0] } as const;
  hold({ primaryGrip, sight, scale: 2, ...{ sockets } }, attachmentIds);
  character.aimT = 1;
  const { position, quaternion, scale } = firstPersonGunPose(character);
  const seen = new V(...point).multiplyScalar(scale).applyQuaternion(quaternion).add(position);
  expect(Math.hypot(seen.x, seen.y)).toBeCloseTo(0);
  expect(seen.z).toBeLessThan(-0.1);
});

test('a gun model is placed correctly under any parent node', () => {
  const hand = new Object3D();
  hand.position.set(3, 1, -2);
  hand.rotation.set(0.4, 1, 0);
  hand.scale.setScalar(0.5);
  const gun = new Object3D();
  hand.add(gun);
  placeHeldGun(gun, character);
  const { position, scale } = gunPose(character, 'third');
  expect(rounded(gun.getWorldPosition(new V()))).toEqual(rounded(position));
  expect(gun.getWorldScale(new V()).x).toBeCloseTo(scale);
});

test('aiming narrows the field of view', () => {
  expect(aimFieldOfView(character.item.def, 0.5)).toBe(61);
  expect(aimFieldOfView(makeItem('knife').def, 1, 90)).toBe(90);
});
