import { HAND_BELOW_GRIP } from '#client/models/characters/animation/gunHands.ts';
import type { GripPoint, WeaponBlock } from '#content/definitions/weapons/weaponBlock.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { V } from '#core/vector.ts';
import { Euler, Group, MeshStandardMaterial } from '#scene/three.ts';
import { weaponBlock } from '#simulation/combat/weapons/gunView.ts';
import { staticArm } from './hands/arm.ts';
import type { GunHolds } from './hands/gunHolds.ts';
import { type Hold, SKIN } from './hands/hand.ts';

/** Default grips relative to a grip point, where the palm touches the gun. The gun's thickness there is unknown. */
const RIGHT: Hold = {
  side: 'right',
  at: [0, -HAND_BELOW_GRIP, 0],
  bar: [0.0165, 0.023],
  trigger: 0.025,
  thumb: [0, 0.966, -0.26],
  wrist: [0, 0, 1],
  elbow: [0.13, -0.26, 0.28],
};
const LEFT: Hold = {
  side: 'left',
  at: [0.028, 0.046, 0],
  bar: [0.023, 0.025],
  thumb: [0, 0, -1],
  wrist: [-0.86, -0.51, 0],
  elbow: [-0.17, -0.25, 0.33],
};

const angles = new Euler();

function atGrip(hold: Hold, { position = [0, 0, 0], rotation = [0, 0, 0] }: Partial<GripPoint>): Hold {
  angles.set(...rotation);
  const turned = (point: Hold['at']): V => new V(...point).applyEuler(angles);
  const placed = (point: Hold['at']): Hold['at'] =>
    turned(point)
      .add(new V(...position))
      .toArray();
  const { at, elbow, thumb, wrist } = hold;
  return {
    ...hold,
    at: placed(at),
    elbow: placed(elbow),
    thumb: turned(thumb).toArray(),
    wrist: turned(wrist).toArray(),
  };
}

/** The grips of an authored gun, in its local space. */
export const weaponHolds = ({
  primaryGrip = {} as GripPoint,
  secondaryGrip,
}: Partial<WeaponBlock> = {}): GunHolds => ({
  right: atGrip(RIGHT, primaryGrip),
  ...(secondaryGrip && { left: atGrip(LEFT, secondaryGrip) }),
});

/** Builds hands at the grips of an authored gun, in its local space. The caller disposes them. */
export function createWeaponHands(definition: ItemDefinition, { transparent = false } = {}): Group {
  const material = new MeshStandardMaterial({
    color: SKIN,
    roughness: 0.8,
    ...(transparent && { transparent, opacity: 0.65 }),
  });
  const { right, left } = weaponHolds(weaponBlock(definition));
  const hands = new Group();
  hands.name = 'weapon-hands';
  hands.add(staticArm(right, material));
  if (left) hands.add(staticArm(left, material));
  return hands;
}
