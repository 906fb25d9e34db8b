// Furniture and cover of the boathouse in the park.
import type { DrawModel } from '../modelKit.ts';
import { boatOnTrailer, logPile, playhouse } from './boathouse/park.ts';
import { flowerBox, gable, hedge } from './boathouse/roof.ts';
import { boatRack, gearWall, hangingCanoe, ticketDesk } from './boathouse/room.ts';

/**
 * Holds the drawing functions without calling them, so nothing is drawn until a caller passes a
 * shape. The keys are typed as plain strings, so the compiler accepts a misspelt name in a lookup.
 */
export const BOATHOUSE: Readonly<Record<string, DrawModel>> = {
  'boathouse-rack': boatRack,
  'boathouse-tickets': ticketDesk,
  'boathouse-gear': gearWall,
  'boathouse-canoe': hangingCanoe,
  'boathouse-gable': gable,
  'boathouse-flowers': flowerBox,
  'boathouse-hedge': hedge,
  'boathouse-trailer': boatOnTrailer,
  'boathouse-logs': logPile,
  'boathouse-playhouse': playhouse,
};
