import { decorateGun } from '#client/models/attachments/decorateGun.ts';
import { recordSockets } from '#client/models/attachments/mounts.ts';
import { muzzleReach } from '#client/models/attachments/muzzleReach.ts';
import { isRocketIn } from '#client/models/items/guns/rpg.ts';
import { buildItemModel } from '#client/models/items/itemModels.ts';
import type { GunDefinition } from '#content/stock/items/itemDefinition.ts';
import { V } from '#core/vector.ts';
import { Group, type Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { emittersOf } from '#simulation/combat/weapons/emitters.ts';
import { firstPersonGunPose, type GunTransform, newGunPose } from '#simulation/combat/weapons/gunPose.ts';
import { muzzlePoint, weaponBlock } from '#simulation/combat/weapons/gunView.ts';
import { Arm } from './hands/arm.ts';
import { holdsOf } from './hands/gunHolds.ts';
import type { HeldView } from './heldView.ts';
import { weaponHolds } from './weaponHands.ts';

/** Cycling animations: `from` and `to` are seconds after the shot, `back` is the travel in metres. */
const BOLT = { from: 0.25, to: 1.45, back: 0.1, turn: -0.8 };
const PUMP = { from: 0.15, to: 0.6, back: 0.08 };
const DRUM_RADIANS_PER_SECOND = 12;

interface Part {
  readonly node: Object3D;
  /** Rest position. */
  readonly z: number;
}

/** 0 at rest, 1 when fully pulled back. */
const racked = (since: number, { from, to }: { readonly from: number; readonly to: number }): number =>
  since > from && since < to ? Math.sin(((since - from) / (to - from)) * Math.PI) : 0;

/** Viewmodel of a gun: recoil, aiming, cycling and reloading. */
export function gunInHand(model: string, def: GunDefinition): HeldView {
  const weapon = weaponBlock(def);
  const gun = buildItemModel(model, def);
  recordSockets(gun, def.weapon);
  const part = (name: string): Part | undefined => {
    const node = gun.getObjectByName(name);
    return node && { node, z: node.position.z };
  };
  const [drum, warhead, bolt, pump] = ['cylinder', 'warhead', 'bolt', 'pump'].map(part);
  const rig = new Group().add(gun);
  const group = new Group().add(rig);
  const { right, left } = weapon ? weaponHolds(weapon) : holdsOf(model);
  const arms = [right, left].flatMap((hold) => (hold ? new Arm(hold) : []));
  for (const { hand, forearm } of arms) {
    rig.add(hand);
    group.add(forearm);
  }
  const pose: GunTransform = newGunPose();
  let fitted: string | undefined;
  let held = def;

  return {
    group,
    update(character: CharacterState, t: number) {
      const { item, reloadT, cooldown } = character;
      held = item.def.kind === 'gun' ? item.def : def;
      const ids = held.attachmentIds ?? [];
      if (fitted !== `${ids}`) {
        fitted = `${ids}`;
        decorateGun(gun, ids);
      }
      firstPersonGunPose(character, pose);
      rig.position.copy(pose.position);
      rig.quaternion.copy(pose.quaternion);
      rig.scale.setScalar(pose.scale);

      if (drum) drum.node.rotation.y = reloadT > 0 ? t * DRUM_RADIANS_PER_SECOND : 0;
      if (warhead) warhead.node.visible = isRocketIn(character);
      const since = cooldown > 0 ? held.fireInterval - cooldown : 0;
      if (bolt) {
        const pull = racked(since, BOLT);
        bolt.node.position.z = bolt.z + pull * BOLT.back;
        bolt.node.rotation.z = pull * BOLT.turn;
      }
      if (pump) {
        const travel = racked(since, PUMP) * PUMP.back;
        pump.node.position.z = pump.z + travel;
        if (arms[1]) arms[1].hand.position.z = travel;
      }
      for (const arm of arms) arm.reach();
    },
    muzzles() {
      const reach = muzzleReach(held);
      rig.updateWorldMatrix(true, false);
      return emittersOf(held).map(({ position: [x, y, z] = muzzlePoint(held) }) =>
        rig.localToWorld(new V(x, y, z - reach)),
      );
    },
  };
}
