import { cloneData, presentFields } from '#core/plainData.ts';

/** A character's input state. Controllers write it before every step; the character only reads it. */
export interface CharacterInput {
  /** −1 to 1: left to right. */
  moveX: number;
  /** −1 to 1: backward to forward. */
  moveY: number;
  sprint: boolean;
  /** Aims down the sights. */
  aim: boolean;
  /** Held, not toggled. */
  crouch: boolean;
  prone?: boolean;
  /** −1 to 1: left to right. */
  lean?: number;
  useTool?: boolean;
  /** The trigger of a vehicle's primary weapon. On foot, controllers call `attack` instead. */
  fire?: boolean;
  /** The trigger of a vehicle's secondary weapon. */
  fire2?: boolean;
  /** Ascends in an aircraft. */
  up?: boolean;
  down?: boolean;
  /** The input profile's action values, for movement and vehicle controllers. */
  controlActions?: Readonly<Record<string, boolean | number>>;
  /** −1 to 1: pulls or pushes the object held by the tool. */
  toolWheel?: number;
  /** Mouse delta that rotates the object held by the tool. */
  toolRotate?: readonly [number, number] | undefined;
}

/** An input with every field, because a package's movement may read any of them. */
export type CompleteInput = Required<Omit<CharacterInput, 'toolRotate'>> & {
  toolRotate: CharacterInput['toolRotate'];
};

export const neutralInput = (): CompleteInput => ({
  moveX: 0,
  moveY: 0,
  sprint: false,
  aim: false,
  crouch: false,
  prone: false,
  lean: 0,
  useTool: false,
  fire: false,
  fire2: false,
  up: false,
  down: false,
  controlActions: {},
  toolWheel: 0,
  toolRotate: undefined,
});

/** A copy for packages' controllers. It is plain data, so that they can keep it in their memory. */
export const copyInput = <Input extends object>(input: Input): Input =>
  cloneData(presentFields(input)) as Input;
