// The pretend world of the test bench: one zone, one point, and characters and objects that are plain records.
import { clamp } from '#core/math.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { Dispatch, HostGameplay } from '#game/logic/runtime/host.ts';

export const START = { x: 12, y: 0, z: 0 };
const FULL_HEALTH = 100;

export interface PreviewActor {
  name: string;
  x: number;
  y: number;
  z: number;
  health: number;
  isPlayer?: boolean;
  participant?: PreviewPlayer;
  team?: string;
  protected?: boolean;
  equipment?: Set<unknown>;
  removed?: boolean;
}

export interface PreviewPlayer {
  readonly name: string;
  character: PreviewActor;
}

export const newActor = (name: string, { x, y, z }: Vector3Like): PreviewActor => ({
  name,
  x,
  y,
  z,
  health: FULL_HEALTH,
});

export function previewGameplay(actors: PreviewActor[], dispatch: Dispatch): HostGameplay {
  const objects = new Set<object>();
  return {
    zones: () => [{ name: 'Center', position: { x: 0, y: 1, z: 0 }, size: [10, 4, 10], yaw: 0 }],
    point: (name) => (name === 'Start' ? START : undefined),
    characters: () => actors.filter(({ removed, health }) => !removed && health > 0),
    position: (actor: PreviewActor) => actor,
    hasObject: (object) => objects.has(object),
    objectPosition: (object: PreviewActor) => object,
    spawn(kind, name, at) {
      const record = newActor(name, at);
      if (kind === 'character') actors.push(record);
      else objects.add(record);
      return record;
    },
    remove(_, record: PreviewActor) {
      record.removed = true;
      objects.delete(record);
    },
    respawn(participant: PreviewPlayer, at) {
      if (participant.character.health > 0) return false;
      const character = { ...newActor(participant.name, at ?? START), participant, isPlayer: true };
      participant.character = character;
      actors.push(character);
      dispatch('playerSpawn', { character, participant });
      return true;
    },
    vitals(method, character: PreviewActor, value) {
      if (method === 'protect') character.protected = Boolean(value);
      else if (method === 'heal') character.health = Math.min(FULL_HEALTH, character.health + Number(value));
      else if (character.health > 0) {
        character.health = clamp(Number(value), 0, FULL_HEALTH);
        if (character.health === 0) dispatch('death', { character, participant: character.participant });
      }
    },
    damage(character: PreviewActor, amount, attacker) {
      const previousHealth = character.health;
      if (character.protected || previousHealth <= 0) return;
      const health = Math.max(0, previousHealth - amount);
      character.health = health;
      dispatch('hurt', { character, attacker, amount: previousHealth - health, previousHealth, health });
      if (health === 0) dispatch('death', { character, killer: attacker });
    },
    teleport: (actor, { x, y, z }) => Object.assign(actor, { x, y, z }),
    equipment(method, actor: PreviewActor, item) {
      actor.equipment ??= new Set();
      actor.equipment[method === 'take' ? 'delete' : 'add'](item);
    },
  };
}
