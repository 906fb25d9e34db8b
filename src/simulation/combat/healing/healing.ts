import type { ToolDefinition } from '#content/stock/items/itemDefinition.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { type HealingWorld, heal } from './heal.ts';

const CHEST_BELOW_EYES_METRES = 0.5;
/** The cosine of the largest angle between the medic's look and the patient. */
const FACING_COS = 0.7;

const eye = new V();
const chest = new V();
const look = new V();
const toPoint = new V();

const healToolOf = ({ item: { def } }: CharacterState): ToolDefinition | undefined =>
  def.kind === 'tool' && def.tool === 'heal' ? def : undefined;

/** Lets characters who use a healing tool treat a wounded teammate in front of them. */
export class Healing {
  readonly #world: HealingWorld;

  constructor(world: HealingWorld) {
    this.#world = world;
  }

  canTreat(medic: CharacterState, patient: CharacterState | undefined): patient is CharacterState {
    const tool = healToolOf(medic);
    if (!tool || !patient || patient === medic || patient.team !== medic.team) return false;
    if (medic.state !== 'ground' || patient.state !== 'ground' || medic.sprinting) return false;
    if (patient.health >= patient.maxHealth || medic.pos.distanceTo(patient.pos) > (tool.reach ?? 0))
      return false;
    patient.eyeWorld(chest).y -= CHEST_BELOW_EYES_METRES;
    if (this.#faces(medic, chest)) return true;
    // The head of somebody lying is ahead of the body, where it may be under or behind a medic who also lies.
    const { x, y, z } = patient.pos;
    return patient.prone > 0 && this.#faces(medic, chest.set(x, y + patient.eyeHeight / 2, z));
  }

  #faces(medic: CharacterState, point: V): boolean {
    toPoint.subVectors(point, medic.eyeWorld(eye)).normalize();
    return medic.lookDir(look).dot(toPoint) > FACING_COS && this.#world.lineOfSight(eye, point);
  }

  /** The nearest character that the medic can treat. */
  target(medic: CharacterState): CharacterState | undefined {
    let nearest: CharacterState | undefined;
    let nearestDistance = Infinity;
    for (const patient of this.#world.characters) {
      const distance = medic.pos.distanceToSquared(patient.pos);
      if (distance >= nearestDistance || !this.canTreat(medic, patient)) continue;
      nearest = patient;
      nearestDistance = distance;
    }
    return nearest;
  }

  /** Whom the medic treats, or could treat. */
  patientOf(medic: CharacterState): { name: string; health: number; treated: boolean } | undefined {
    const treated = medic.healingTarget;
    const patient = treated ?? this.target(medic);
    return patient && { name: patient.name, health: patient.health, treated: treated !== undefined };
  }

  /** The help that a character has just been given, in words. */
  helpFor({ healedT, healedBy, resuppliedT }: CharacterState): string | undefined {
    if (resuppliedT > 0) return 'Ammunition received';
    if (healedT > 0) return healedBy?.name ? `Healed by ${healedBy.name}` : 'Healed';
    return undefined;
  }

  update(dt: number): void {
    for (const medic of this.#world.characters) {
      medic.healingTarget = undefined;
      const tool = medic.input.useTool ? healToolOf(medic) : undefined;
      if (!tool) continue;
      const patient = medic.isPlayer ? this.target(medic) : medic.treating;
      if (!this.canTreat(medic, patient)) continue;
      medic.healingTarget = patient;
      heal(this.#world, medic, patient, (tool.rate ?? 0) * dt);
    }
  }
}
