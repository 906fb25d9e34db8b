// Validates outgoing messages.
import { isRecord } from '#core/plainData.ts';
import { canSend } from './channelAccess.ts';
import type { ChatAdapters } from './chatAdapters.ts';
import { assertInput, MAX_COORDINATE, parseArg } from './input/argumentValues.ts';
import type { ChatParty } from './message/chatParty.ts';
import { plainText, quoted, scalarText } from './message/plainText.ts';
import { copyPosition, finitePosition } from './message/publicValues.ts';
import type { ChatChannel } from './registry/chatChannel.ts';
import type { ChatRegistry } from './registry/chatRegistry.ts';
import type { ChatArgument } from './registry/messageArguments.ts';
import type { ChatMessageType } from './registry/messageType.ts';

/** Untrusted message input from a player, package or mode. */
export interface MessageContent {
  /** Channel id; defaults to "public". */
  readonly channel?: unknown;
  /** Message type id; defaults to plain text. */
  readonly type?: unknown;
  readonly text?: unknown;
  /** Argument values by name. */
  readonly args?: unknown;
  /** An entity or a position. */
  readonly target?: unknown;
}

export interface SendOptions extends MessageContent {
  /** Idempotency key: a message resent with the same id is delivered once. */
  readonly request?: unknown;
  /** The id of the message replied to; below, the depth in the reply chain. */
  readonly replyTo?: string;
  readonly depth?: number;
  /** Restricts the recipients to these `partyKey`s. */
  readonly restrictTo?: Iterable<string>;
}

/**
 * `args` and `target` may still hold live entities, so a draft isn't plain data like a
 * `ChatEnvelope`.
 */
export interface MessageDraft {
  readonly type: ChatMessageType;
  readonly channel: ChatChannel;
  readonly text: string;
  readonly args: Readonly<Record<string, unknown>>;
  readonly target: unknown;
}

type TargetValidators = Pick<ChatAdapters, 'resolveEntity' | 'validEntity' | 'validPosition'>;

/** Validates and normalises a message. Throws a `ChatInputError` with the reason for the sender. */
export function draftMessage(
  registry: ChatRegistry,
  world: TargetValidators,
  sender: ChatParty,
  content: MessageContent,
): MessageDraft {
  const typeId = content.type ?? 'text';
  const type = registry.type(typeId);
  assertInput(type !== undefined, `Unknown message type ${quoted(typeId)}`);
  const args = readArguments(type.args, content.args ?? {}, world);
  // Null becomes undefined here, so the checks below need to test for undefined only.
  const given = content.target ?? undefined;
  // An explicit target wins over an argument named `target`. Only entity types resolve it; for the
  // others `given` passes through unchanged.
  const target = type.target === 'entity' ? entityTarget(given ?? args.target, world) : given;

  // A type bound to a channel overrides the sender's choice.
  const channelId = type.channel ?? content.channel ?? 'public';
  const channel = registry.channel(channelId);
  assertInput(channel !== undefined, `Unknown channel ${quoted(channelId)}`);
  assertInput(canSend(registry, channel, sender), `You can't send to ${channel.label} right now`);

  // `||` applies before trimming: empty or non-scalar text falls back to the type's own text,
  // while `'  '` counts as given and ends up empty. The channel must be known by now, since its
  // `maxLength` sets the cut.
  const text = plainText(scalarText(content.text) || type.text, channel.maxLength);
  assertInput(type.id !== 'text' || text !== '', 'Type a message first');
  if (type.target === 'position') {
    const position = given ?? args.position;
    assertInput(
      finitePosition(position),
      `${type.label} needs a marked position: aim at a spot and try again`,
    );
    // Only an explicit false refuses: without a `validPosition` adapter the result is undefined
    // and the position passes.
    assertInput(world.validPosition?.(position) !== false, 'Marked position is outside the playable area');
  }
  assertInput(
    type.target !== 'entity' || target !== undefined,
    `${type.label} needs a target: select someone and try again`,
  );
  return { type, channel, text, args, target };
}

function readArguments(
  declared: readonly ChatArgument[],
  given: unknown,
  world: TargetValidators,
): Record<string, unknown> {
  assertInput(isRecord(given), 'Arguments must be an object');
  const isDeclared = (name: string): boolean => declared.some((argument) => argument.name === name);
  // Undeclared names fail before any value is read.
  assertInput(Object.keys(given).every(isDeclared), 'Unknown message argument');
  const args: [name: string, value: unknown][] = [];
  for (const argument of declared) {
    // Null counts as missing, whereas 0, false and '' are values and go on to `readArgument`. An
    // omitted optional argument gets no key in the result.
    const value = given[argument.name] ?? undefined;
    if (value !== undefined) args.push([argument.name, readArgument(argument, value, world)]);
    else assertInput(!argument.required, `${argument.label} is required`);
  }
  return Object.fromEntries(args);
}

function readArgument(argument: ChatArgument, value: unknown, world: TargetValidators): unknown {
  switch (argument.type) {
    case 'position': {
      // `copyPosition` leaves just x, y and z, because an extra property such as a name would turn
      // `Math.max` into NaN and fail the comparison. For (-5, 2, 3) the value compared is 5.
      const isNear =
        finitePosition(value) &&
        Math.max(...Object.values(copyPosition(value)).map(Math.abs)) <= MAX_COORDINATE;
      assertInput(isNear, 'Invalid position');
      return copyPosition(value);
    }
    case 'entity':
      assertInput(world.validEntity?.(value) !== false, 'Invalid entity');
      // The entity comes back as given; unlike the message's target, an id isn't resolved to an
      // entity.
      return value;
    default:
      return parseArg(argument, value);
  }
}

/** Resolves a message's target, given as an entity or as its id. */
function entityTarget(target: unknown, world: TargetValidators): unknown {
  const isValid = (entity: unknown): boolean => world.validEntity?.(entity) !== false;
  if (target === undefined || isValid(target)) return target;
  // Reached if the target isn't itself a valid entity, for example an id, or `{ entity: 7 }`,
  // which looks up 7. Without a resolver, or if it finds nothing, the message is refused; what it
  // finds must pass `isValid` too.
  const found = world.resolveEntity?.(isRecord(target) ? target.entity : target) ?? undefined;
  assertInput(found !== undefined && isValid(found), 'Invalid target');
  return found;
}
