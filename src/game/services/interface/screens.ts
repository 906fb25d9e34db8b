import { isRecord } from '#core/plainData.ts';
import type { Participant } from '#game/world/participant.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** Screens shown over a player's game: a shop, a class picker, an inventory. */
export interface ScreenServices {
  /** Asks the participant's client to open a screen: "inventory", "spawnMenu", or one of the mode's HUD. */
  open(participant: Participant, id: string, args?: Readonly<Record<string, unknown>>): void;
  close(participant: Participant, id: string): void;
  /** Releases the participant's held input and closes their open screens. */
  reset(participant: Participant): void;
  /** Whether the participant is the local viewer. */
  isViewer(participant: Participant): boolean;
}

const SCREEN = /^[a-z][\w-]*(\.[\w-]+)*$/i;
const MAX_ID_LENGTH = 96;

export function createScreenServices({ world, active }: ServiceContext): ScreenServices {
  const check = (participant: Participant, id: string): void => {
    active();
    if (!world.participants.includes(participant)) throw new Error('Unknown participant');
    if (typeof id !== 'string' || id.length > MAX_ID_LENGTH || !SCREEN.test(id)) {
      throw new Error('Invalid screen ID');
    }
  };
  return Object.freeze<ScreenServices>({
    open(participant, id, args = {}) {
      check(participant, id);
      if (!isRecord(args)) throw new Error('Screen arguments must be a record');
      if (Object.hasOwn(args, 'action')) throw new Error('"action" is reserved in screen arguments');
      world.openScreen(participant, id, args);
    },
    close(participant, id) {
      check(participant, id);
      world.openScreen(participant, id, { action: 'close' });
    },
    reset(participant) {
      check(participant, 'engine.reset');
      participant.controller?.clearInput?.();
      world.openScreen(participant, 'engine.reset');
    },
    isViewer(participant) {
      active();
      return participant !== undefined && participant === world.viewer;
    },
  });
}
