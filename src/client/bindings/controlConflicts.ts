import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import {
  actionLabel,
  type BindingPreferences,
  type BoundAction,
  boundActions,
  codesOf,
} from './boundActions.ts';
import { keyName } from './keyNames.ts';

/** A key that does two things. */
export interface ControlConflict {
  readonly key: string;
  /** What players know the actions by. */
  readonly actions: readonly [string, string];
}

const pair = (a: string, b: string): string => (a < b ? `${a} ${b}` : `${b} ${a}`);

/** These share a key on purpose: only one of them makes sense at a time. */
const CONTEXTUAL = new Set([
  pair('chat', 'confirm'),
  pair('reload', 'rotateItem'),
  pair('reload', 'toolRotate'),
  pair('rotateItem', 'toolRotate'),
  pair('switchSeat', 'toolMode'),
  pair('returnMenu', 'rotateItem'),
  pair('reload', 'returnMenu'),
  pair('returnMenu', 'toolRotate'),
]);

/** The keys that two actions of a profile, or of it and the common one, answer to. */
export function controlConflicts(
  profile: InputProfile,
  common: InputProfile,
  preferences?: BindingPreferences,
): ControlConflict[] {
  const conflicts: ControlConflict[] = [];
  const byKey = new Map<string, BoundAction[]>();
  const profiles = profile.id === common.id ? [profile] : [common, profile];
  for (const action of profiles.flatMap((scanned) => boundActions(scanned, preferences))) {
    for (const key of codesOf(action)) {
      const others = byKey.get(key) ?? [];
      for (const other of others) {
        if (CONTEXTUAL.has(pair(other.id, action.id))) continue;
        conflicts.push({ key, actions: [actionLabel(other), actionLabel(action)] });
      }
      byKey.set(key, [...others, action]);
    }
  }
  return conflicts;
}

/** The same for players to read, each once. Empty when nothing clashes. */
export function conflictText(conflicts: readonly ControlConflict[]): string {
  const lines = conflicts.map(({ key, actions }) => `${keyName(key)}: ${actions.join(' / ')}`);
  return [...new Set(lines)].join(' · ');
}
