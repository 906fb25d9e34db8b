import { beforeEach, describe, expect, it, onTestFinished, test, vi } from 'vitest';
import { BOAT_TYPES } from '#content/stock/boats.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import { V } from '#core/vector.ts';
import { mat } from '#scene/materials.ts';
import { Box3, Mesh, type MeshStandardMaterial, Object3D } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { firstPersonGunPose } from '#simulation/combat/weapons/gunPose.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { oarsOf } from '../../models/vehicles/oars.ts';
import { rowboat } from '../../models/vehicles/rowboat.ts';
import { CameraTestWorld } from '../testing/cameraTestWorld.ts';
import { createViewmodel, type Viewmodel } from './heldItemView.ts';
import { createWeaponHands } from './weaponHands.ts';

let me: Character;
let camera: Object3D;
let hands: Viewmodel;
beforeEach(() => {
  ({ me } = new CameraTestWorld());
  camera = new Object3D();
  hands = createViewmodel(camera);
});

const root = (): Object3D => camera.children[0] as Object3D;
const shown = (): Object3D => root().children[0] as Object3D;
const node = (name: string): Object3D => shown().getObjectByName(name) as Object3D;
const hold = (id: string, more: object = {}): void => {
  const item = makeItem(id);
  me.heldOverride = { ...item, def: { ...item.def, ...more } as typeof item.def };
};
/** Equips the item and lets the sway settle. */
const holdStill = (id: string, more?: object): void => {
  hold(id, more);
  hands.update(me, 0);
  hands.update(me, 1);
};

describe('hands', () => {
  it.each<[string, Partial<Character>, boolean, boolean]>([
    ['show on the ground', {}, true, true],
    ['show on a deck', { state: 'deck' }, true, true],
    ['show through a scope that is not at the eye yet', { aimT: 0.85 }, true, true],
    ['make way for the scope', { aimT: 0.86 }, true, false],
    ['are busy in a seat', { state: 'seat' }, true, false],
    ['are gone with the dead', { state: 'dead' }, true, false],
    ['are out of sight of other cameras', {}, false, false],
  ])('%s', (_, state, allowed, visible) => {
    hold('dmr');
    Object.assign(me, state);
    hands.update(me, 1, allowed);
    expect(root().visible).toBe(visible);
  });
});

test.each([
  ['rifle', [], [0, 0.035, -0.65]],
  ['rifle', ['suppressor'], [0, 0.035, -0.76]],
  ['glock', ['pistolSuppressor'], [0, 0.035, -0.29]],
])('the barrel of a %s with %j ends where it is drawn, also in a fast turn', (id, attachmentIds, end) => {
  holdStill(id, { attachmentIds });
  me.yaw += 0.1;
  hands.update(me, 1.016);
  const gun = node('muzzle').parent as Object3D;
  const [muzzle] = hands.muzzles();
  expect(muzzle?.distanceTo(gun.localToWorld(new V(...end)))).toBeLessThan(0.001);
  expect(shown().position.x).not.toBe(0);
  hands.update(me, 1.033, false);
  expect(hands.muzzles()).toEqual([]);
});

test('a rower has both hands on the oars', () => {
  const { group } = rowboat({ wood: 0, trim: 0 });
  const [helm] = BOAT_TYPES.rowboat.seats;
  const seat = { ...helm, pos: new V(...(helm?.pos ?? [])) };
  Object.assign(me, { state: 'seat', boat: { group }, seat });
  group.position.set(7, 0, 3);
  camera.position.set(7, 1, 1);
  camera.rotation.y = 2;
  hands.update(me, 1);
  camera.updateMatrixWorld();
  expect(root().visible).toBe(true);
  const held = shown()
    .getObjectsByProperty('name', 'hand')
    .map((hand) => new Box3().setFromObject(hand));
  const grips = (['left', 'right'] as const).map((side) =>
    oarsOf({ group })?.handles[side].getWorldPosition(new V()),
  );
  expect(held.map((hand, index) => hand.containsPoint(grips[index] as V))).toEqual([true, true]);
});

test('a gun is drawn where its shots leave from', () => {
  holdStill('rifle');
  const rig = shown().children[0] as Object3D;
  expect(rig.getWorldPosition(new V()).distanceTo(firstPersonGunPose(me).position)).toBeLessThan(1e-9);
});

test('a shotgun is loaded by the hand on its pump', () => {
  holdStill('shotgun');
  const { z } = node('pump').position;
  const pulledAfter = (since: number): number => {
    me.cooldown = 0.9 - since;
    hands.update(me, 1);
    return node('pump').position.z - z;
  };
  expect(pulledAfter(0.375)).toBeCloseTo(0.08);
  expect([pulledAfter(0.1), pulledAfter(0.61)]).toEqual([0, 0]);
});

test('a launcher shows its rocket when there is one', () => {
  holdStill('rpg');
  const isThere = (ammo: number, reloadT: number): boolean => {
    Object.assign(me, { reloadT, heldOverride: { ...me.item, ammo } });
    hands.update(me, 1);
    return node('warhead').visible;
  };
  expect([isThere(1, 0), isThere(0, 0), isThere(0, 2), isThere(0, 1.5)]).toEqual([true, false, false, true]);
});

test('a stone comes up with the hand, leaves it, and the next one follows', () => {
  me.heldOverride = undefined;
  const stone = (cooldown: number, throwAnim = 0): boolean => {
    Object.assign(me, { cooldown, throwAnim });
    hands.update(me, 1);
    return (shown().children.at(-1) as Object3D).visible;
  };
  expect([stone(0.3), stone(0.5, 1), stone(0.1), stone(0.04)]).toEqual([true, false, false, true]);
  stone(0.5, 1);
  hold('radio');
  expect(stone(0.4, 0.5)).toBe(true);
  me.heldOverride = undefined;
  expect(stone(0.3)).toBe(true);
});

test('the tool model follows its mode', () => {
  hold('creatorTool');
  const crystal = (mode: string): number => {
    hands.update(me, 1, true, mode);
    return ((node('tool-crystal') as Mesh).material as MeshStandardMaterial).color.getHex();
  };
  expect(['manipulate', 'terrain', 'none'].map(crystal)).toEqual([0x4da6ff, 0xc279ff, 0x54df86]);
});

describe('an item of a package', () => {
  const sizeOf = (): V => new Box3().setFromObject(shown()).getSize(new V());

  it('falls back to its own mesh when its view is unknown', () => {
    hold('healTool', { view: 'toString', model: 'radio' });
    hands.update(me, 1);
    expect(shown().getObjectByProperty('isMesh', true as never)).toBeDefined();
    hold('rifle', { view: 'own.view', model: 'm4' });
    hands.update(me, 1);
    expect(node('muzzle').position.z).toBe(-0.48);
  });

  it('leaves the hands empty while its model is not loaded', () => {
    const weapon = { emitters: [], scale: 1, hip: [0, 0, 0], ads: [0, 0, 0] };
    WEAPON_MODELS['own.late'] = { url: '', scale: 1, rotation: [0, 0, 0], offset: [0, 0, 0] } as never;
    onTestFinished(() => void delete WEAPON_MODELS['own.late']);
    hold('rifle', { model: 'own.late', weapon });
    hands.update(me, 1);
    expect(shown().children).toEqual([]);
    expect((me.world as CameraTestWorld).problems).toHaveLength(1);
  });

  it('has a view of its own for each authored gun', () => {
    const point = { position: [0, 0, 0], rotation: [0, 0, 0] } as const;
    const weapon = { emitters: [], primaryGrip: point, scale: 1, hip: [0, 0, -1], ads: [0, 0, -1] };
    const take = (id: string, scale: number): V => {
      me.heldOverride = {
        id,
        count: 1,
        ammo: 1,
        def: {
          ...(ITEMS.rifle as GunDefinition),
          weapon: { ...weapon, modelTransform: { scale, rotation: [0, 0, 0], offset: [0, 0, 0] } },
        },
      };
      hands.update(me, 1);
      return sizeOf();
    };
    expect(take('own.large', 3).z).toBeGreaterThan(take('own.small', 1).z + 1);
  });
});

test('the arms wear the sleeves and gloves of their character', () => {
  const color = (name: string) => ((node(name) as Mesh).material as MeshStandardMaterial).color.getHex();
  const sleeves = () => ['long', 'short'].filter((length) => node(`${length} sleeve`).visible);
  holdStill('glock');
  expect([sleeves(), color('hand')]).toEqual([[], 0xd6a273]);
  me.inv.add(makeItem('tshirt'));
  hands.update(me, 1);
  expect(sleeves()).toEqual(['short']);
  for (const id of ['hoodie', 'workGloves']) me.inv.add(makeItem(id));
  holdStill('knife');
  const look = me.inv.look({});
  expect([sleeves(), color('long sleeve'), color('hand')]).toEqual([['long'], look.jacket, look.gloves]);
});

test("the hands have their body's skin, also after a change of bodies", () => {
  for (const skin of [0x6f4530, 0xe3b793]) {
    me.model = { ...me.model, materials: { skin: mat(skin) } } as typeof me.model;
    holdStill('glock');
    expect(((node('hand') as Mesh).material as MeshStandardMaterial).color.getHex()).toBe(skin);
  }
});

test('rendered resources are disposed once', () => {
  holdStill('glock');
  const disposed = vi.fn();
  shown().traverse((part) => {
    if (part instanceof Mesh) part.geometry.addEventListener('dispose', disposed);
  });
  hold('knife');
  hands.update(me, 1);
  expect(disposed).not.toHaveBeenCalled();
  hands.dispose();
  expect(disposed.mock.calls.length).toBeGreaterThan(2);
  expect(camera.children).toEqual([]);
});

test('an authored gun is shown with a hand on each of its grips', () => {
  const at = { position: [0, 0, -0.3], rotation: [0, 0, 0] };
  const gun = (weapon?: object) => ({ ...ITEMS.rifle, weapon }) as GunDefinition;
  expect(createWeaponHands(gun({ primaryGrip: at, secondaryGrip: at })).children).toHaveLength(2);
  const one = createWeaponHands(gun(), { transparent: true });
  expect(one.children).toHaveLength(1);
  expect(one.getObjectByProperty('isMesh', true as never)).toMatchObject({ material: { opacity: 0.65 } });
});
