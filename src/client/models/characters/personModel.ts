// A person as they are drawn: one skin over a skeleton that moves by itself.
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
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
import { withTriangles } from '../detailLevels.ts';
import { DetailMesh } from '../detailMesh.ts';
import type { CharacterModel } from './characterModel.ts';
import { BUILDS } from './figure/build.ts';
import { BARE_LEGS, type CharacterLook, dress } from './figure/dress.ts';
import { PLAIN, type Traits } from './figure/traits.ts';
import { HeldItem } from './heldItem.ts';
import { bodyPoints, lieAs } from './motion/fallenBody.ts';
import { level } from './motion/level.ts';
import { Movement } from './motion/movement.ts';
import { createRig, type Rig } from './motion/rig.ts';

/** All people are drawn with it: their colours are in their skins. From afar nobody sees that they are round. */
const skinMaterial = new MeshStandardMaterial({ vertexColors: true, roughness: 0.85 });
// What has bones needs programs of its own: a material that things without bones share would change between the two.
const distantMaterial = vertexColorMat.clone();
const shadowMaterial = new MeshDepthMaterial();

/** Metres around the middle of a body: it holds everybody, however they stretch. */
const REACH = 1.45;
const MIDDLE = 0.95;
/** Metres from which on a person is drawn with fewer triangles. */
const DISTANT = 24;

const limb = (x: number, y: number): Object3D => {
  const pivot = new Object3D();
  pivot.position.set(x, y, 0);
  return pivot;
};

/** What people wear whom nobody has dressed. */
const everyday = (shirt: number, gear: readonly string[]): CharacterLook => ({
  ...{ shirt, sleeves: shirt, pants: 0x3a3e49, shoes: 0x2a2a2a },
  pieces: gear.map((name) => ({ name })),
});

/** The drawn skin: near and from afar, both moved by the same skeleton. */
class Skin {
  readonly #near: SkinnedMesh;
  readonly #distant: SkinnedMesh;
  readonly #bounds = new Sphere(new Vector3(0, MIDDLE, 0), REACH);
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
    detail.radius = REACH;
    detail.addLevel(this.#near, 0);
    detail.addLevel(this.#distant, DISTANT / REACH);
    rig.figure.add(detail);
  }

  /** Answers whether anything looks different. */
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

  /** The middle of the body, wherever its bones are. */
  centre(at: Vector3): void {
    this.#bounds.center.copy(at);
  }

  dispose(): void {
    this.#near.geometry.dispose();
    this.#distant.geometry.dispose();
  }

  #mesh(geometry: BufferGeometry, material: MeshStandardMaterial): SkinnedMesh {
    const mesh = shade(new SkinnedMesh(geometry, material));
    // Bones move the skin out of its geometry's own bounds.
    mesh.boundingSphere = this.#bounds;
    mesh.customDepthMaterial = shadowMaterial;
    mesh.bind(this.#rig.skeleton, mesh.matrixWorld);
    return mesh;
  }
}

/** @param gear names of worn pieces */
export function makeProceduralCharacterModel(
  shirt: number,
  gear: readonly string[] = [],
  traits: Traits = PLAIN,
): CharacterModel {
  const rig = createRig(BUILDS[traits.build]);
  const { figure, bones, skeleton } = rig;
  figure.scale.setScalar(traits.height);
  const group = new Group();
  group.add(figure);
  const first = everyday(shirt, gear);
  const skin = new Skin(rig, traits, first);
  const held = new HeldItem(group, bones.PalmR);
  const movement = new Movement(rig);
  const [legL, legR, armL, armR] = [limb(0.12, 0.8), limb(-0.12, 0.8), limb(0.38, 1.45), limb(-0.38, 1.45)];
  const materials = { skin: mat(traits.skin), ...colorsOf(first, traits) };
  let isFalling = false;

  const setLook = (look: CharacterLook): void => {
    if (skin.wear(look)) Object.assign(materials, colorsOf(look, traits));
  };
  return {
    ...{ group, legL, legR, armL, armR, materials, setLook },
    animated: true,
    setGear: (names) => setLook(everyday(shirt, names)),
    setHeld: (model, attachmentIds = [], item) =>
      held.take(model, attachmentIds, item as ItemDefinition | undefined),
    // The body leans when it moves next.
    setLean: () => {},
    updateWeaponPose: (person) => held.placeGun(person),
    updateAnimation(dt, person, time) {
      if (isFalling) return;
      level(figure, group, person);
      movement.update(dt, person, time);
      skeleton.hasMoved = true;
      held.show(movement.holdsGun, movement.holdsItem);
      // Nobody has to walk from bone to bone who finds nothing to draw there.
      bones.Body.visible = movement.holdsItem;
    },
    ragdollPoints: (parent) => bodyPoints(rig, parent),
    detachRagdoll(parent) {
      isFalling = true;
      held.show(false, false);
      parent.add(figure);
      return {
        group: figure,
        render(points) {
          lieAs(rig, points);
          skeleton.hasMoved = true;
          skin.centre(bones.Body.position);
        },
      };
    },
    dispose() {
      held.release();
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
