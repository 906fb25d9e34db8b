import { cloneData } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** A revocable handle to inspect or release an NPC's controller, valid while that controls the character. */
export interface NpcControl {
  /** The controller's own description of its state, if it has one. */
  inspect(): unknown;
  release(): unknown;
}

interface NpcController {
  inspect?(): unknown;
  release(): unknown;
}

interface Grant {
  /** Weak, so that a retained handle doesn't retain the controller. */
  readonly controller: WeakRef<NpcController>;
  /** Throws if the controller no longer controls its character. */
  readonly validate: (controller: NpcController) => void;
}

const grants = new WeakMap<NpcControl, Grant>();

export function npcControl(
  controller: NpcController,
  validate: (controller: NpcController) => void,
): NpcControl {
  const current = (): NpcController => {
    const grant = grants.get(handle);
    const granted = grant?.controller.deref();
    if (!granted) throw new Error('NPC controller has expired');
    grant?.validate(granted);
    return granted;
  };
  const handle = Object.freeze<NpcControl>({
    inspect: () => cloneData(current().inspect?.()),
    release: () => current().release(),
  });
  grants.set(handle, { controller: new WeakRef(controller), validate });
  return handle;
}

/** Revokes the handle; every later call throws. */
export function revokeNpcControl(handle: NpcControl): void {
  grants.delete(handle);
}

/** Issues the NPC control handles of one round. They are revoked when their character is removed or the round ends. */
export function npcControls({ world, closing, actor }: ServiceContext) {
  const issued = new Map<Character, Set<NpcControl>>();
  const revokeAll = (character: Character): void => {
    issued.get(character)?.forEach(revokeNpcControl);
    issued.delete(character);
  };
  closing.add(() => {
    for (const character of [...issued.keys()]) revokeAll(character);
  });
  closing.add(world.events.on('actorRemoved', ({ actor: gone }) => revokeAll(gone as Character)));

  /** Issues a handle to the character's current controller. */
  return (character: Character, controller: NpcController): NpcControl => {
    const control = npcControl(controller, (current) => {
      if (actor(character).brain !== current) throw new Error('NPC controller has been replaced');
    });
    const controls = issued.get(character) ?? new Set();
    issued.set(character, controls.add(control));
    return control;
  };
}
