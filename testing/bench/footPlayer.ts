// A simulated player of the bundled war, who runs to the nearest place that is still to be taken, and fights on the way.
import { flatDistance } from '#core/math.ts';
import type { NpcOperations } from '#game/npcs/npcOperations.ts';
import { roleOf } from '#game/roles/kit.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { resetNpcInput } from '#simulation/npc/actions/npcInput.ts';
import type { Brain } from '#simulation/npc/brain/brain.ts';
import type { NpcBehavior } from '#simulation/roles/behavior.ts';
import type War from '../../bundled/gamemodes/war/war.js';

/** Shots and wounds that are further apart belong to different fights. */
const PAUSE_SECONDS = 10;
/** How near it goes to the middle of a place. In metres. */
const ARRIVAL = 6;
/** rad/s. */
const LOOK_SPEED = 1;

export interface FootPlayer {
  /** Call after each step of the world. */
  update(dt: number): void;
  /** How long it was alive and waited for each of its fights, in seconds. */
  readonly waits: readonly number[];
}

export function joinOnFoot(world: World): FootPlayer {
  const player = world.join({ name: 'Walker' });
  const waits: number[] = [];
  let body: Character | undefined;
  let wait = 0;
  const fight = () => {
    if (wait > PAUSE_SECONDS) waits.push(wait);
    wait = 0;
  };
  world.events.on('shot', ({ character }) => {
    if (character === player.character) fight();
  });
  world.events.on('hurt', ({ character, attacker }) => {
    if (attacker && character === player.character) fight();
  });
  return {
    waits,
    update(dt) {
      if (!player.alive || !player.character) {
        world.corpses.continue(player, world.corpses.inspect(player)?.id ?? '');
        return;
      }
      wait += dt;
      if (player.character === body) return;
      body = player.character;
      control(world, body);
    },
  };
}

function control(world: World, body: Character): void {
  const war = world.mode as War;
  const { npc } = world.packages.modeApi() as { npc: NpcOperations };
  const advance: NpcBehavior<Brain> = {
    id: 'bench.advance',
    score: () => 25,
    run(brain, dt) {
      const goal = war.goalOf({ id: body.team }, body.pos);
      brain.manageWeapons();
      if (goal && flatDistance(body.pos, goal.pos) > ARRIVAL) {
        brain.moveToward(goal.pos.x, goal.pos.z, { sprint: true });
      } else {
        brain.navi.stop();
        resetNpcInput(body);
        body.yaw += LOOK_SPEED * dt;
      }
      return true;
    },
  };
  npc.brain(body, roleOf(world, 'soldier'), { add: [advance] });
}
