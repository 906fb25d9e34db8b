// Others are drawn in the past like everything else, but the server pushes the player out of where they are.
import type { V } from '#core/vector.ts';
import { separatePair, type Walker } from '#game/world/step/separateCharacters.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import type { ReplicaRecords } from './replicaRecords.ts';
import type { CharacterFields } from './replicas/characterFields.ts';
import { saneVector } from './replicas/interpolation.ts';

/** How far from the player somebody matters, in metres. Two who run meet halfway between two snapshots. */
const REACH = 4;

interface Neighbour extends Walker {
  readonly velocity: V;
}

/** The people on foot near the player, where they are when the server applies the inputs that are on their way. */
export class PredictedPeople {
  readonly #records: Pick<ReplicaRecords, 'byId'>;
  #near: readonly Neighbour[] = [];

  constructor(records: Pick<ReplicaRecords, 'byId'>) {
    this.#records = records;
  }

  /** Starts again from the newest snapshot. */
  restart(player: Character): void {
    this.#near = [...this.#records.byId.values()].flatMap(({ replica, fields, endsAt }) => {
      const person = replica?.entity;
      const { transform, pose }: CharacterFields = fields;
      if (!(person instanceof Character) || person === player) return [];
      // Whoever was removed in death is drawn for a moment longer.
      if (!transform || pose?.state !== 'ground' || endsAt !== undefined) return [];
      const pos = saneVector(transform.position);
      if (pos.distanceTo(player.pos) > REACH) return [];
      const { radius, bodyHeight } = person;
      return { pos, radius, bodyHeight, velocity: saneVector(transform.velocity) };
    });
  }

  /** Moves them for the time of a step, and pushes them and the body apart, as the server does after it. */
  keepApart(body: Character, seconds: number): void {
    const { world, pos, moveVel } = body;
    const start = pos.clone();
    for (const person of this.#near) {
      person.pos.addScaledVector(person.velocity, seconds);
      // They may walk against a wall that the body stands behind.
      world.pushOut(person.pos, person.bodyHeight, person.radius);
      if (body.state === 'ground') separatePair(world, body, person);
    }
    // They may stop or turn before they get here, so they hold up whoever walks, but push nobody who stands.
    const limit = moveVel.length() * seconds;
    pos.sub(start).clampLength(0, limit).add(start);
  }
}
