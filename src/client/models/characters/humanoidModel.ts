// The humanoid model: one skinned mesh over a procedurally animated skeleton.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { withTriangles } from '#scene/detailLevels/detailLevels.ts';
import { DetailMesh } from '#scene/detailLevels/detailMesh.ts';
import { mat, shade, vertexColorMat } from '#scene/materials.ts';
import {
  type BufferGeometry,
  Group,
  MeshDepthMaterial,
  MeshStandardMaterial,
  Object3D,
  SkinnedMesh,
  Sphere,
  Vector3,
} from '#scene/three.ts';
import { createRig, type Rig } from './animation/rig.ts';
import type { CharacterModel } from './characterModel.ts';
import { BUILDS } from './figure/build.ts';
import { BARE_LEGS, type CharacterLook, dress } from './figure/dress.ts';
import { DEFAULT_TRAITS, type Traits } from './figure/traits.ts';
import { HeldItem } from './heldItem.ts';
import { CharacterAnimator } from './motion/characterAnimator.ts';
import { keepUpright } from './motion/keepUpright.ts';
import { applyRagdollPose, bodyPoints } from './motion/ragdollPose.ts';

/** Shared by all characters, which use vertex colours. The distant level needs no smooth shading. */
const skinMaterial = new MeshStandardMaterial({ vertexColors: true, roughness: 0.85 });
// Skinned meshes need their own shader programs; a material shared with static meshes would keep switching.
const distantMaterial = vertexColorMat.clone();
const shadowMaterial = new MeshDepthMaterial();

/** Bounding sphere in metres, large enough for every pose. */
const BOUNDS_RADIUS = 1.45;
const BOUNDS_CENTER_Y = 0.95;
/** Metres from which the low-detail level is rendered. */
const LOD_DISTANCE = 24;

const limb = (x: number, y: number): Object3D => {
  const pivot = new Object3D();
  pivot.position.set(x, y, 0);
  return pivot;
};

/** The default outfit. */
const defaultLook = (shirt: number, gear: readonly string[]): CharacterLook => ({
  ...{ shirt, sleeves: shirt, pants: 0x3a3e49, shoes: 0x2a2a2a },
  pieces: gear.map((name) => ({ name })),
});

/** The near and distant meshes, bound to the same skeleton. */
class Skin {
  readonly #near: SkinnedMesh;
  readonly #distant: SkinnedMesh;
  readonly #bounds = new Sphere(new Vector3(0, BOUNDS_CENTER_Y, 0), BOUNDS_RADIUS);
  readonly #rig: Rig;
  readonly #traits: Traits;
  #worn = '';

  constructor(rig: Rig, traits: Traits, look: CharacterLook) {
    this.#rig = rig;
    this.#traits = traits;
    const { near, distant } = dress(look, traits);
    this.#worn = JSON.stringify(look);
    this.#near = this.#mesh(near, skinMaterial);
    this.#distant = this.#mesh(withTriangles(near, distant), distantMaterial);
    const detail = new DetailMesh();
    detail.radius = BOUNDS_RADIUS;
    detail.addLevel(this.#near, 0);
    detail.addLevel(this.#distant, LOD_DISTANCE / BOUNDS_RADIUS);
    rig.figure.add(detail);
  }

  /** Returns whether the look changed. */
  wear(look: CharacterLook): boolean {
    const worn = JSON.stringify(look);
    if (worn === this.#worn) return false;
    this.#worn = worn;
    const { near, distant } = dress(look, this.#traits);
    this.dispose();
    this.#near.geometry = near;
    this.#distant.geometry = withTriangles(near, distant);
    return true;
  }

  /** Moves the bounding sphere's centre. */
  centre(at: Vector3): void {
    this.#bounds.center.copy(at);
  }

  dispose(): void {
    this.#near.geometry.dispose();
    this.#distant.geometry.dispose();
  }

  #mesh(geometry: BufferGeometry, material: MeshStandardMaterial): SkinnedMesh {
    const mesh = shade(new SkinnedMesh(geometry, material));
    // Bones move vertices outside the geometry's own bounds.
    mesh.boundingSphere = this.#bounds;
    mesh.customDepthMaterial = shadowMaterial;
    mesh.bind(this.#rig.skeleton, mesh.matrixWorld);
    return mesh;
  }
}

/** @param gear names of gear pieces */
export function makeProceduralCharacterModel(
  shirt: number,
  gear: readonly string[] = [],
  traits: Traits = DEFAULT_TRAITS,
): CharacterModel {
  const rig = createRig(BUILDS[traits.build]);
  const { figure, bones, skeleton } = rig;
  figure.scale.setScalar(traits.height);
  const group = new Group();
  group.add(figure);
  const first = defaultLook(shirt, gear);
  const skin = new Skin(rig, traits, first);
  const held = new HeldItem(group, bones.PalmR);
  const animator = new CharacterAnimator(rig);
  const [legL, legR, armL, armR] = [limb(0.12, 0.8), limb(-0.12, 0.8), limb(0.38, 1.45), limb(-0.38, 1.45)];
  const materials = { skin: mat(traits.skin), ...colorsOf(first, traits) };
  let isRagdoll = false;

  const setLook = (look: CharacterLook): void => {
    if (skin.wear(look)) Object.assign(materials, colorsOf(look, traits));
  };
  return {
    ...{ group, legL, legR, armL, armR, materials, setLook },
    animated: true,
    setGear: (names) => setLook(defaultLook(shirt, names)),
    setHeld: (model, attachmentIds = [], item) =>
      held.setItem(model, attachmentIds, item as ItemDefinition | undefined),
    // `updateAnimation` reads the lean from the character.
    setLean: () => {},
    updateWeaponPose: (character) => held.updateGunPose(character),
    updateAnimation(dt, character, time) {
      if (isRagdoll) return;
      keepUpright(figure, group, character);
      animator.update(dt, character, time);
      skeleton.hasMoved = true;
      held.setVisible(animator.holdsGun, animator.holdsItem);
      // Skips the bones' world matrix updates unless an item is attached.
      bones.Body.visible = animator.holdsItem;
    },
    ragdollPoints: (parent) => bodyPoints(rig, parent),
    detachRagdoll(parent) {
      isRagdoll = true;
      held.setVisible(false, false);
      parent.add(figure);
      return {
        group: figure,
        render(points) {
          applyRagdollPose(rig, points);
          skeleton.hasMoved = true;
          skin.centre(bones.Body.position);
        },
      };
    },
    dispose() {
      held.clear();
      skin.dispose();
      skeleton.dispose();
      figure.removeFromParent();
      group.removeFromParent();
    },
  };
}

const colorsOf = ({ shirt, sleeves, pants }: CharacterLook, { skin }: Traits) => ({
  shirt: mat(shirt ?? skin),
  sleeves: mat(sleeves ?? skin),
  pants: mat(pants ?? BARE_LEGS),
});
