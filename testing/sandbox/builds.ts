// Two things that players build, step by step, for any kind of input: intents, a server's client, a browser.
import type { Vector3Tuple } from '#core/vector.ts';
import type { ConstructionAction } from '#game/sandbox/construction/constructionSettings.ts';
import type { World } from '#game/world/world.ts';

type Done = void | Promise<void>;

/** A player of the bundled sandbox mode, standing at the origin of the flat map. */
export interface SandboxPlayer {
  /** Selects a spawn entry, with the tool gun in its spawn mode. */
  select(entryId: string): Done;
  /** Selects an action, with the tool gun in its gravity mode. */
  choose(action: ConstructionAction, axis?: 'x'): Done;
  aim(point: Vector3Tuple): Done;
  click(): Done;
  /** Moves the mouse while holding the rotate key. */
  rotate(dx: number, dy: number): Done;
  interact(): Done;
  walk(seconds: number): Done;
  wait(seconds: number): Done;
  survey(): Survey | Promise<Survey>;
}

export type Survey = ReturnType<typeof surveyWorld>;

/** What exists in a world. Also runs in a page, so it uses no imported value. */
export function surveyWorld({ world }: { readonly world: World }) {
  const { physics, objects, scene, characters, vehicles, pickups } = world;
  let nodes = 0;
  scene.traverse((node) => {
    // A prop type's instanced mesh stays once it exists; its instances are counted instead.
    nodes += 'isInstancedMesh' in node ? Number((node as { count?: number }).count) : 1;
  });
  return {
    props: (physics?.props ?? []).map(({ body }): Vector3Tuple => {
      const { x, y, z } = body.translation();
      return [x, y, z];
    }),
    spins: (physics?.props ?? []).map(({ body }) => body.angvel().x),
    objects: objects.all().map((handle) => {
      const { position, on } = objects.inspect(handle);
      return { position, on };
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

const CART_Z = 3.5;
const WHEELS = [0.45, -0.45].flatMap((z) => [-1, 1].map((x): Vector3Tuple => [x, 0, CART_Z + z]));
const HALF_TIRE_WIDTH = 0.13;
/** The mouse movement that turns something by a right angle. */
const QUARTER_TURN_PIXELS = 157;

/** Spawns a pallet and four tires ahead, assembles them behind the player, and leaves the cart on its wheels. */
export async function buildCart(player: SandboxPlayer): Promise<void> {
  const parts = async (): Promise<Vector3Tuple[]> => (await player.survey()).props;
  const clickEach = async (): Promise<void> => {
    for (const part of await parts()) await clickAt(player, part);
  };
  await player.select('prop:pallet');
  await clickAt(player, [0, 0, -2]);
  await player.select('prop:tire');
  for (const z of [-3.4, -4.6, -5.8, -7]) await clickAt(player, [0, 0, z]);
  await player.wait(0.5);
  await player.choose('freeze');
  await clickEach();

  await player.choose('grab');
  for (const [n, part] of (await parts()).entries()) {
    await clickAt(player, part);
    if (n > 0) await player.rotate(0, QUARTER_TURN_PIXELS);
    await clickAt(player, WHEELS[n - 1] ?? [0, 0, CART_Z]);
  }

  await player.choose('hinge', 'x');
  const [pallet, ...tires] = await parts();
  const hubs = tires.map(([x, y, z]): Vector3Tuple => [x - Math.sign(x) * HALF_TIRE_WIDTH, y, z]);
  for (const hub of hubs) {
    await clickAt(player, pallet);
    await clickAt(player, hub);
  }

  // The frozen pallet holds the tires in place until last.
  await player.choose('unfreeze');
  for (const part of [...hubs, pallet]) await clickAt(player, part);
  await player.wait(1);
}

/** Walks into the cart. Returns how far it rolled, the pallet's height, and each tire's spin in rad/s. */
export async function pushCart(player: SandboxPlayer) {
  const [[x, , before] = [0, 0, 0]] = (await player.survey()).props;
  await player.aim([x, 1.6, before]);
  await player.walk(1.2);
  const { props, spins } = await player.survey();
  const [[, height, after] = [0, 0, 0]] = props;
  return { metres: after - before, height, spins: spins.slice(1) };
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
