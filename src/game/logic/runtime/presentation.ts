// Notices and choice menus, kept for each viewer and read by the HUD.
import { assert } from '#core/checks.ts';
import type { Announcements, Displayed, Groups } from '../language/services.ts';
import { displayText } from '../language/textTemplate.ts';
import { ALL_PLAYERS, GroupReference, list } from '../language/values.ts';
import type { Dispatch, HostPlayer, TimerGroup } from './host.ts';
import type { References } from './references.ts';

const NOTICE_SECONDS = 4;
const MAX_TEXT_LENGTH = 512;
const MAX_LABEL_LENGTH = 120;
const MAX_OPTIONS = 12;

interface Choice {
  readonly title: string;
  readonly token: string;
  readonly labels: readonly string[];
}

export interface LogicPresentation extends Announcements {
  /** Returns a test of viewers. For a group, it follows the group's members. */
  audience(audience: unknown): (viewer: HostPlayer) => boolean;
  read(viewer: HostPlayer): { cursor: boolean; notice?: string; choice?: Choice } | undefined;
  /** Closes the viewer's menu, but that of a dead one only once they live again: a choice may be their only way back. */
  dismiss(viewer: HostPlayer): void;
  /** Also drops the notice. */
  forget(viewer: HostPlayer): void;
  pick(viewer: HostPlayer, token: string, index: unknown): void;
}

interface Menu {
  readonly name: string;
  readonly options: readonly unknown[];
  readonly choice: Choice;
  /** Whether it opened while the viewer was dead. */
  readonly isForDead: boolean;
  isDismissed: boolean;
}

interface Inputs {
  readonly groups: Groups;
  readonly references: References;
  readonly timerGroup: TimerGroup;
  readonly dispatch: Dispatch;
  readonly players: () => readonly HostPlayer[];
  readonly display: (value: unknown) => Displayed;
}

function checkedText(value: unknown): string {
  assert(
    typeof value === 'string' && value.length <= MAX_TEXT_LENGTH && value.trim(),
    'Enter text of 1 to 512 characters.',
  );
  return value;
}

export function presentation({
  groups,
  references,
  timerGroup,
  dispatch,
  players,
  display,
}: Inputs): LogicPresentation {
  const notices = new WeakMap<HostPlayer, { text: string | undefined }>();
  /** The open one first, then those that it covers for a dead viewer: one of them may be their only way back. */
  const menus = new WeakMap<HostPlayer, readonly Menu[]>();
  let counter = 0;

  const viewerOf = (value: unknown) => references.participant(references.playerOf(value) ?? value);
  const viewersOf = (audience: unknown): readonly HostPlayer[] => {
    if (audience === ALL_PLAYERS) return players();
    if (audience instanceof GroupReference)
      return groups.members(audience).flatMap((member) => viewerOf(member) ?? []);
    const viewer = viewerOf(audience);
    assert(viewer, 'Choose a player or group.');
    return [viewer];
  };

  return {
    audience(audience) {
      if (audience === ALL_PLAYERS) return () => true;
      const viewers = viewersOf(audience);
      return (viewer) =>
        (audience instanceof GroupReference ? viewersOf(audience) : viewers).includes(viewer);
    },
    announce(text, audience) {
      const notice: { text: string | undefined } = { text: checkedText(text) };
      const viewers = viewersOf(audience);
      timerGroup.after(`announcement-${++counter}`, NOTICE_SECONDS, () => {
        notice.text = undefined;
      });
      for (const viewer of viewers) notices.set(viewer, notice);
    },
    choose(label, key, values, audience) {
      const [title, name, options] = [checkedText(label), checkedText(key), list(values)];
      assert(options.length > 0 && options.length <= MAX_OPTIONS, 'A choice menu needs 1 to 12 options.');
      const labels = options.map((option) =>
        displayText(display(option), 'Unset').slice(0, MAX_LABEL_LENGTH),
      );
      const choice = { title, token: `choice-${++counter}`, labels };
      for (const viewer of viewersOf(audience)) {
        const isForDead = viewer.character?.alive === false;
        const covered = (menus.get(viewer) ?? [])
          .filter((menu) => isForDead && menu.isForDead && menu.name !== name)
          .map((menu) => ({ ...menu, isDismissed: true }));
        menus.set(viewer, [{ name, options, choice, isForDead, isDismissed: false }, ...covered]);
      }
    },
    read(viewer) {
      if (menus.get(viewer)?.[0]?.isDismissed && viewer.character?.alive) menus.delete(viewer);
      const [notice, choice] = [notices.get(viewer)?.text, menus.get(viewer)?.[0]?.choice];
      return notice || choice ? { cursor: choice !== undefined, notice, choice } : undefined;
    },
    dismiss(viewer) {
      const menu = menus.get(viewer)?.[0];
      if (menu) menu.isDismissed = true;
    },
    forget(viewer) {
      menus.delete(viewer);
      notices.delete(viewer);
    },
    pick(viewer, token, index) {
      const [menu, ...covered] = menus.get(viewer) ?? [];
      assert(
        menu &&
          menu.choice.token === token &&
          typeof index === 'number' &&
          Number.isInteger(index) &&
          index >= 0 &&
          index < menu.options.length,
        'This choice is unavailable.',
      );
      menus.set(viewer, covered);
      dispatch('choice', {
        name: menu.name,
        choice: menu.options[index],
        participant: viewer,
        character: viewer.character,
      });
    },
  };
}
