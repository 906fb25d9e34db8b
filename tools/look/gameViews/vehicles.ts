// Every vehicle and boat with its crew, in the real window.
import type { Game } from '#testing/browser/openGame.ts';
import { COAST } from '../coast.ts';
import { gameView } from '../gameView.ts';

/** Parks one crewed vehicle of each type on land and each boat at sea; returns where they are. */
const parkAll = (game: Game) =>
  game.evaluate(({ world, spawn, equip, V }) => {
    world.daylight.start(13);
    return world.vehicleDefinitions.list().map((id, index) => {
      const { kind } = world.vehicleDefinitions.get(id);
      const [x, z] =
        kind === 'boat' ? [index * 8 - 50, 54] : [(index % 5) * 24 - 48, Math.floor(index / 5) * 30 - 45];
      // Makes a new armed character per call, since each seat needs its own. Where it spawns does
      // not matter, as it is seated straight away.
      const crew = () => {
        const character = spawn(0, 5);
        equip(character, 'rifle');
        return character;
      };
      if (kind === 'boat') {
        const boat = world.addBoat(id, { wood: 0x89664c, trim: 0xc6baa1 }, x, z);
        for (const seat of boat.seats) {
          const character = crew();
          character.board(boat, seat.standSpot);
          character.sit(seat);
          character.yaw = Math.PI;
        }
      } else {
        world.addVehicle(id, 'neutral', 0x3d6fb3, new V(x, 2.3, z));
        // The vehicle just added is taken from the end of the list, so nothing else may be added
        // in between.
        const vehicle = world.vehicles.at(-1);
        for (const seat of vehicle?.seats ?? [])
          vehicle?.enter(Object.assign(crew(), { yaw: Math.PI + 0.3 }), seat);
      }
      return { id, kind, x, z };
    });
  });

const options: Parameters<typeof gameView>[1] = {
  columns: 4,
  size: [480, 320],
  mapData: COAST,
};

export default gameView('vehicle-crews', options, async (game, capture) => {
  const parked = await parkAll(game);
  // Two seconds for the vehicles, which are placed at height 2.3, to come to rest before the first
  // picture.
  await game.step(2);
  // The camera stands off towards -x and +z and looks slightly down. For a car at x = 0, z = 0 it
  // is at [-7, 5.5, 5.6], aimed at [0, 3.3, 0].
  const show = (label: string, { kind, x, z }: (typeof parked)[number]) => {
    const distance = kind === 'car' ? 7 : kind === 'boat' ? 8 : 12;
    const height = kind === 'boat' ? 0.4 : 3.3;
    return capture(label, {
      from: [x - distance, height + 2.2, z + distance * 0.8],
      to: [x, height, z],
      fov: 32,
    });
  };
  for (const vehicle of parked) await show(vehicle.id, vehicle);
  await game.evaluate(({ world }) => {
    for (const vehicle of world.vehicles) if (/^(tank|brisco)/.test(vehicle.typeId)) vehicle.destroy();
  });
  await game.step(3);
  // Wrecks are framed at the spot where the vehicle was parked, not where the wreck has come to
  // lie.
  for (const vehicle of parked)
    if (/^(tank|brisco)/.test(vehicle.id)) await show(`${vehicle.id}, wrecked`, vehicle);
});
