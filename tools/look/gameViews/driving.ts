// Every vehicle type at rest on its suspension, and the view from each of its seats.
import { COAST } from '../coast.ts';
import { gameView } from '../gameView.ts';

/**
 * The coast serves both kinds: vehicles stand on the land at y = 2, and boats float at z = 54,
 * past the drop at z = 40.
 */
export default gameView(
  'driving',
  { columns: 6, size: [400, 225], mapData: COAST },
  async (game, capture) => {
    // Only ids and a flag leave the page, as plain data that Node can loop over.
    const types = await game.evaluate(({ world: { vehicleDefinitions } }) =>
      vehicleDefinitions.list().map((id) => ({ id, isBoat: vehicleDefinitions.get(id).kind === 'boat' })),
    );
    for (const { id: type } of types.filter(({ isBoat }) => !isBoat)) {
      // Clears the vehicles of the previous round and adds one of this type. The result is its
      // number of seats, or 0 without a player, which skips the seat loop below.
      const seats = await game.page.evaluate((id) => {
        const { world } = __qv;
        for (const vehicle of world.vehicles) vehicle.dispose();
        // Off the terrain grid: the software renderer misdraws triangles with a vertex exactly in the camera plane.
        const origin = world.player?.pos.clone().set(0.3, 2, 0.3);
        // Moves the player away from where the vehicle appears. `origin` is a clone, so this does
        // not shift it.
        world.player?.placeOnGround({ x: -12, y: 2, z: -12 });
        return origin ? world.addVehicle(id, world.player?.team ?? '', 0x3d6fb3, origin).seats.length : 0;
      }, type);
      // Gives the suspension time to settle before the picture from outside.
      await game.step(1.5);
      await capture(type, { from: [9, 2.7, 5], to: [0, 3, 0], fov: 45 });
      await game.evaluate(({ world, player }) => {
        player.yaw = Math.PI;
        // The earlier vehicles are gone, so the last in the list is the one just added.
        world.vehicles.at(-1)?.enter(player);
      });
      // The switch follows the picture, so `seat 0` is the seat that `enter` gave. The number
      // counts switches made since then.
      for (let seat = 0; seat < seats; seat++) {
        await game.step(0.3);
        await capture(`seat ${seat}`);
        await game.evaluate(({ player }) => void player.vehicle?.switchSeat(player));
      }
    }
    for (const { id: type } of types.filter(({ isBoat }) => isBoat)) {
      await game.page.evaluate((id) => {
        const { world } = __qv;
        const { player } = world;
        player?.placeOnGround({ x: -12, y: 2, z: -12 });
        // Takes away land vehicles too, because the last one of the first loop is still there.
        for (const craft of [...world.vehicles, ...world.boats]) craft.dispose();
        const boat = world.addBoat(id, { wood: 0x89664c, trim: 0xc6baa1 }, 0.3, 54);
        // A boat without a helm is still pictured, but from where the player stands on land.
        if (!player || !boat.helm) return;
        // The player boards at the helm's standing spot first and only then sits down.
        player.board(boat, boat.helm.standSpot);
        player.sit(boat.helm);
        player.yaw = Math.PI;
      }, type);
      await game.step(1);
      await capture(`${type}, helm`);
    }
  },
);
