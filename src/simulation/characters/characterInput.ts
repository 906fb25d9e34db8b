/** What a character's controller asks of it. Controllers write it before every step; the character only reads it. */
export interface CharacterInput {
  /** −1 to 1: left to right. */
  moveX: number;
  /** −1 to 1: back to ahead. */
  moveY: number;
  sprint: boolean;
  /** Aims down the sights. */
  aim: boolean;
  /** Held. */
  crouch: boolean;
  /** Wants to lie. */
  prone?: boolean;
  /** −1 to 1: left to right. */
  lean?: number;
  useTool?: boolean;
  /** The trigger of a vehicle's gun. On foot controllers attack instead. */
  fire?: boolean;
  /** The trigger of its second weapon. */
  fire2?: boolean;
  /** Climbs, in what flies. */
  up?: boolean;
  down?: boolean;
  /** What the input profile's actions say, for movement and vehicle controllers. */
  controlActions?: Readonly<Record<string, boolean | number>>;
  /** −1 to 1: pulls or pushes what the tool holds. */
  toolWheel?: number;
  /** Turns it, by how the mouse moved. */
  toolRotate?: readonly [number, number];
}

export const restingInput = (): CharacterInput => ({
  moveX: 0,
  moveY: 0,
  sprint: false,
  aim: false,
  crouch: false,
});
