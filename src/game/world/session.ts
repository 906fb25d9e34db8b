// Who takes part, and in which body. People come, go and change bodies, whatever the rounds do.
import type { Events } from '#core/events.ts';
import type { Character } from '#simulation/characters/character.ts';
import { type PeopledWorld, removePeople } from './clearBodies.ts';
import type { Controller } from './controller.ts';
import { Participant, type ParticipantInfo } from './participant.ts';
import type { RoundHooks } from './runningMode.ts';

export interface SessionEvents {
  participantJoined: { readonly participant: Participant };
  /** They have no body any more. */
  participantLeft: { readonly participant: Participant };
  possessed: { readonly participant: Participant; readonly character: Character };
  /** A mode gave somebody a new body, and put it in its place. */
  playerSpawned: { readonly participant: Participant; readonly character: Character };
  /** The participant's machine is to open a screen. */
  screen: {
    readonly participant: Participant;
    readonly screen: string;
    readonly args: Readonly<Record<string, unknown>>;
  };
}

export interface SessionWorld extends PeopledWorld {
  readonly events: Events<SessionEvents>;
  readonly mode?: Partial<RoundHooks> | undefined;
  participants: readonly Participant[];
  viewer: Participant | undefined;
  /** The id of who joins next. */
  nextParticipantId: number;
  /** A round is being prepared, and gives everybody a body once it is. */
  readonly settingUp: boolean;
  controllerFor(participant: Participant, character: Character): Controller;
}

/** Neither a listener nor a hook keeps people from coming and going. */
export function tell<Name extends keyof SessionEvents>(
  { events, guard }: SessionWorld,
  name: Name,
  event: SessionEvents[Name],
): void {
  guard.run(`A listener of "${name}"`, () => events.emit(name, event), undefined);
}

export function callMode(
  { mode, guard }: SessionWorld,
  hook: 'admit' | 'join' | 'leave',
  participant: Participant,
): void {
  guard.run(`The mode hook ${hook}`, () => mode?.[hook]?.(participant), undefined);
}

export function join(world: SessionWorld, info?: ParticipantInfo): Participant {
  const participant = new Participant(world.nextParticipantId++, info);
  world.participants = [...world.participants, participant];
  if (participant.local) world.viewer ??= participant;
  tell(world, 'participantJoined', { participant });
  callMode(world, 'admit', participant);
  if (!world.settingUp) callMode(world, 'join', participant);
  return participant;
}

export function leave(world: SessionWorld, participant: Participant): void {
  if (!world.participants.includes(participant)) return;
  callMode(world, 'leave', participant);
  const { character } = participant;
  release(world, participant);
  if (character) leaveBehind(world, character);
  world.participants = world.participants.filter((other) => other !== participant);
  if (world.viewer === participant) world.viewer = undefined;
  tell(world, 'participantLeft', { participant });
}

/** Whoever lies dead stays for others to find. */
function leaveBehind(world: SessionWorld, body: Character): void {
  if (!body.alive && body.corpse) body.isPlayer = false;
  else removePeople(world, new Set([body]));
}

/** Gives a participant a body, and something that drives it. */
export function possess(
  world: SessionWorld,
  participant: Participant,
  character: Character,
  controller: Controller,
): Character {
  const before = participant.character;
  release(world, participant);
  // The living one before goes at the end of the step; the dead one lies with the others.
  if (before && before !== character && !before.alive) before.isPlayer = false;
  participant.character = character;
  participant.controller = controller;
  character.participant = participant;
  character.isPlayer = true;
  if (!character.name || character.name === 'You') character.name = participant.name;
  world.controllers = [...world.controllers, controller];
  tell(world, 'possessed', { participant, character });
  return character;
}

/** Takes a participant out of their body, which stays where it is. */
export function release(world: SessionWorld, participant: Participant): void {
  const { character, controller } = participant;
  if (controller) world.controllers = world.controllers.filter((other) => other !== controller);
  if (character?.participant === participant) character.participant = undefined;
  participant.character = undefined;
  participant.controller = undefined;
}

/** Who controls the character, if they still take part. */
export const participantOf = (
  { participants }: SessionWorld,
  { participant }: Character,
): Participant | undefined => participants.find((other) => other === participant);
