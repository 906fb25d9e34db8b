import { ArrowLeft, Play } from 'lucide';
import type { ActionTable } from '#studio/shared/page/studioPage.ts';
import { whileEditing } from '#studio/shared/testRoom/whileEditing.ts';
import type { VehicleWorkshop } from '../vehicleWorkshop.ts';
import { NOT_TESTABLE, type VehicleTestRoom } from './vehicleTestRoom.ts';

/** Entering and leaving the test area, and what its tool bar does. */
export function testActions(workshop: VehicleWorkshop, testRoom: VehicleTestRoom): ActionTable {
  const { session } = testRoom;
  const why = () => !session.running && 'Enter the test area first';
  return {
    ...whileEditing(session, {
      test: {
        label: 'Enter test area',
        icon: Play,
        why: () => !workshop.report?.ok && NOT_TESTABLE,
        run: () => testRoom.enter(),
      },
    }),
    stop: { label: 'Return to editing', icon: ArrowLeft, why, run: () => testRoom.leave() },
    'reset-test': { label: 'Reset vehicle', why, run: () => testRoom.reset() },
    'enter-test': { label: 'Enter vehicle', why, run: () => testRoom.board() },
    'respawn-player': {
      label: 'Respawn player',
      why: () => session.respawnState() !== 'ready' && 'Wait until the player may continue',
      run: () => session.respawn(),
    },
  };
}
