/*
 * Supplies the predicates that decide, for one sender and one recipient, whether a message may be
 * read. They keep no state: their input is the two `ChatParty` snapshots and, for proximity, the
 * channel's range. System senders bypass the alive, distance and team checks.
 */
import type { Vector3Like } from '#core/vector.ts';
import { type ChatParty, partyKey } from '../message/chatParty.ts';
import { type ChatChannel, DEFAULT_RANGE } from './chatChannel.ts';

/** Whether `recipient` may read what `sender` writes on the channel. */
export type AudienceRule = (sender: ChatParty, recipient: ChatParty, channel: ChatChannel) => unknown;

/**
 * A missing position counts as infinitely far, so two parties without one are out of range of each
 * other.
 */
const distance = (a: Vector3Like | undefined, b: Vector3Like | undefined): number =>
  a && b ? Math.hypot(a.x - b.x, a.y - b.y, a.z - b.z) : Infinity;

const isSystem = ({ kind }: ChatParty): boolean => kind === 'system';
const hasTeam = ({ team }: ChatParty): boolean => team !== undefined && team !== null && team !== '';

/** Separates the living from the dead, so that the dead can't reveal who shot them. */
const sameAliveState: AudienceRule = (sender, recipient) =>
  isSystem(sender) || sender.alive === recipient.alive;

export const BUILT_IN_AUDIENCES = Object.freeze({
  everyone: () => true,
  aliveSeparated: sameAliveState,
  proximity: (sender, recipient, channel) =>
    isSystem(sender) ||
    (sameAliveState(sender, recipient, channel) &&
      distance(sender.position, recipient.position) <= (channel.range ?? DEFAULT_RANGE)),
  sameTeam: (sender, recipient) =>
    isSystem(sender) || (hasTeam(sender) && sender.team === recipient.team && recipient.alive),
  self: (sender, recipient) => partyKey(sender) === partyKey(recipient),
} as const satisfies Record<string, AudienceRule>);
