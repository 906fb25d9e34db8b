import type { PlainValue } from '#core/plainData.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { Lease, Reservations } from '../tasks/reservations.ts';
import type { NpcTarget, TargetScope } from '../tasks/targetScope.ts';
import type { NpcActionResult } from '../tasks/task.ts';
import type { ActionController } from './actionController.ts';

/** The engine's side of one running action. */
export interface ActionState {
  readonly ai: ActionController;
  readonly targets: TargetScope;
  readonly leases: Reservations;
  readonly type: string;
  readonly args: PlainValue;
  readonly resources: readonly string[];
  readonly target: NpcTarget | undefined;
  lease: Lease | undefined;
}

export const RUNNING: NpcActionResult = Object.freeze({ status: 'running' });
export const SUCCEEDED: NpcActionResult = Object.freeze({ status: 'succeeded' });
export const blocked = (reason: string): NpcActionResult => ({ status: 'blocked', reason });

/** Writes the current position of the task's target, and returns it. */
export const targetPoint = ({ targets, target }: ActionState, out: V): V => out.copy(targets.point(target));

/** The task's target, if it is a character. */
export const targetCharacter = ({ targets, target }: ActionState): Character | undefined =>
  targets.isReference(target) && target.kind === 'actor' ? (targets.resolve(target) as Character) : undefined;

/** The role of the character's vehicle seat; empty on foot. */
export const seatRole = ({ vehicle, vseat = -1 }: Character): string => vehicle?.seats[vseat]?.def.role ?? '';

/** Whether the character sits in a driver's or a pilot's seat. */
export const canDrive = (character: Character): boolean => /driver|pilot/i.test(seatRole(character));
