// The procedural humanoid, which needs no file: the fallback for a character that the library lacks.
import { createRig } from './animation/rig.ts';
import { characterFrame, defaultLook } from './characterFrame.ts';
import type { CharacterModel } from './characterModel.ts';
import { isSimulated } from './clips/animationState.ts';
import { BUILDS } from './figure/build.ts';
import { type CharacterLook, dress } from './figure/dress.ts';
import { DEFAULT_TRAITS, type Traits } from './figure/traits.ts';
import { figureBody } from './figureBody.ts';
import { CharacterAnimator } from './motion/characterAnimator.ts';

/** @param gear names of gear pieces */
export function makeProceduralCharacterModel(
  shirt: number,
  gear: readonly string[] = [],
  appearance: Traits = DEFAULT_TRAITS,
): CharacterModel {
  const { traits, recolor, ...frame } = characterFrame(appearance);
  const { group } = frame;
  const rig = createRig(BUILDS[traits.build]);
  group.add(rig.figure);
  const animator = new CharacterAnimator(rig);
  const body = figureBody({
    group,
    root: rig.figure,
    rig,
    traits,
    dress: (look) => dress(look, traits),
    animate(dt, character, time) {
      // It has no clips, so in a preview it just stands.
      if (isSimulated(character)) animator.update(dt, character, time);
      return animator;
    },
  });
  const setLook = (look: CharacterLook): void => {
    recolor(look);
    body.setLook(look);
  };
  setLook(defaultLook(shirt, gear));
  return {
    ...frame,
    ...body,
    setLook,
    setGear: (names) => setLook(defaultLook(shirt, names)),
    dispose() {
      body.dispose();
      group.removeFromParent();
    },
  };
}
