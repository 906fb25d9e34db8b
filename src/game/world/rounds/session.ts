// Participants joining, leaving and possessing characters, independently of rounds.
import type { Events } from '#core/events.ts';
import { callMode } from '#simulation/callMode.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { emitGuarded } from '#simulation/emitGuarded.ts';
import { emptyData, Participant, type ParticipantInfo } from '../participant.ts';
import type { Controller } from '../step/controller.ts';
import { type CharacterListWorld, removeCharacters } from '../step/removeCharacters.ts';
import type { RoundHooks } from './runningMode.ts';

export interface SessionEvents {
  /**
   * Somebody joined: also the player of a game alone, while its first round is set up. Those who were there before the
   * round are in `players.list()`.
   */
  participantJoined: { readonly participant: Participant };
  /** The participant no longer has a character. */
  participantLeft: { readonly participant: Participant };
  /** The participant controls another character than before. */
  possessed: { readonly participant: Participant; readonly character: Character };
  /** A mode spawned and positioned a new character for the participant. */
  playerSpawned: { readonly participant: Participant; readonly character: Character };
  /** Asks the participant's client to open a screen. */
  screen: {
    readonly participant: Participant;
    readonly screen: string;
    readonly args: Readonly<Record<string, unknown>>;
  };
}

export interface SessionWorld extends CharacterListWorld {
  readonly events: Events<SessionEvents>;
  readonly mode?: Partial<RoundHooks> | undefined;
  participants: readonly Participant[];
  /** Those who left or lost the connection in this round, and for whom the mode keeps what is theirs. */
  readonly absent: Set<Participant>;
  viewer: Participant | undefined;
  nextParticipantId: number;
  /** True during round setup, which spawns all participants when it finishes. */
  readonly settingUp: boolean;
  controllerFor(participant: Participant, character: Character): Controller;
}

/** Someone who has an id and a name, but is not in the session yet. */
export const newParticipant = (
  world: Pick<SessionWorld, 'nextParticipantId'>,
  info?: ParticipantInfo,
): Participant => new Participant(world.nextParticipantId++, info);

/** Takes a participant who was created earlier or has been here before, or creates one. */
export function join(world: SessionWorld, who?: Participant | ParticipantInfo): Participant {
  const participant = who instanceof Participant ? who : newParticipant(world, who);
  if (!world.absent.delete(participant)) participant.data = emptyData();
  world.participants = [...world.participants, participant];
  if (participant.local) world.viewer ??= participant;
  emitGuarded(world, 'participantJoined', { participant });
  callMode(world, 'admit', participant);
  if (!world.settingUp) callMode(world, 'join', participant);
  return participant;
}

/** Also for someone absent, who then has nothing to come back to. */
export function leave(world: SessionWorld, participant: Participant): void {
  const isPresent = world.participants.includes(participant);
  if (!world.absent.delete(participant) && !isPresent) return;
  callMode(world, 'leave', participant);
  if (isPresent) remove(world, participant);
}

/** Like `leave`, unless the mode keeps what is theirs. */
export function loseConnection(world: SessionWorld, participant: Participant, hasLeft: boolean): void {
  if (!world.participants.includes(participant)) return;
  const isKept = callMode(world, 'onConnectionLost', participant, hasLeft) === true;
  if (isKept) world.absent.add(participant);
  else callMode(world, 'leave', participant);
  remove(world, participant);
}

function remove(world: SessionWorld, participant: Participant): void {
  const { character } = participant;
  release(world, participant);
  if (character) abandonCharacter(world, character);
  world.participants = world.participants.filter((other) => other !== participant);
  if (world.viewer === participant) world.viewer = undefined;
  emitGuarded(world, 'participantLeft', { participant });
}

/** A corpse stays in the world; any other character is removed. */
function abandonCharacter(world: SessionWorld, body: Character): void {
  if (!body.alive && body.corpse?.removed === false) body.isPlayer = false;
  else removeCharacters(world, new Set([body]));
}

/** Gives a participant control of a character, through the controller. */
export function possess(
  world: SessionWorld,
  participant: Participant,
  character: Character,
  controller: Controller,
): Character {
  const before = participant.character;
  release(world, participant);
  // A living previous character is removed at the end of the step; a dead one becomes an ordinary corpse.
  if (before && before !== character && !before.alive) {
    before.isPlayer = false;
    if (before.lootable) before.startRagdoll();
  }
  participant.character = character;
  participant.controller = controller;
  character.participant = participant;
  character.isPlayer = true;
  if (!character.name || character.name === 'You') character.name = participant.name;
  world.controllers = [...world.controllers, controller];
  emitGuarded(world, 'possessed', { participant, character });
  return character;
}

/** Detaches a participant from their character, which stays in the world. */
export function release(world: SessionWorld, participant: Participant): void {
  const { character, controller } = participant;
  if (controller) world.controllers = world.controllers.filter((other) => other !== controller);
  if (character?.participant === participant) character.participant = undefined;
  participant.character = undefined;
  participant.controller = undefined;
}

/** The participant controlling the character, if still in the session. */
export const participantOf = (
  { participants }: SessionWorld,
  character: Character | null | undefined,
): Participant | undefined => participants.find((other) => other === character?.participant);
