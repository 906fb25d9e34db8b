import { V } from '../../js/sdk/index.js';
import { underFire } from './common.js';

/** @typedef {import('../../js/sdk/index.js').NpcBehavior} NpcBehavior */

/** A medic renews its claim on every step. */
const CLAIM_SECONDS = 1;
const UNREACHABLE_SECONDS = 8;
const TREAT_METRES = 2.1;
const CHEST_BELOW_EYES_METRES = 0.5;
/** Hit points that aren't worth a treatment. */
const SCRATCH = 0.5;

const chest = new V();

/** The living medic whose claim on the patient still holds. */
const medicOf = ({ treatmentBy, treatmentUntil }, world) =>
  treatmentBy?.alive && treatmentUntil >= world.time ? treatmentBy : undefined;

const isBeingTreated = (ai, { world }) =>
  medicOf(ai.c, world) !== undefined && !underFire(ai, world) && ai.c.health < ai.c.maxHealth;

/** @type {NpcBehavior} */
export const awaitMedic = {
  id: 'npc.await-medic',
  score: () => 90,
  prepare: isBeingTreated,
  run(ai, _dt, context) {
    if (!isBeingTreated(ai, context)) return false;
    ai.navi.stop();
    ai.face(ai.c.treatmentBy.eyeWorld(chest));
    return true;
  },
};

/** Returns the teammate that this medic should treat now: its patient, else the worst hurt, then the nearest. */
function choosePatient(ai, world) {
  const { c, profile, unreachablePatients } = ai;
  if (c.inv.weapons.tool?.def.tool !== 'heal' || underFire(ai, world)) return undefined;
  const distance = (other) => other.pos.distanceTo(c.pos);
  const needsTreatment = (other) =>
    other !== c &&
    other.team === c.team &&
    other.state === 'ground' &&
    other.health < other.maxHealth - SCRATCH &&
    (unreachablePatients.get(other) ?? 0) <= world.time &&
    other.sinceHurt > profile.medicCalm &&
    (other.suppressedUntil ?? 0) <= world.time &&
    (medicOf(other, world) ?? c) === c &&
    distance(other) < profile.medicSearch;
  // Healing changes who is worst hurt: choosing afresh, the medic would switch between two patients on every step.
  if (c.treating?.alive && !c.treating.removed && needsTreatment(c.treating)) return c.treating;
  const patients = world.near(c.pos, profile.medicSearch, needsTreatment);
  return patients.sort((a, b) => a.health - b.health || distance(a) - distance(b))[0];
}

function dropClaim(medic) {
  const patient = medic.treating;
  if (patient?.treatmentBy === medic) {
    patient.treatmentBy = undefined;
    patient.treatmentUntil = 0;
  }
  medic.treating = undefined;
}

/** @type {NpcBehavior} */
export const treatWounded = {
  id: 'npc.treat-wounded',
  score: () => 80,
  prepare: (ai, { world }) => choosePatient(ai, world) !== undefined,
  run(ai, _dt, { world }) {
    const { c, navi } = ai;
    const patient = choosePatient(ai, world);
    if (!patient) return false;
    if (c.treating !== patient) {
      dropClaim(c);
      navi.stop();
      navi.failed = false;
    } else if (navi.failed) {
      ai.unreachablePatients.set(patient, world.time + UNREACHABLE_SECONDS);
      return false;
    }
    c.treating = patient;
    patient.treatmentBy = c;
    patient.treatmentUntil = world.time + CLAIM_SECONDS;
    const { pos } = patient;
    if (c.pos.distanceTo(pos) > TREAT_METRES) {
      ai.moveToward(pos.x, pos.z, { repath: 2, y: pos.y });
      return true;
    }
    navi.stop();
    c.select('tool');
    patient.eyeWorld(chest).y -= CHEST_BELOW_EYES_METRES;
    ai.face(chest);
    c.input.useTool = true;
    return true;
  },
  exit: ({ c }) => dropClaim(c),
};
