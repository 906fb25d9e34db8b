// Limb poses of simple bodies: rotations about the X axis, in radians. Limbs that a pose doesn't set keep their angle.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import type { Object3D } from '#scene/three.ts';

export interface PosedLimbs {
  readonly legL: Object3D;
  readonly legR: Object3D;
  readonly armL: Object3D;
  readonly armR: Object3D;
}

interface Activity {
  /** Metres by which the whole body moves down and back. */
  readonly drop: number;
  readonly back: number;
  /** `k` is a per-character phase offset. */
  apply(limbs: PosedLimbs, time: number, k: number): void;
}

function legs({ legL, legR }: PosedLimbs, left: number, right: number): void {
  legL.rotation.x = left;
  legR.rotation.x = right;
}

function arms({ armL, armR }: PosedLimbs, left: number, right: number): void {
  armL.rotation.x = left;
  armR.rotation.x = right;
}

/** A throw overrides the right arm's angle. */
const thrown = (throwAnim: number, otherwise: number): number =>
  throwAnim > 0 ? -2.8 * throwAnim : otherwise;

const SIT = Math.PI / 2;

const activity: Readonly<Record<'sit' | 'chat' | 'phone' | 'look' | 'cower' | 'hands', Activity>> = {
  sit: {
    drop: 0.3,
    back: 0.32,
    apply(limbs) {
      legs(limbs, -SIT, -SIT);
      arms(limbs, -0.35, -0.35);
    },
  },
  chat: {
    drop: 0,
    back: 0,
    apply(limbs, time, k) {
      const share = Math.sin(0.7 * time + k) > 0 ? 1 : 0.15;
      arms(limbs, -0.15, -0.55 + 0.35 * Math.sin(3.1 * time + k) * share);
    },
  },
  phone: { drop: 0, back: 0, apply: (limbs) => arms(limbs, -0.1, -2.55) },
  look: {
    drop: 0,
    back: 0,
    apply(limbs, time, k) {
      const swing = 0.05 + 0.03 * Math.sin(0.5 * time + k);
      arms(limbs, swing, swing);
    },
  },
  cower: {
    drop: 0.45,
    back: 0,
    apply(limbs) {
      legs(limbs, -1.4, -0.6);
      arms(limbs, -2.9, -2.9);
    },
  },
  hands: { drop: 0, back: 0, apply: (limbs) => arms(limbs, -3, -3) },
};

export const pose = {
  stand(limbs: PosedLimbs, walkPhase = 0, throwAnim = 0): void {
    const swing = 0.5 * Math.sin(walkPhase);
    legs(limbs, swing, -swing);
    arms(limbs, -0.6 * swing, thrown(throwAnim, 0.6 * swing));
  },

  seated(limbs: PosedLimbs, time: number, isRowing: boolean): void {
    const pull = isRowing ? 0.45 * Math.sin(4 * time) : 0;
    legs(limbs, -SIT, -SIT);
    arms(limbs, -1.1 + pull, -1.1 + pull);
  },

  air(limbs: PosedLimbs, throwAnim = 0): void {
    legs(limbs, -0.4, 0.2);
    arms(limbs, -2.2, thrown(throwAnim, -2.2));
  },

  swim(limbs: PosedLimbs, time: number, throwAnim = 0): void {
    const kick = 0.3 * Math.sin(5 * time);
    legs(limbs, kick, -kick);
    arms(limbs, -2.6 + 0.5 * Math.sin(7 * time), thrown(throwAnim, -2.6 + 0.5 * Math.sin(7 * time + 2)));
  },

  /** Arms holding an item; `swing` is the progress of a melee swing, or −1 without one. */
  hold(
    limbs: PosedLimbs,
    kind: ItemDefinition['kind'] | string | undefined,
    fireAnim = 0,
    isReloading = false,
    swing = -1,
  ): void {
    if (kind === 'melee') arms(limbs, -0.3, struck(swing));
    else if (kind === 'gun' && isReloading) arms(limbs, -0.9, -0.7);
    else if (kind === 'gun') arms(limbs, -1.3, -SIT + 0.5 * fireAnim);
  },

  dead(limbs: PosedLimbs): void {
    legs(limbs, 0.1, -0.1);
    arms(limbs, -0.4, 0.3);
  },

  activity,
} as const;

/** Arm angle of a melee swing: rises behind the head, then sweeps down across the body. */
function struck(swing: number): number {
  if (swing < 0) return -0.9;
  if (swing < 0.3) return -0.9 - (1.9 * swing) / 0.3;
  return -2.8 + 2.4 * Math.min(1, (swing - 0.3) / 0.25);
}
