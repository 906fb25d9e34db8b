import { expect, it, onTestFinished } from 'vitest';
import { weaponPackage } from '#content/projects/weapons/exportWeapons.ts';
import { newWeaponProject } from '#content/projects/weapons/newWeapon.ts';
import { ITEMS } from '#content/stock/items.ts';
import { createFromDefinition } from '#game/createWorld.ts';
import { documentMapDefinition } from '#simulation/map/document/documentMapDefinition.ts';
import {
  registerWeaponTestMode,
  WEAPON_TEST_MODE,
  weaponTestMode,
  weaponTestRoomDocument,
} from '#studio/shared/testRoom/weaponTestMode.ts';
import { weaponTestStatus, weaponTestStatusText } from './testStatus.ts';
import { addSpareAmmo, equipTestWeapon, installPreviewWeapons, keepAimingWhile } from './testWeapon.ts';

async function openRoom() {
  registerWeaponTestMode();
  const world = await createFromDefinition(documentMapDefinition(weaponTestRoomDocument()), { seed: 1 });
  onTestFinished(() => world.dispose());
  world.reset({ mode: WEAPON_TEST_MODE });
  world.state = 'play';
  const step = (seconds: number) => {
    for (let time = 0; time < seconds; time += 0.05) world.simulate(0.05);
  };
  return {
    world,
    mode: weaponTestMode(world),
    step,
    text: () => weaponTestStatusText(weaponTestStatus(world)),
  };
}

it('keeps one dummy, 3 to 25 metres down the range', async () => {
  const { world, mode } = await openRoom();
  expect(mode.dummy?.pos.toArray()).toEqual([0, 2, -4]);
  expect([1, 100, 0, 'far'].map((distance) => mode.resetDummy(distance).pos.z)).toEqual([3, -19, -4, -4]);
  expect(world.characters).toHaveLength(2);
});

it('equips a pack’s gun, which aims, hits the dummy and takes spare rounds', async () => {
  const { world, mode, step, text } = await openRoom();
  expect(() => addSpareAmmo(world)).toThrow('Hold the test weapon first');
  installPreviewWeapons(world, weaponPackage(newWeaponProject(ITEMS)));
  equipTestWeapon(world, 'my-weapons.pistol');
  expect(text()).toBe('Custom Glock | 15/15 loaded, 60 spare | hip | dummy 100 HP');
  expect([keepAimingWhile(world, () => true), keepAimingWhile(world, () => false)]).toEqual([true, false]);
  step(1);
  expect(world.player && mode.game.combat.fireWeapon(world.player)).toBe(true);
  expect(addSpareAmmo(world)).toBe(90);
  expect(text()).toMatch(/14\/15 loaded, 90 spare \| aiming \| dummy \d\d? HP$/);
});

it('brings a dead player back to the spawn, dressed', async () => {
  const { world, mode, step } = await openRoom();
  const first = world.player;
  if (first) mode.game.vitals.damage(first, 1000);
  step(1.2);
  const { death } = mode.game;
  if (world.viewer) death.continue(world.viewer, death.state(world.viewer)?.id ?? '');
  expect(world.player).toMatchObject({ alive: true, pos: { x: 0, z: 6 }, yaw: 0 });
  expect(world.player?.inv.has('daypack')).toBe(true);
});
