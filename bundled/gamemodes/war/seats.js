// Soldiers make room in their vehicle for a player of their side.
import { flatDistance, V } from '../../js/sdk/index.js';

/** As for free seats, which the game offers: metres beyond the vehicle's radius, and above what is below it. */
const REACH = 3;
const MAX_CLEARANCE = 3;
/** Metres above the ground to the middle of a hull. */
const HULL_HEIGHT = 1.2;
/** The cosine of the largest angle between a player's view and the vehicle. */
const FACING = 0.7;
/** A soldier who has got out keeps so many metres away from the vehicle until it has left, or for so long. */
const ROOM = { metres: 8, seconds: 8 };

/** By soldier: the vehicle that it got out of, and until when it keeps clear of that. */
const displaced = new WeakMap();

/** What F does beside a vehicle that the player faces: it takes the first soldier's seat, the driver's before others. */
export function offerSeat(war, character) {
  const { game, motorPool } = war;
  if (!character.isPlayer || character.state !== 'ground') return undefined;
  const vehicle = motorPool.slots
    .map((slot) => slot.vehicle)
    .find((one) => one && isOffered(game, one, character));
  const seat = vehicle?.seats.find(({ occupant }) => !occupant?.isPlayer);
  // The game itself offers a free seat.
  if (!seat?.occupant || !canMakeRoom(vehicle)) return undefined;
  return {
    label: `Get in: ${vehicle.def.name} (${seat.def.name})`,
    run() {
      const soldier = seat.occupant;
      if (!vehicle.switchSeat(soldier) && game.vehicles.exit(soldier))
        displaced.set(soldier, { vehicle, until: war.time + ROOM.seconds });
      vehicle.enter(character, seat);
    },
  };
}

const canMakeRoom = (vehicle) => vehicle.freeSeat() !== undefined || vehicle.canExit();

function isOffered({ actors, combat }, vehicle, character) {
  if (flatDistance(vehicle.pos, character.pos) > vehicle.def.radius + REACH) return false;
  if (vehicle.team !== character.team || !vehicle.admits(character) || vehicle.clearance() > MAX_CLEARANCE)
    return false;
  const eye = actors.eye(character);
  const view = actors.direction(character);
  const toHull = new V(0, HULL_HEIGHT, 0).add(vehicle.pos).sub(eye);
  const distance = toHull.length();
  // Doors come first.
  return toHull.dot(view) > FACING * distance && !combat.trace(eye, view, distance).blocked;
}

/** Otherwise a soldier would run ahead of the vehicle, since both are heading for the front. */
export const keepClear = (war) => ({
  id: 'war.keep-clear',
  score({ actor, position }) {
    const { vehicle, until } = displaced.get(actor) ?? {};
    return war.time < until && flatDistance(position, vehicle.pos) < 2 * ROOM.metres ? 90 : 0;
  },
  run(agent) {
    const { pos } = displaced.get(agent.actor).vehicle;
    const away = agent.position.sub(pos).setY(0);
    if (away.length() < ROOM.metres) agent.moveTo(away.setLength(ROOM.metres).add(pos), { sprint: true });
    else agent.idleLook();
  },
});
