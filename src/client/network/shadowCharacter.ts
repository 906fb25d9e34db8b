import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { neutralInput } from '#simulation/controls/characterInput.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import type { CharacterFields } from './replicas/characterFields.ts';
import { saneNumber, saneVector } from './replicas/interpolation.ts';

/**
 * A stand-in for the character in the state that the server sent, on which movement can be replayed. It inherits from
 * the character, so it has the same methods, body, role and held item, and owns everything that movement changes. It is
 * in no list of the world, and swimming or boarding only changes its state.
 */
export function createShadow(
  character: Character,
  { identity, transform, pose, movement, vitals }: CharacterFields,
): Character {
  const shadow: Character = Object.create(character, {
    // The character's getter uses a private field, which isn't inherited.
    gearSpeed: { get: () => character.gearSpeed },
  });
  return Object.assign(shadow, {
    pos: saneVector(transform?.position),
    moveVel: saneVector(transform?.velocity),
    vel: saneVector(movement?.velocity),
    local: character.local.clone(),
    hitBase: new V(),
    input: neutralInput(),
    roleDef: { ...character.roleDef, speed: saneNumber(identity?.speed ?? 1), noSprint: identity?.noSprint },
    boat: undefined,
    state: pose?.state ?? character.state,
    stateT: movement?.stateT ?? 0,
    stamina: vitals?.stamina ?? character.stamina,
    staminaIdle: movement?.staminaIdle ?? 0,
    exhausted: movement?.exhausted ?? false,
    sprinting: pose?.sprinting ?? false,
    moving: pose?.moving ?? false,
    crouch: saneNumber(pose?.crouch),
    prone: saneNumber(pose?.prone),
    lean: saneNumber(pose?.lean),
    aimT: saneNumber(pose?.aimT),
    reloadT: pose?.reloadT ?? 0,
    controllerState: controllerMemory(movement?.controllerState ?? {}),
    enterWater: () => shadow.setState('swim'),
    splash: () => {},
    board() {
      shadow.setState('deck');
      return true;
    },
  } satisfies Partial<Character>);
}
