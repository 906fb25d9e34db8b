// Furniture and cover of the beach bar.
import type { DrawModel } from '../modelKit.ts';
import { bar, hatchBar } from './beachBar/bar.ts';
import { boardRack, leaningBoards } from './beachBar/boards.ts';
import { rescueGear } from './beachBar/lifeguards.ts';
import { roof } from './beachBar/roof.ts';
import { sunSeats } from './beachBar/seats.ts';
import { driftwood, sandbags, upturnedBoat } from './beachBar/shore.ts';

export const BEACH_BAR: Readonly<Record<string, DrawModel>> = {
  'beach-bar': bar,
  'beach-hatch': hatchBar,
  'beach-surfboards': leaningBoards,
  'beach-rack': boardRack,
  'beach-rescue': rescueGear,
  'beach-seats': sunSeats,
  'beach-boat': upturnedBoat,
  'beach-sandbags': sandbags,
  'beach-driftwood': driftwood,
  'beach-roof': roof,
};
