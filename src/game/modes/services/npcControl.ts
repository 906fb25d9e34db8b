import { cloneData } from '#core/plainData.ts';
import type { Character } from '#simulation/characters/character.ts';
import type { ServiceContext } from './serviceContext.ts';

/** Lets a mode look at what leads a character of the game, and end it, for as long as it leads that character. */
export interface NpcControl {
  /** What the leader says of itself, if it says anything. */
  inspect(): unknown;
  release(): unknown;
}

export interface NpcController {
  inspect?(): unknown;
  release(): unknown;
}

interface Grant {
  /** A handle that somebody keeps doesn't keep the controller. */
  readonly controller: WeakRef<NpcController>;
  /** Throws when the controller leads nobody any more. */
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

/** From now on the handle is good for nothing. */
export function revokeNpcControl(handle: NpcControl): void {
  grants.delete(handle);
}

/** Hands out the controls of one round. They end with their character, or with the round. */
export function npcControls({ world, closing, actor }: ServiceContext) {
  const issued = new Map<Character, Set<NpcControl>>();
  const revokeAll = (person: Character): void => {
    issued.get(person)?.forEach(revokeNpcControl);
    issued.delete(person);
  };
  closing.add(() => {
    for (const person of [...issued.keys()]) revokeAll(person);
  });
  closing.add(world.events.on('actorRemoved', ({ actor: gone }) => revokeAll(gone as Character)));

  /** The control of whatever leads the character now. */
  return (person: Character, controller: NpcController): NpcControl => {
    const control = npcControl(controller, (current) => {
      if (actor(person).brain !== current) throw new Error('NPC controller has been replaced');
    });
    const controls = issued.get(person) ?? new Set();
    issued.set(person, controls.add(control));
    return control;
  };
}
