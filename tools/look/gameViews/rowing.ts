// The stock rowboat's oars: laid in the boat, at rest in the rower's hands, and through one stroke.
import { COAST } from '../coast.ts';
import { gameView } from '../gameView.ts';

export default gameView('rowing', { columns: 3, size: [640, 400], mapData: COAST }, async (game, capture) => {
  await game.evaluate(({ world }) => {
    world.daylight.start(13);
    world.addBoat('rowboat', { wood: 0x89664c, trim: 0xc6baa1 }, 0, 54);
  });
  const show = async (label: string, aside = 4, up = 2.5, ahead = 3) => {
    const [x, y, z] = await game.evaluate(({ world }) => world.boats[0]?.pos.toArray() ?? [0, 0, 0]);
    await capture(label, { from: [x + aside, y + up, z + ahead], to: [x, y + 0.9, z - 1.4], fov: 50 });
  };
  await game.step(1);
  await show('nobody at the helm');
  await game.evaluate(({ world, spawn }) => {
    const [boat] = world.boats;
    const rower = spawn(0, 5);
    if (!boat?.helm) return;
    rower.board(boat, boat.helm.standSpot);
    rower.sit(boat.helm);
  });
  await game.step(1);
  await show('at rest');
  await game.evaluate(({ world }) => {
    const rower = world.boats[0]?.driver;
    if (rower) rower.input.moveY = 1;
  });
  await game.step(1);
  for (let n = 0; n < 3; n++) {
    await game.step(0.35);
    await show(`rowing ${n}`);
  }
  await show('from the front', 0, 1.8, 2.5);
  await game.evaluate(({ world, player }) => {
    const [boat] = world.boats;
    if (!boat?.helm) return;
    boat.driver?.placeOnGround({ x: 0, y: 2, z: 5 });
    player.board(boat, boat.helm.standSpot);
    player.sit(boat.helm);
  });
  await game.hold('KeyW', 1.5);
  await capture('in first person');
  await game.evaluate(({ player }) => {
    player.pitch = -0.7;
  });
  await game.hold('KeyW', 0.3);
  await capture('looking down');
});
