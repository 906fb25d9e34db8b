import { INVENTORY } from '#content/stock/inventory.ts';
import { fieldsOf } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { NpcActionResult } from '../tasks/task.ts';
import { type ActionState, blocked, RUNNING, SUCCEEDED, targetCharacter } from './actionState.ts';

const CLAIM_SECONDS = 1;
const CHEST_BELOW_EYES_METRES = 0.5;

const chest = new V();

/** Heals the task's target with a tool. It doesn't walk there. */
export function treatPatient(action: ActionState): NpcActionResult {
  const { ai, args, leases } = action;
  const { c: medic, world } = ai;
  const patient = targetCharacter(action);
  if (medic.inVehicle || !patient?.alive || patient === medic) return blocked('unsupported-target');
  const { slot: name = 'tool', completeAt = 1 }: Record<string, unknown> = fieldsOf(args);
  const slot = INVENTORY.weapons.find((known) => known === name);
  const tool = slot && medic.inv.weapons[slot]?.def;
  if (!slot || tool?.kind !== 'tool' || tool.tool !== 'heal') return blocked('equipment-unavailable');
  if (patient.health >= patient.maxHealth * Number(completeAt)) return SUCCEEDED;

  action.lease = leases.acquire(patient, medic, world.time, CLAIM_SECONDS);
  if (!action.lease) {
    if (medic.treating === patient) stopTreating(medic);
    return blocked('target-reserved');
  }
  medic.select(slot);
  ai.navi.stop();
  patient.eyeWorld(chest).y -= CHEST_BELOW_EYES_METRES;
  ai.face(chest);
  const isInReach = medic.pos.distanceTo(patient.pos) <= (tool.reach ?? 0);
  if (!world.healing.canTreat(medic, patient)) return blocked(isInReach ? 'obstructed' : 'out-of-range');
  medic.treating = patient;
  patient.treatmentBy = medic;
  patient.treatmentUntil = world.time + CLAIM_SECONDS;
  medic.input.useTool = true;
  return RUNNING;
}

/** Drops the medic's claim on its patient. */
export function stopTreating(medic: Character): void {
  const patient = medic.treating;
  if (patient?.treatmentBy === medic) {
    patient.treatmentBy = undefined;
    patient.treatmentUntil = 0;
  }
  medic.treating = undefined;
}
