import type { Events } from '#core/events.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { ChatAdapters, ChatFailure } from '#session/chat/chatAdapters.ts';
import type { ChatEnvelope } from '#session/chat/chatEnvelope.ts';
import type { TaskStatus } from '#session/chat/chatHandler.ts';
import type { Place } from '#session/chat/chatParty.ts';
import { type ChatService, createChatHost } from '#session/chat/chatService.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { Bounds } from '#simulation/map/builtMap.ts';
import type { HasMode, MayBeRemote } from '#simulation/world.ts';
import type { Vehicle } from '../world/craft.ts';
import type { Participant } from '../world/participant.ts';
import { worldPos } from '../world/whereabouts.ts';

export type WorldChat = ChatService<Character, Participant>;

export interface ChatEvents {
  /** A message for one participant. */
  chat: { readonly participant: Participant; readonly message: ChatEnvelope };
  /** Something that others had a say in failed, and cost only itself. */
  chatError: { readonly message: string; readonly detail: ChatFailure };
}

export interface ChatHooks {
  /** What the round was started with. */
  readonly options: { readonly communication?: Partial<CommunicationSettings> };
  /** What the mode may do in its world. */
  readonly game: object & {
    readonly npc?: {
      /** What leads a character of the game; throws when nothing does. */
      agent(character: Character): { readonly tasks?: { propose(task: unknown): unknown } };
    };
  };
}

export interface ChatWorld extends HasMode<ChatHooks>, MayBeRemote {
  /** Made when somebody first asks for it. */
  chat: WorldChat | undefined;
  readonly events: Events<ChatEvents>;
  readonly participants: readonly Participant[];
  readonly characters: readonly Character[];
  readonly vehicles: readonly Vehicle[];
  readonly bounds: Bounds;
  readonly time: number;
  readonly replication: { get(id: number): object | undefined };
  hasCharacter(character: object | undefined): boolean;
}

/** The chat of a world: the same one for whoever asks. */
export function chatForWorld(world: ChatWorld): WorldChat {
  world.chat ??= createChatHost(adaptersFor(world));
  return world.chat;
}

/** A world that mirrors a server's has nobody to talk to: the server's chat carries what is said. */
function adaptersFor(world: ChatWorld): ChatAdapters<Character, Participant> {
  return {
    participants: () => (world.remote ? [] : world.participants),
    npcs: () => (world.remote ? [] : world.characters.filter(({ isPlayer, alive }) => !isPlayer && alive)),
    positionOf: worldPos,
    now: () => world.time,
    deliver: (participant, message) => world.events.emit('chat', { participant, message }),
    proposeTask: (npc, task) => proposeTask(world, npc, task),
    resolveEntity: (id) => entityCalled(world, id),
    validEntity: (entity) => isEntity(world, entity),
    validPosition: (position) => isOnMap(world.bounds, position),
    onHandlerError: (failure, detail) => {
      world.guard.report(culprit(detail), failure);
      const message = reasonOf(failure);
      world.guard.run(
        'A listener of "chatError"',
        () => world.events.emit('chatError', { message, detail }),
        undefined,
      );
    },
  };
}

/** People and vehicles can be named in a message; boats and things can't. */
function isEntity(world: ChatWorld, entity: unknown): boolean {
  if (typeof entity !== 'object' || entity === null) return false;
  const vehicles: readonly object[] = world.vehicles;
  return !(entity as Vehicle).removed && (world.hasCharacter(entity) || vehicles.includes(entity));
}

function entityCalled(world: ChatWorld, id: unknown): unknown {
  const number = Number(id);
  const entity = String(number) === String(id) ? world.replication.get(number) : undefined;
  return isEntity(world, entity) ? entity : undefined;
}

const isOnMap = ({ minX, maxX, minZ, maxZ }: Bounds, { x, z }: Place): boolean =>
  x >= minX && x <= maxX && z >= minZ && z <= maxZ;

/** Offers a task to whatever leads an NPC, which may not care to take it. */
function proposeTask(world: ChatWorld, npc: Character, task: unknown): TaskStatus {
  if (!npc.alive || npc.removed || !world.hasCharacter(npc)) {
    return { status: 'rejected', reason: 'invalid recipient' };
  }
  const tasks = world.mode?.game?.npc?.agent(npc).tasks;
  if (!tasks) return { status: 'unsupported' };
  tasks.propose(task);
  return { status: 'proposed' };
}

function culprit({ handler, audience }: ChatFailure): string {
  if (handler) return `The chat handler ${handler}`;
  return audience ? `The chat audience ${audience}` : 'The delivery of a chat message';
}
