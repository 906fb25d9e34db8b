import { V } from '../../js/sdk/index.js';
import { underFire } from './common.js';

/** @typedef {import('../../js/sdk/index.js').NpcBehavior} NpcBehavior */

/** A medic renews its claim on every step. */
const CLAIM_SECONDS = 1;
const UNREACHABLE_SECONDS = 8;
const TREAT_METRES = 2.1;
const CHEST_BELOW_EYES_METRES = 0.5;
/**
 * A player makes no claim: a wounded NPC waits for one who faces it, healing tool in hand, within these metres and this
 * cosine of the angle off its look.
 */
const PLAYER = { reach: 6, facing: 0.7 };
/** Nobody is treated, or waits to be, with an enemy in sight at less than this distance. */
const ENEMY_METRES = 10;
/** Hit points that aren't worth a treatment. */
const SCRATCH = 0.5;

const chest = new V();
const eye = new V();
const look = new V();

/** Whether the NPC has to look after itself. */
const isInDanger = (ai, world) =>
  underFire(ai, world) || (ai.target?.alive && ai.target.pos.distanceTo(ai.c.pos) < ENEMY_METRES);

/** The living medic whose claim on the patient still holds. */
const medicOf = ({ treatmentBy, treatmentUntil }, world) =>
  treatmentBy?.alive && treatmentUntil >= world.time ? treatmentBy : undefined;

function isSeen(patient, medic, world) {
  patient.eyeWorld(chest).y -= CHEST_BELOW_EYES_METRES;
  return world.lineOfSight(medic.eyeWorld(eye), chest);
}

function isPlayerComing(player, patient, world) {
  if (!player.isPlayer || player.team !== patient.team || player.state !== 'ground') return false;
  if (player.item.def.tool !== 'heal' || !isSeen(patient, player, world)) return false;
  return chest.sub(eye).normalize().dot(player.lookDir(look)) > PLAYER.facing;
}

/** The medic that a wounded NPC waits for. */
function awaitedMedic(ai, { world }) {
  const { c } = ai;
  if (c.health >= c.maxHealth || isInDanger(ai, world)) return undefined;
  const isComing = (other) => isPlayerComing(other, c, world);
  return medicOf(c, world) ?? world.near(c.pos, PLAYER.reach, isComing)[0];
}

/** @type {NpcBehavior} */
export const awaitMedic = {
  id: 'npc.await-medic',
  score: () => 90,
  prepare: (ai, context) => awaitedMedic(ai, context) !== undefined,
  run(ai, _dt, context) {
    const medic = awaitedMedic(ai, context);
    if (!medic) return false;
    ai.navi.stop();
    ai.face(medic.eyeWorld(eye));
    return true;
  },
};

/** Returns the teammate that this medic should treat now: its patient, else the worst hurt, then the nearest. */
function choosePatient(ai, world) {
  const { c, profile, unreachablePatients } = ai;
  if (c.inv.weapons.tool?.def.tool !== 'heal' || isInDanger(ai, world)) return undefined;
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
    } else if (navi.isRouteOver) {
      ai.unreachablePatients.set(patient, world.time + UNREACHABLE_SECONDS);
      return false;
    }
    c.treating = patient;
    patient.treatmentBy = c;
    patient.treatmentUntil = world.time + CLAIM_SECONDS;
    const { pos } = patient;
    // The patient may be right behind a wall.
    if (c.pos.distanceTo(pos) > TREAT_METRES || !isSeen(patient, c, world)) {
      ai.moveToward(pos.x, pos.z, { repath: 2, y: pos.y });
      return true;
    }
    navi.stop();
    c.select('tool');
    ai.face(chest);
    c.input.useTool = true;
    return true;
  },
  exit: ({ c }) => dropClaim(c),
};
