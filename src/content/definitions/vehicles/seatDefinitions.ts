import { assert } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { checkNumber, checkVector, type Fields, isListOf } from './fieldChecks.ts';

const BAD_SEATS = 'A vehicle needs 1–32 seats';

export function seatDefinitions(value: unknown, isBoat: boolean): Fields[] {
  assert(isListOf(value, 1, 32) && value.every(isRecord), BAD_SEATS);
  return value.map(isBoat ? boatSeat : vehicleSeat);
}

function vehicleSeat(seat: Fields, index: number): Fields {
  const weapons = seat.weapons ?? [];
  assert(Array.isArray(weapons), `Unknown mounted weapon: ${JSON.stringify(weapons)}`);
  return {
    ...seat,
    name: seat.name || `Seat ${index + 1}`,
    role: seat.role || (index === 0 ? 'driver' : 'passenger'),
    weapons,
    camera: { dist: 6, height: 2, ...fieldsOf(seat.camera) },
  };
}

const boatSeat = (seat: Fields): Fields => ({
  ...seat,
  pos: checkVector(seat.pos, 'boat seat'),
  standSpot: checkVector(seat.standSpot, 'boat boarding point'),
  eye: checkNumber(seat.eye ?? 1, 'seat eye', 0, 10),
  helm: Boolean(seat.helm),
});
