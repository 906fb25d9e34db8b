import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import {
  actionLabel,
  type BindingPreferences,
  type BoundAction,
  boundActions,
  codesOf,
} from './boundActions.ts';
import { keyName } from './keyNames.ts';

/** A key bound to two actions. */
interface ControlConflict {
  readonly key: string;
  /** The actions' labels. */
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

/** The keys bound to two actions, within a profile or between it and the common one. */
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

/** The distinct conflicts as display text; empty when there are none. */
export function conflictText(conflicts: readonly ControlConflict[]): string {
  const lines = conflicts.map(({ key, actions }) => `${keyName(key)}: ${actions.join(' / ')}`);
  return [...new Set(lines)].join(' · ');
}
