import { ArrowLeft, Play } from 'lucide';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';
import { MODEL_ISSUES, type NpcTestRoom } from './npcTestRoom.ts';

const LETHAL_DAMAGE = 100_000;

/** Entering and leaving the room, and what its tool bar does. */
export function testActions(workshop: NpcWorkshop, testRoom: NpcTestRoom): ActionTable {
  const { session } = testRoom;
  const inRoom = (label: string, run: (world: StudioWorld) => void): Action => ({
    label,
    why: () => !session.running && 'Enter the test room first',
    run: () => session.runtime && run(session.runtime.world),
  });
  return {
    test: {
      label: 'Enter test room',
      icon: Play,
      why: () => (session.running ? 'The test room is running' : !workshop.inspection?.ok && MODEL_ISSUES),
      run: () => testRoom.enter(),
    },
    stop: {
      ...inRoom('Return to editing', () => testRoom.leave()),
      icon: ArrowLeft,
    },
    'reset-test': inRoom('Reset NPC', (world) => testRoom.spawnNpc(world)),
    'damage-test': inRoom('Damage 25', (world) => testRoom.damageNpc(world, 25)),
    'kill-test': inRoom('Test death', (world) => testRoom.damageNpc(world, LETHAL_DAMAGE)),
    'respawn-player': {
      label: 'Respawn player',
      why: () => session.respawnState() !== 'ready' && 'The player cannot respawn yet',
      run: () => testRoom.respawnPlayer(),
    },
  };
}
