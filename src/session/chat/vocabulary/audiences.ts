import { type ChatParty, type Place, partyKey } from '../chatParty.ts';
import { type ChatChannel, DEFAULT_RANGE } from './chatChannel.ts';

/** Whether the recipient may read what the sender writes on the channel. */
export type AudienceRule = (sender: ChatParty, recipient: ChatParty, channel: ChatChannel) => unknown;

const distance = (a: Place | undefined, b: Place | undefined): number =>
  a && b ? Math.hypot(a.x - b.x, a.y - b.y, a.z - b.z) : Infinity;

const isSystem = ({ kind }: ChatParty): boolean => kind === 'system';
const hasTeam = ({ team }: ChatParty): boolean => team !== undefined && team !== null && team !== '';

/** The living and the dead don't hear each other, lest the dead tell who shot them. */
const shareLife: AudienceRule = (sender, recipient) => isSystem(sender) || sender.alive === recipient.alive;

export const BUILT_IN_AUDIENCES = Object.freeze({
  everyone: () => true,
  aliveSeparated: shareLife,
  proximity: (sender, recipient, channel) =>
    isSystem(sender) ||
    (shareLife(sender, recipient, channel) &&
      distance(sender.position, recipient.position) <= (channel.range ?? DEFAULT_RANGE)),
  sameTeam: (sender, recipient) =>
    isSystem(sender) || (hasTeam(sender) && sender.team === recipient.team && recipient.alive),
  self: (sender, recipient) => partyKey(sender) === partyKey(recipient),
} as const satisfies Record<string, AudienceRule>);
