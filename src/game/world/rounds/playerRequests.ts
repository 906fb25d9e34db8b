// The status that players receive, and the commands that they send.
import { HUD_DOCUMENT_STATUS } from '#content/definitions/ui/hudStatus.ts';
import { isRecord } from '#core/plainData.ts';
import type { ScriptData } from '#core/scriptValue.ts';
import { assertSendable } from '#core/sendable.ts';
import { callMode } from '#simulation/callMode.ts';
import type { Participant } from '../participant.ts';
import type { DrawnProp } from '../queries/looseGround.ts';
import type { RoundState } from './roundState.ts';

export type Status = Readonly<ScriptData>;

/** The session that answers in place of the mode while the world shows a server's round. */
export interface RemoteAuthority {
  status(): Status;
  command(name: string, args?: readonly unknown[]): void;
  /** The loose props, where they are drawn. */
  props(): Iterable<DrawnProp>;
}

/** Commands routed to the HUD documents; all others go to the mode. */
const HUD_COMMANDS: readonly string[] = ['hud.press', 'hud.dismiss', 'hud.pick'];

const NOTHING: Status = Object.freeze({});

/** Names a member of the mode's status in the log. */
export const statusKeyName = ({ modeId }: Pick<RoundState, 'modeId'>, key: string): string =>
  `The status key "${key}" of the mode ${modeId}`;

/** Plain HUD data for a viewer, or for a spectator (undefined). */
export function statusFor(round: RoundState, viewer: Participant | undefined): Status {
  const { modeClass, packages, guard } = round;
  const status = callMode(round, 'status', viewer);
  const given: Status = isRecord(status) ? status : NOTHING;
  // Its author should learn before the mode's first server what that can't send.
  const own = modeClass?.multiplayer && viewer && viewer === round.viewer ? sendableOf(round, given) : given;
  const { huds } = packages;
  if (!huds.inUse) return own;
  const shown = guard.run('The status of the HUDs', () => huds.status(viewer), []);
  return { ...own, [HUD_DOCUMENT_STATUS]: shown };
}

/** The status with null for what can't be sent, which is reported: the same that a server's players get. */
function sendableOf(round: RoundState, status: Status): Status {
  const isSendable = (value: unknown): true => {
    assertSendable(value);
    return true;
  };
  const refused = Object.entries(status).filter(
    ([key, value]) => !round.guard.run(statusKeyName(round, key), () => isSendable(value), false),
  );
  return refused.length === 0
    ? status
    : { ...status, ...Object.fromEntries(refused.map(([key]) => [key, null])) };
}

/** Dispatches a participant's command; throws if it is rejected. */
export function commandFrom(
  { mode, packages, participants }: RoundState,
  participant: Participant,
  name: string,
  args: readonly unknown[],
): unknown {
  if (HUD_COMMANDS.includes(name)) {
    if (!participants.includes(participant)) {
      throw new Error('HUD commands require a participant in this session.');
    }
    return packages.huds.command(participant, name, args);
  }
  if (!mode?.command) throw new Error(`Unknown command: ${name}`);
  return mode.command(participant, name, args);
}
