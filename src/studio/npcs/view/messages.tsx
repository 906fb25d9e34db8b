import { Fragment } from 'preact';
import { HUMANOID_JOINTS } from '#content/characters/humanoidBones.ts';
import { boneError } from '#content/projects/npcs/inspectNpcAsset.ts';

export const boneSelectId = (joint: string): string => `npc-bone-${joint}`;

/** Opens the sections around a joint's bone, and focuses it. */
function showBone(joint: string): void {
  const select = document.getElementById(boneSelectId(joint));
  for (let node: HTMLElement | null | undefined = select; node; node = node.parentElement) {
    if (node instanceof HTMLDetailsElement) node.open = true;
  }
  select?.focus();
}

/** Lines of text. One about a bone leads to the place where that is chosen. */
export const Messages = ({ text }: { readonly text: string }) =>
  text.split('\n').map((line, index) => {
    const joint = HUMANOID_JOINTS.find((each) => line === boneError(each));
    return (
      <Fragment key={index}>
        {index > 0 && '\n'}
        {joint ? (
          <button type="button" class="text-button" onClick={() => showBone(joint)}>
            {line}
          </button>
        ) : (
          line
        )}
      </Fragment>
    );
  });
