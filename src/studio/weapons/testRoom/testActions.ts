import { Pencil, Play } from 'lucide';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import { weaponTestMode } from '#studio/shared/testRoom/weaponTestMode.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { addSpareAmmo } from './testWeapon.ts';
import type { WeaponTestRoom } from './weaponTestRoom.ts';

/** Returns what happened. */
function reload(player: Character): string {
  const { item } = player;
  if (player.reload()) return 'Reloading from spare ammo.';
  if (item.def.kind !== 'gun') return 'Hold the test weapon first';
  if ((item.ammo ?? 0) >= item.def.magazine) return 'Magazine is already full.';
  return player.reserveFor(item) === 0 ? 'No spare ammo left. Choose Add spare ammo.' : 'Already reloading.';
}

function refill(world: StudioWorld, { item: { def } }: Character): string {
  const spare = addSpareAmmo(world);
  return `Added two magazines of ${def.kind === 'gun' ? def.ammo : ''} to your pockets: ${spare} spare.`;
}

/** Entering and leaving the room, and what its tool bar does. */
export function testActions({ page }: WeaponWorkshop, testRoom: WeaponTestRoom): ActionTable {
  const inRoom = (run: (world: StudioWorld, player: Character) => unknown) => (): void => {
    const { world } = testRoom;
    if (!world?.player) return;
    run(world, world.player);
    page.forgetFailure();
  };
  return {
    ...whileEditing(testRoom.session, {
      test: { label: 'Enter test room (play as the player)', icon: Play, run: () => testRoom.enter() },
    }),
    stop: { label: 'Return to editing', icon: Pencil, keys: ['Esc'], run: () => testRoom.leave() },
    shoot: { label: 'Fire', run: inRoom(({ mode }, player) => mode.game.combat.fireWeapon(player)) },
    reload: { label: 'Reload', keys: ['R'], run: inRoom((_world, player) => page.note(reload(player))) },
    refill: { label: 'Add ammo', run: inRoom((world, player) => page.note(refill(world, player))) },
    view: { label: 'FPS / TPS', run: inRoom(({ view }) => view.cycle()) },
    'reset-dummy': {
      label: 'Reset dummy',
      run: inRoom((world) => {
        weaponTestMode(world).resetDummy(testRoom.dummyDistance);
        page.note('Dummy reset.');
      }),
    },
  };
}
