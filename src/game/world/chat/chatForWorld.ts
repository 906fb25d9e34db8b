import type { Bounds } from '#core/bounds.ts';
import type { Events } from '#core/events.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Vector3Like } from '#core/vector.ts';
import type { ChatAdapters, ChatFailure } from '#session/chat/chatAdapters.ts';
import { type ChatService, createChatHost } from '#session/chat/chatService.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { ChatEnvelope } from '#session/chat/message/chatEnvelope.ts';
import type { TaskStatus } from '#session/chat/message/chatHandler.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { emitGuarded } from '#simulation/emitGuarded.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { HasMode, HasRemote } from '#simulation/world.ts';
import type { Participant } from '../participant.ts';
import { worldPos } from '../queries/characterLocation.ts';

export type WorldChat = ChatService<Character, Participant>;

export interface ChatEvents {
  /** A message for one participant, with the label of its channel. Its `sender` wrote it. */
  chat: { readonly participant: Participant; readonly message: ChatEnvelope; readonly label: string };
  /** A handler, audience rule or delivery failed. The failure was isolated. */
  chatError: { readonly message: string; readonly detail: ChatFailure };
}

export interface ChatHooks {
  /** The round's start options. */
  readonly options: { readonly communication?: Partial<CommunicationSettings> };
  /** The mode services. */
  readonly game: {
    readonly npc: {
      /** Returns the NPC's agent; throws if it has none. */
      agent(character: Character): { readonly tasks: { propose(task: unknown): unknown } };
    };
  };
}

export interface ChatWorld extends HasMode<ChatHooks>, HasRemote {
  /** Created lazily by `chatForWorld`. */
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

/** Returns the world's chat service, creating it on first use. */
export function chatForWorld(world: ChatWorld): WorldChat {
  world.chat ??= createChatHost(adaptersFor(world));
  return world.chat;
}

/** A client's replica world has no recipients: the server's chat delivers the messages. */
function adaptersFor(world: ChatWorld): ChatAdapters<Character, Participant> {
  return {
    participants: () => (world.remote ? [] : world.participants),
    npcs: () => (world.remote ? [] : world.characters.filter(({ isPlayer, alive }) => !isPlayer && alive)),
    positionOf: worldPos,
    now: () => world.time,
    deliver(participant, message) {
      const label = chatForWorld(world).registry.channel(message.channel)?.label ?? message.channel;
      world.events.emit('chat', { participant, message, label });
    },
    proposeTask: (npc, task) => proposeTask(world, npc, task),
    resolveEntity: (id) => entityById(world, id),
    validEntity: (entity) => isEntity(world, entity),
    validPosition: (position) => isOnMap(world.bounds, position),
    onHandlerError: (failure, detail) => {
      world.guard.report(failureSource(detail), failure);
      emitGuarded(world, 'chatError', { message: reasonOf(failure), detail });
    },
  };
}

/** Messages can reference characters and vehicles, but not boats or objects. */
function isEntity(world: ChatWorld, entity: unknown): boolean {
  if (typeof entity !== 'object' || entity === null) return false;
  const vehicles: readonly object[] = world.vehicles;
  return !(entity as Vehicle).removed && (world.hasCharacter(entity) || vehicles.includes(entity));
}

function entityById(world: ChatWorld, id: unknown): unknown {
  const number = Number(id);
  const entity = String(number) === String(id) ? world.replication.get(number) : undefined;
  return isEntity(world, entity) ? entity : undefined;
}

const isOnMap = ({ minX, maxX, minZ, maxZ }: Bounds, { x, z }: Vector3Like): boolean =>
  x >= minX && x <= maxX && z >= minZ && z <= maxZ;

/** Proposes a task to the NPC's controller, which may ignore it. */
function proposeTask(world: ChatWorld, npc: Character, task: unknown): TaskStatus {
  if (!npc.alive || npc.removed || !world.hasCharacter(npc)) {
    return { status: 'rejected', reason: 'invalid recipient' };
  }
  const tasks = world.mode?.game?.npc.agent(npc).tasks;
  if (!tasks) return { status: 'unsupported' };
  tasks.propose(task);
  return { status: 'proposed' };
}

function failureSource({ handler, audience }: ChatFailure): string {
  if (handler) return `The chat handler ${handler}`;
  return audience ? `The chat audience ${audience}` : 'The delivery of a chat message';
}
