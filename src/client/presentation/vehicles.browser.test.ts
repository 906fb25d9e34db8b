import { expect, test } from 'vitest';
import { openGame } from '#testing/browser/openGame.ts';

test('the window loads the bundled vehicles, and shows crew only on seats that the model marks', async () => {
  const game = await openGame();
  await game.play();
  await game.evaluate(({ world, player, spawn, V }) => {
    world.addVehicle('brisco-truck.truck', player.team, 0, new V(10, 0.3, 0), 1);
    world.addVehicle('jet', 'neutral', 0, new V(-20, 0.3, 0));
    const [truck, jet] = world.vehicles;
    truck?.enter(player);
    truck?.enter(spawn(0, 5));
    jet?.enter(spawn(0, 6));
  });
  await game.step(1);
  const crew = await game.evaluate(({ world, V }) =>
    world.vehicles.flatMap((vehicle) =>
      vehicle.crew.map(({ model: { group } }) =>
        group.visible ? Math.round(vehicle.toLocal(group.position, new V()).x * 100) : 'hidden',
      ),
    ),
  );
  expect(crew).toEqual([-42, 42, 'hidden']);
});
