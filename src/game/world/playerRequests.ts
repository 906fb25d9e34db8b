// What players see of the round that they play, and what they ask of it.
import { HUD_DOCUMENT_STATUS } from '#content/definitions/hudStatus.ts';
import { isRecord } from '#core/plainData.ts';
import type { Participant } from './participant.ts';
import type { RoundState } from './roundState.ts';

export type Status = Readonly<Record<string, unknown>>;

/** What goes to the HUDs of packages and modes; all else is for the mode. */
const HUD_COMMANDS: readonly string[] = ['hud.press', 'hud.dismiss', 'hud.pick'];

const NOTHING: Status = Object.freeze({});

/** Plain data for the screen of a viewer, or of somebody who only watches. */
export function statusFor({ mode, packages, guard }: RoundState, viewer: Participant | undefined): Status {
  const status = guard.run('The mode hook status', () => mode?.status?.(viewer), undefined);
  const own = isRecord(status) ? status : NOTHING;
  const huds = packages?.huds;
  if (!huds?.inUse) return own;
  const shown = guard.run('The status of the HUDs', () => huds.status(viewer), []);
  return { ...own, [HUD_DOCUMENT_STATUS]: shown };
}

/** Does what a participant asks for; throws why it can't be done. */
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
    return packages?.huds?.command(participant, name, args);
  }
  if (!mode?.command) throw new Error(`Unknown command: ${name}`);
  return mode.command(participant, name, args);
}
