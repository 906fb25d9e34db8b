// What a message has to be like before anybody gets to read it.
import { isRecord } from '#core/plainData.ts';
import { FARTHEST, parseArg, refuseUnless } from './argumentValues.ts';
import { canSend } from './channelAccess.ts';
import type { ChatAdapters } from './chatAdapters.ts';
import type { ChatParty } from './chatParty.ts';
import { plainText, quoted, textOf } from './plainText.ts';
import { finitePosition, placeOf } from './publicValues.ts';
import type { ChatChannel } from './vocabulary/chatChannel.ts';
import type { ChatRegistry } from './vocabulary/chatRegistry.ts';
import type { ChatArgument } from './vocabulary/messageArguments.ts';
import type { ChatMessageType } from './vocabulary/messageType.ts';

/** What somebody wants to say. Players, packages and modes fill it in: each of these may be anything. */
export interface MessageContent {
  /** The id of a channel; "public" when missing. */
  readonly channel?: unknown;
  /** The id of a type; plain text when missing. */
  readonly type?: unknown;
  readonly text?: unknown;
  /** Values by the names of the type's arguments. */
  readonly args?: unknown;
  /** An entity, or a place. */
  readonly target?: unknown;
}

export interface SendOptions extends MessageContent {
  /** Sent again with the same id, a message counts once. */
  readonly request?: unknown;
  /** The id of the message that this one answers, and the length of the chain that it ends. */
  readonly replyTo?: string;
  readonly depth?: number;
  /** The keys of the only ones who may read it. */
  readonly restrictTo?: Iterable<string>;
}

export interface MessageDraft {
  readonly type: ChatMessageType;
  readonly channel: ChatChannel;
  readonly text: string;
  readonly args: Readonly<Record<string, unknown>>;
  readonly target: unknown;
}

type Nameable = Pick<ChatAdapters, 'resolveEntity' | 'validEntity' | 'validPosition'>;

/** The message as it can be sent; throws a `RefusedInput` that tells the sender what is wrong with it. */
export function draftMessage(
  registry: ChatRegistry,
  world: Nameable,
  sender: ChatParty,
  content: MessageContent,
): MessageDraft {
  const typeId = content.type ?? 'text';
  const type = registry.type(typeId);
  refuseUnless(type !== undefined, `Unknown message type ${quoted(typeId)}`);
  const args = readArguments(type.args, content.args ?? {}, world);
  const given = content.target ?? undefined;
  const target = type.target === 'entity' ? entityTarget(given ?? args.target, world) : given;

  const channelId = type.channel ?? content.channel ?? 'public';
  const channel = registry.channel(channelId);
  refuseUnless(channel !== undefined, `Unknown channel ${quoted(channelId)}`);
  refuseUnless(canSend(registry, channel, sender), `You can't send to ${channel.label} right now`);

  const text = plainText(textOf(content.text) || type.text, channel.maxLength);
  refuseUnless(type.id !== 'text' || text !== '', 'Type a message first');
  if (type.target === 'position') {
    const place = given ?? args.position;
    refuseUnless(finitePosition(place), `${type.label} needs a marked position: aim at a spot and try again`);
    refuseUnless(world.validPosition?.(place) !== false, 'Marked position is outside the playable area');
  }
  refuseUnless(
    type.target !== 'entity' || target !== undefined,
    `${type.label} needs a target: select someone and try again`,
  );
  return { type, channel, text, args, target };
}

function readArguments(
  declared: readonly ChatArgument[],
  given: unknown,
  world: Nameable,
): Record<string, unknown> {
  refuseUnless(isRecord(given), 'Arguments must be an object');
  const isDeclared = (name: string): boolean => declared.some((argument) => argument.name === name);
  refuseUnless(Object.keys(given).every(isDeclared), 'Unknown message argument');
  const args: [name: string, value: unknown][] = [];
  for (const argument of declared) {
    const value = given[argument.name] ?? undefined;
    if (value !== undefined) args.push([argument.name, readArgument(argument, value, world)]);
    else refuseUnless(!argument.required, `${argument.label} is required`);
  }
  return Object.fromEntries(args);
}

function readArgument(argument: ChatArgument, value: unknown, world: Nameable): unknown {
  switch (argument.type) {
    case 'position': {
      const isNear =
        finitePosition(value) && Math.max(...Object.values(placeOf(value)).map(Math.abs)) <= FARTHEST;
      refuseUnless(isNear, 'Invalid position');
      return placeOf(value);
    }
    case 'entity':
      refuseUnless(world.validEntity?.(value) !== false, 'Invalid entity');
      return value;
    default:
      return parseArg(argument, value);
  }
}

/** The entity that a message points at, which may also be named by its id. */
function entityTarget(target: unknown, world: Nameable): unknown {
  const isValid = (entity: unknown): boolean => world.validEntity?.(entity) !== false;
  if (target === undefined || isValid(target)) return target;
  const found = world.resolveEntity?.(isRecord(target) ? target.entity : target) ?? undefined;
  refuseUnless(found !== undefined && isValid(found), 'Invalid target');
  return found;
}
