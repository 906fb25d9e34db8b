import { hasLongSleeves } from '#client/models/characters/figure/dress.ts';
import { vertexColorMat } from '#scene/materials.ts';
import { Mesh, type Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { modelOf } from '../../../presentation/placeBody.ts';
import type { SleeveLength } from './forearm.ts';
import { SKIN } from './hand.ts';

/** Node names of the parts of an arm that clothes change. */
export const HAND_NODE = 'hand';
export const FOREARM_NODE = 'forearm';
export const sleeveNode = (length: SleeveLength): string => `${length} sleeve`;

/** Gives first-person arms their character's skin, and the sleeves and gloves that it wears. */
export class ArmClothes {
  readonly #cloth = vertexColorMat.clone();
  readonly #skin = vertexColorMat.clone();
  readonly #gloves = vertexColorMat.clone();
  #dressed: Object3D | undefined;
  #model: object | undefined;
  #version = 0;

  /** Cheap while neither the arms, the character's model nor its inventory change. */
  apply(arms: Object3D, character: CharacterState): void {
    const { inv, model } = character;
    if (arms === this.#dressed && model === this.#model && inv.version === this.#version) return;
    this.#dressed = arms;
    this.#model = model;
    this.#version = inv.version;
    const skin = modelOf(character).materials?.skin.color.getHex() ?? SKIN;
    const look = inv.look({});
    const worn = look.sleeves === undefined ? undefined : sleeveNode(hasLongSleeves(look) ? 'long' : 'short');
    const hand = look.gloves === undefined ? this.#skin : this.#gloves;
    this.#skin.color.setHex(skin);
    this.#gloves.color.setHex(look.gloves ?? skin);
    this.#cloth.color.setHex(look.sleeves ?? skin);
    arms.traverse((node) => {
      if (!(node instanceof Mesh)) return;
      if (node.name === HAND_NODE) node.material = hand;
      // Under a long sleeve only the wrist shows, and a glove covers that.
      if (node.name === FOREARM_NODE) node.material = worn === sleeveNode('long') ? hand : this.#skin;
      if (node.name !== sleeveNode('long') && node.name !== sleeveNode('short')) return;
      node.material = this.#cloth;
      node.visible = node.name === worn;
    });
  }

  dispose(): void {
    for (const material of [this.#cloth, this.#skin, this.#gloves]) material.dispose();
  }
}
