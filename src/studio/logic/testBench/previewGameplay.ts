// What blocks do on the test bench: there is one zone, one point, and any id of content is accepted.
import type { HostGameplay } from '#game/logic/runtime/host.ts';
import { heal, healthPoints, setHealth } from '#simulation/characters/health.ts';
import { isFriend } from '#simulation/combat/takeDamage.ts';
import { mayContinue } from '#simulation/corpses/deathStates.ts';
import { PreviewActor, type PreviewPlayer, type PreviewWorld, START } from './previewWorld.ts';

export function previewGameplay(world: PreviewWorld): HostGameplay {
  const { actors, objects } = world;
  return {
    zones: () => [{ name: 'Center', position: { x: 0, y: 1, z: 0 }, size: [10, 4, 10], yaw: 0 }],
    point: (name) => (name === 'Start' ? START : undefined),
    characters: () => actors.filter(({ removed, alive }) => !removed && alive),
    position: (actor: PreviewActor) => actor,
    hasObject: (object) => objects.has(object),
    objectPosition: (object: PreviewActor) => object,
    spawn(kind, name, at) {
      const record = new PreviewActor(world, name, at);
      if (kind === 'character') actors.push(record);
      else objects.add(record);
      return record;
    },
    remove(_, record: PreviewActor) {
      record.removed = true;
      objects.delete(record);
    },
    respawn(player: PreviewPlayer, at) {
      const { character } = player;
      if (character?.alive) return false;
      if (character?.readyAt !== undefined) {
        if (!mayContinue(character.readyAt, world.time)) {
          world.respawnsTooEarly = true;
          return false;
        }
        character.continueDeath();
        // The stacks of that event may have brought the player back.
        if (player.character?.alive) {
          Object.assign(player.character, at);
          return true;
        }
      }
      world.embody(player, at);
      world.announceSpawn(player);
      return true;
    },
    setHealth: (actor: PreviewActor, points) => setHealth(actor, points),
    heal: (actor: PreviewActor, points) => heal(actor, points),
    protect(actor: PreviewActor, isProtected) {
      actor.protected = isProtected;
    },
    damage(actor: PreviewActor, amount, attacker: PreviewActor | undefined) {
      const points = healthPoints(amount);
      if (actor.alive && !actor.protected && !isFriend(actor, attacker)) actor.hit(points, attacker);
    },
    teleport: (actor: PreviewActor, { x, y, z }) => Object.assign(actor, { x, y, z }),
    equipment: {
      give: ({ equipment }: PreviewActor, id) => equipment.add(id),
      take: ({ equipment }: PreviewActor, id) => equipment.delete(id),
      role: ({ equipment }: PreviewActor, id) => equipment.add(id),
    },
  };
}
