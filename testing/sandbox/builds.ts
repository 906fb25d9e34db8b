// Two things that players build, step by step, for any kind of input: intents, a server's client, a browser.
import { QUARTER_TURN } from '#core/math.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { ConstructionAction } from '#game/sandbox/construction/constructionSettings.ts';
import type { World } from '#game/world/world.ts';

type Done = void | Promise<void>;

/** A player of the bundled sandbox mode, standing at the origin of the flat map. */
export interface SandboxPlayer {
  /** Selects a spawn entry, with the tool gun in its spawn mode. An addon's needs its label, to find it in the menu. */
  select(entryId: string, label?: string): Done;
  /** Selects an action, with the tool gun in its gravity mode. */
  choose(action: ConstructionAction, axis?: 'x'): Done;
  aim(point: Vector3Tuple): Done;
  click(): Done;
  /** Moves the mouse while holding the rotate key. */
  rotate(dx: number, dy: number): Done;
  interact(): Done;
  walk(seconds: number): Done;
  /** Puts the player on the ground there. */
  standAt(x: number, z: number): Done;
  wait(seconds: number): Done;
  survey(): Survey | Promise<Survey>;
}

export type Survey = ReturnType<typeof surveyWorld>;

/** What exists in a world. Also runs in a page, so it uses no imported value. */
export function surveyWorld({ world }: { readonly world: World }) {
  const { physics, objects, scene, characters, vehicles, pickups } = world;
  let nodes = 0;
  scene.traverse((node) => {
    // The batch of a prop type stays once it exists; all its props are counted instead, not only those in view.
    if (node.parent && 'instanceMatrix' in node.parent) return;
    nodes += 'instanceMatrix' in node ? Number((node as { count?: number }).count) : 1;
  });
  return {
    props: (physics?.props ?? []).map(({ body }): Vector3Tuple => {
      const { x, y, z } = body.translation();
      return [x, y, z];
    }),
    objects: objects.all().map((handle) => {
      const { position, rotation, on, definition } = objects.inspect(handle);
      const { x, y, z } = objects.require(handle).body?.angvel() ?? { x: 0, y: 0, z: 0 };
      return { label: definition.label, position, yaw: rotation[1], on, spin: Math.hypot(x, y, z) };
    }),
    counts: {
      nodes,
      bodies: physics?.rw.bodies.len(),
      colliders: physics?.rw.colliders.len(),
      joints: physics?.rw.impulseJoints.len(),
      jointRecords: (physics?.constructionJoints.size ?? 0) + objects.joints.size,
      links: objects.links.size,
      characters: characters.length,
      vehicles: vehicles.length,
      piles: pickups.list.length,
    },
  };
}

export async function clickAt(player: SandboxPlayer, point: Vector3Tuple | undefined): Promise<void> {
  if (!point) throw new Error('There is nothing to click at');
  await player.aim(point);
  await player.click();
}

/** Turns points by quarter turns to the left about the origin. */
export function quarterTurns(turns: number): (point: Vector3Tuple) => Vector3Tuple {
  const [sin, cos] = [Math.round(Math.sin(turns * QUARTER_TURN)), Math.round(Math.cos(turns * QUARTER_TURN))];
  return ([x, y, z]) => [x * cos + z * sin, y, z * cos - x * sin];
}

const CART_Z = 3.5;
const WHEEL = { label: 'Wheel', half: 0.12 };
const WHEELS = [0.55, -0.55].flatMap((z) => [-1, 1].map((x): Vector3Tuple => [x, 0, CART_Z + z]));

/**
 * Spawns a pallet and four wheels in a row ahead, assembles them behind the player, and leaves the cart on its wheels. The
 * player looks to the north, or by quarter turns further to the left.
 */
export async function buildCart(player: SandboxPlayer, turns = 0): Promise<void> {
  const turn = quarterTurns(turns);
  const click = (point: Vector3Tuple): Promise<void> => clickAt(player, turn(point));
  const row = [-2, -3.4, -4.6, -5.8, -7].map((z): Vector3Tuple => [0, 0, z]);
  const [first = [0, 0, 0], ...others] = row;
  await player.select('prop:pallet');
  await click(first);
  await player.select('object:fixtures.wheel', WHEEL.label);
  for (const spot of others) await click(spot);
  await player.wait(0.5);
  const wheels = async (): Promise<Vector3Tuple[]> => {
    const { objects } = await player.survey();
    return objects.filter(({ label }) => label === WHEEL.label).map(({ position }) => position);
  };
  // The wheels' tops show above those in front.
  const parts = async (): Promise<Vector3Tuple[]> => [
    ...(await player.survey()).props,
    ...(await wheels()).map(([x, y, z]): Vector3Tuple => [x, y + 0.3, z]),
  ];
  await player.choose('freeze');
  for (const part of await parts()) await clickAt(player, part);

  await player.choose('grab');
  for (const [n, part] of (await parts()).entries()) {
    await clickAt(player, part);
    await click(WHEELS[n - 1] ?? [0, 0, CART_Z]);
  }

  await player.choose('hinge', 'x');
  const [pallet] = await parts();
  const hubs = (await wheels())
    .map(quarterTurns(-turns))
    .map(([x, y, z]): Vector3Tuple => [x - Math.sign(x) * WHEEL.half, y, z]);
  for (const hub of hubs) {
    await clickAt(player, pallet);
    await click(hub);
  }

  // The frozen pallet holds the wheels in place until last.
  await player.choose('unfreeze');
  for (const hub of hubs) await click(hub);
  await clickAt(player, pallet);
  await player.wait(1);
}

/** Walks into the cart. Returns how far it rolled, the pallet's height, and each wheel's spin in rad/s. */
export async function pushCart(player: SandboxPlayer) {
  const [before = [0, 0, 0]] = (await player.survey()).props;
  await player.aim([before[0], 1.6, before[2]]);
  await player.walk(1.2);
  const { props, objects } = await player.survey();
  const [after = before] = props;
  return {
    metres: Math.hypot(after[0] - before[0], after[2] - before[2]),
    height: after[1],
    spins: objects.filter(({ label }) => label === WHEEL.label).map(({ spin }) => spin),
  };
}

/** Spawns a switch and a lamp, and wires them. Leaves the player looking at the switch. */
export async function wireLamp(player: SandboxPlayer): Promise<void> {
  await player.select('object:engine.button');
  await clickAt(player, [-1.2, 0, 0]);
  await player.select('object:engine.lamp');
  await clickAt(player, [3, 0, 0]);
  await player.wait(0.5);
  await player.choose('wire');
  const { objects } = await player.survey();
  for (const { position } of objects) await clickAt(player, position);
  await player.aim(objects[0]?.position ?? [0, 0, 0]);
}
