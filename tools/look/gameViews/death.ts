// A character's fall, frame by frame.
import { gameView } from '../gameView.ts';

/**
 * One picture alive, six from `INTERVALS` and one of the bag fill two rows of four.
 */
const SHEET = { columns: 4, size: [480, 320] } as const;
/** Seconds between the pictures. */
const INTERVALS = [0.02, 0.25, 0.25, 0.25, 0.3, 2.5];

/**
 * Both views run the same fall; the flag only decides whether the view is cycled once before it.
 */
const ownFall = (name: string, isThirdPerson: boolean) =>
  gameView(name, SHEET, async (game, capture) => {
    await game.evaluate(({ world, player, equip, services }, cycles) => {
      services.equipment.outfit(player, 'civilian');
      equip(player, 'rifle');
      if (cycles) world.view.cycle();
    }, isThirdPerson);
    await game.step(1);
    await capture('alive');
    await game.evaluate(({ player, V }) => {
      // Far more damage than the player survives, with a direction and a strength for the push on
      // the body.
      player.damage(1000, player.eyeWorld(new V()), undefined, new V(0.5, 0, 1), 9);
    });
    for (const seconds of INTERVALS) {
      await game.step(seconds);
      // The caption gives the time since the previous picture, not since death: `+2.5 s` is taken
      // 3.57 seconds after the hit.
      await capture(`+${seconds} s`);
    }
    // The bag is made only if the fall has left a corpse to turn into one.
    await game.evaluate(({ world, player }) => player.corpse && world.corpses.toBag(player.corpse));
    await game.step();
    await capture('loot bag');
  });

export default [
  ownFall('fall-first-person', false),
  ownFall('fall-third-person', true),
  gameView('fall-others', { columns: 3, size: [640, 400] }, async (game, capture) => {
    // One fixed camera for all pictures of the fall, so that they can be compared frame by frame.
    const camera = { from: [3.4, 1.7, -3.6], to: [0, 0.5, -7], fov: 50 } as const;
    await game.evaluate(({ spawn }) => {
      // The three victims differ in stance: crouching, standing and prone.
      spawn(-1.6, -6, Math.PI).input.crouch = true;
      spawn(0, -6, Math.PI);
      spawn(1.6, -6, Math.PI).input.prone = true;
    });
    await game.step(1.5);
    await capture('alive', camera);
    await game.evaluate(({ world, V }) => {
      for (const [n, victim] of world.characters.filter(({ isPlayer }) => !isPlayer).entries()) {
        // Each victim is pushed differently: for n = 0, 1 and 2 the sideways part is -1, 0 and 1
        // and the strength 30, 18 and 6.
        victim.damage(1000, victim.eyeWorld(new V()), undefined, new V(n - 1, 0, -1), 30 - n * 12);
      }
    });
    for (const seconds of INTERVALS) {
      await game.step(seconds);
      await capture(`+${seconds} s`, camera);
    }
    await capture('from the side', { from: [-3.6, 0.6, -7], to: [0, 0.1, -7], fov: 45 });
    await game.evaluate(({ player, V }) => {
      // Moves the player beside the bodies and turns the eyes down to them, because the last
      // picture is taken from the player's own view.
      player.placeOnGround(new V(0, 0, -5.2));
      player.faceToward(new V(0, 0.2, -7));
    });
    await game.step(0.2);
    await capture('searching');
  }),
  gameView('fall-one-spot', { columns: 3, size: [640, 400] }, async (game, capture) => {
    // Each row of the sheet is one delay between the two deaths, each column one yaw of the second
    // character.
    for (const seconds of [0, 2]) {
      for (const yaw of [0, 1.6, 3.1]) {
        await game.evaluate(({ spawn }) => spawn(0, -6, 0).die());
        await game.step(seconds);
        // The second character dies 5 cm from the first, so the two bodies have to share the spot.
        await game.evaluate(({ spawn }, turn) => spawn(0.05, -6, turn).die(), yaw);
        await game.step(4);
        await capture(`${yaw} rad, ${seconds} s later`, { from: [1.6, 2, -3.9], to: [0, 0.1, -6], fov: 50 });
        await game.evaluate(({ world }) => {
          // Clears the pair, so that each picture shows two bodies and not those of earlier
          // rounds.
          for (const corpse of world.corpses.all()) world.corpses.remove(corpse);
        });
      }
    }
  }),
];
