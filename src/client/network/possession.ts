import type { Character } from '#simulation/characterEntity/character.ts';
import type { MovementPrediction } from './movementPrediction.ts';
import type { ReplicaRecords } from './replicaRecords.ts';
import { prepareOwnCharacter } from './replicas/characterReplica.ts';
import type { ReplicaHost } from './replicas/replicaKind.ts';

interface PossessionHost extends ReplicaHost {
  readonly records: ReplicaRecords;
  readonly prediction: MovementPrediction;
  /** The network id of the player's character. */
  you: number | undefined;
}

/** Gives the local player the replica with that network id in place of the previous one, and returns it. */
export function possess(host: PossessionHost, you: number | undefined): Character | undefined {
  const { world, records } = host;
  const { viewer, player: before } = world;
  const previous = records.byId.get(host.you)?.replica;
  if (previous) previous.mine = false;
  if (before) before.participant = undefined;
  if (before && !before.alive && before.lootable) before.startRagdoll();
  host.prediction.reset();
  host.you = you;
  const { replica, fields = {} } = records.byId.get(you) ?? {};
  const character = replica?.entity as Character | undefined;
  if (viewer) viewer.character = character;
  if (replica && character) {
    prepareOwnCharacter(host, character, fields);
    replica.mine = true;
    character.participant = viewer;
    character.firingView = world.modeClass?.views?.[0] ?? 'first';
    world.view?.reset();
  }
  return character;
}
