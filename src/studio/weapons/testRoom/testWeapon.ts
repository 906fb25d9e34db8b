// Puts an authored weapon into the test room's player's hands, through the services that the game uses.
import type { PackModel, WeaponPackData } from '#content/projects/weapons/exportWeapons.ts';
import { assert } from '#core/checks.ts';
import { PackageManager } from '#game/packages/packageManager.ts';
import type { PackageManifest } from '#game/packages/packageManifest.ts';
import type { Controller } from '#game/world/step/controller.ts';
import type { World } from '#game/world/world.ts';
import type { HeldItem } from '#simulation/characters/characterState.ts';
import { weaponTestMode } from '#studio/shared/testRoom/weaponTestMode.ts';

const SPARE_MAGAZINES = 4;

/** Registers and installs a pack in one transaction. */
export function installPreviewWeapons(
  { packages }: World,
  pack: WeaponPackData,
  { modelURL = ({ url }) => url }: { readonly modelURL?: (model: PackModel) => string } = {},
): void {
  assert(packages instanceof PackageManager, 'The test room is not running');
  packages.register({
    ...pack,
    install({ content }) {
      for (const [id, model] of Object.entries(pack.models)) {
        content.weaponModels.add(id, { ...model, url: modelURL(model) });
      }
      for (const [id, item] of Object.entries(pack.items)) content.items.add(id, item);
    },
  } satisfies PackageManifest);
  packages.install(pack.id);
}

/** Gives the player a loaded gun, ready to fire, and as many of its spare magazines as the pockets hold. */
export function equipTestWeapon(
  world: World,
  itemId: string,
  { spareMagazines = SPARE_MAGAZINES } = {},
): HeldItem {
  const { items, equipment } = weaponTestMode(world).game;
  const { player } = world;
  const definition = items.get(itemId);
  const magazine = definition.kind === 'gun' ? definition.magazine : 0;
  assert(
    player && equipment.give(player, itemId, { magazine, reserve: magazine * spareMagazines }),
    'Could not equip the test weapon; its inventory size may be too large for the test player',
  );
  player.cooldown = 0;
  return player.item;
}

/** Returns the player's spare rounds for the held gun afterwards. */
export function addSpareAmmo(world: World, magazines = 2): number {
  const { player } = world;
  const gun = player?.item.def;
  assert(player && gun?.kind === 'gun', 'Hold the test weapon first');
  weaponTestMode(world).game.equipment.carry(player, gun.ammo, gun.magazine * magazines);
  return player.reserveFor(player.item);
}

const overridden = new WeakSet<Controller>();

/**
 * Holds the aim input of the player's current controller while `shouldAim` returns true. Returns false when there is no
 * controller, or it has an override already.
 */
export function keepAimingWhile(world: World, shouldAim: () => boolean): boolean {
  const controller = world.playerController;
  if (!controller || overridden.has(controller)) return false;
  overridden.add(controller);
  const update = controller.update.bind(controller);
  controller.update = (dt) => {
    update(dt);
    if (world.player?.alive && shouldAim()) world.player.input.aim = true;
  };
  return true;
}
