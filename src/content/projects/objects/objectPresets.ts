// The starting points for new objects. They use only the engine's own components.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import type { AssemblyConnection } from '#content/documents/assembly.ts';
import { freezeData } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import {
  BREAKAWAY_SIGN,
  BUTTON_SIZE,
  builtinPreset,
  CHARGE,
  DETONATOR,
  DOOR_DEFINITION,
  GAS_CANISTER,
  LAMP_DEFINITION,
  WALL_SWITCH_DEFINITION,
} from './presetDefinitions.ts';
import type { PresetShape } from './presetModels.ts';

/**
 * Describes one starting point as plain data. Adding a preset puts its objects, and its assembly
 * if it has one, into a project, so ids and positions here are proposals for that project and not
 * fixed names.
 */
export interface ObjectPreset {
  readonly label: string;
  readonly summary: string;
  /** What to set next, and the ids of the controls for it. */
  readonly configure: string;
  /**
   * Plain strings to the compiler: a control id that is misspelt or later renamed still compiles,
   * so change these together with the form.
   */
  readonly fields: readonly string[];
  /**
   * Order matters. The first object is the one selected after adding: a pack of three objects that
   * takes the lamp with its switch selects index 3, the new lamp.
   */
  readonly objects: readonly {
    /**
     * Unique within the preset. A project that already uses the id gets a numbered one instead:
     * with `lamp` and `lamp-2` taken, the next is `lamp-3`.
     */
    readonly id: string;
    /**
     * Left out where the object has no built-in model, as with the wall, the door and the trigger.
     * The type comes from the shape table, so a shape that doesn't exist there fails to compile.
     */
    readonly modelKind?: PresetShape;
    /**
     * When `modelKind` is set, the size must equal the outer bounds of that model on each axis.
     * Changing one without the other breaks the preset test.
     */
    readonly definition: AuthoredObject;
  }[];
  /**
   * Present where the preset's objects work as a wired pair, and then holds both the placing and
   * the wiring.
   */
  readonly assembly?: {
    /**
     * Takes a number in the same way as object ids: a second `lamp-with-switch` in one project
     * becomes `lamp-with-switch-2`.
     */
    readonly id: string;
    readonly label: string;
    /** `object` is the id of one of the preset's objects. */
    readonly parts: readonly {
      /**
       * Names the part for `connections`. It is separate from the object's id, so the wiring
       * doesn't change when an object gets a numbered id.
       */
      readonly id: string;
      /**
       * The compiler doesn't check this link, because the type is only a string. It has to match
       * an `id` in `objects` above.
       */
      readonly object: string;
      /**
       * The centre of the part, not its foot. A part that stands on the ground therefore needs
       * half its height as y: the lamp is 1.45 high and sits at 0.725, the wall switch is 0.22
       * high and sits at 0.11.
       */
      readonly position: Vector3Tuple;
    }[];
    /**
     * `from` and `to` are part ids, and the signal runs from the switch or button to the part it
     * drives. The input has to suit the receiver: `power` for the lamp, `activate` for the
     * charge's timer.
     */
    readonly connections: readonly AssemblyConnection[];
  };
}

/**
 * Replaces the built-in lamp's size so that the box fits the workshop's lamp model. The shade's
 * lower radius of 0.3 gives the width of 0.6, and the foot at −0.725 and the top at 0.725 give the
 * height of 1.45.
 */
const LAMP_SIZE = [0.6, 1.45, 0.6] as const;
/**
 * Shared by both crate presets because they use the same model. Its slats are 0.85 wide, its posts
 * 0.85 high, and the posts' outer faces lie at z = ±0.425.
 */
const CRATE_SIZE = [0.85, 0.85, 0.85] as const;

/**
 * `satisfies` checks each entry but keeps the exact keys, which the id type below is made from. An
 * annotation with `Record<string, ObjectPreset>` would widen them to any string. The order of the
 * entries is the order of the list that users see.
 */
const presets = {
  'switch-lamp': {
    label: 'Lamp with a wall switch',
    summary: 'A lamp and a separate wall switch, already wired together as a saved assembly.',
    configure: 'Pick the light color, strength and range on the lamp, and the switch label on the switch.',
    fields: ['light-color', 'light-intensity', 'light-range', 'starts-on', 'switch-label'],
    objects: [
      { id: 'lamp', modelKind: 'lamp', definition: { ...LAMP_DEFINITION, size: LAMP_SIZE } },
      { id: 'wall-switch', modelKind: 'switch', definition: WALL_SWITCH_DEFINITION },
    ],
    assembly: {
      id: 'lamp-with-switch',
      label: 'Lamp with switch',
      parts: [
        { id: 'part-1', object: 'lamp', position: [0, LAMP_SIZE[1] / 2, 0] },
        { id: 'part-2', object: 'wall-switch', position: [0.9, WALL_SWITCH_DEFINITION.size[1] / 2, 0] },
      ],
      connections: [{ from: 'part-2', to: 'part-1', input: 'power' }],
    },
  },
  breakable: {
    label: 'Breakable object',
    summary: 'A crate that falls with physics and breaks after enough damage.',
    configure: 'Set Health: how much damage it takes before it breaks.',
    fields: ['object-health', 'physics-mode', 'object-mass'],
    objects: [
      {
        id: 'breakable-crate',
        modelKind: 'crate',
        definition: {
          label: 'Breakable crate',
          size: CRATE_SIZE,
          color: 0x936744,
          physics: { mode: 'dynamic', mass: 20 },
          components: { health: { maximum: 60 } },
        },
      },
    ],
  },
  'physics-prop': {
    label: 'Movable physics prop',
    summary: 'A crate that players can push and that falls and tumbles with physics.',
    configure:
      'Set its Model scale, then "Fit collision box to model", and its Mass: shots, blasts and vehicles move heavier props less.',
    fields: ['physics-mode', 'object-mass', 'model-scale'],
    objects: [
      {
        id: 'barrel',
        modelKind: 'crate',
        definition: {
          label: 'Movable crate',
          size: CRATE_SIZE,
          color: 0x4f6d8a,
          physics: { mode: 'dynamic', mass: 25 },
        },
      },
    ],
  },
  'fixed-prop': {
    label: 'Fixed wall / solid prop',
    summary: 'A solid wall that stays where you place it.',
    configure: 'Choose dimensions and collision.',
    fields: ['size-x', 'size-y', 'size-z'],
    objects: [
      {
        id: 'wall',
        definition: {
          label: 'Solid wall',
          size: [2, 2.4, 0.2],
          color: 0x9a9388,
          physics: { mode: 'fixed', mass: 80 },
        },
      },
    ],
  },
  'breakaway-pole': {
    label: 'Breakaway sign pole',
    summary: 'A fixed sign that breaks loose after damage or a strong collision.',
    configure: 'Choose the health or impact needed to break it loose.',
    fields: ['release-health', 'release-impact'],
    objects: [{ id: 'breakaway-sign', modelKind: 'pole', definition: BREAKAWAY_SIGN }],
  },
  canister: {
    label: 'Explosive gas canister',
    summary: 'A cylinder with valve that can explode when damaged.',
    configure: 'Set health, blast radius and allowed damage sources.',
    fields: ['object-health', 'explosion-damage', 'explosion-radius'],
    objects: [{ id: 'gas-canister', modelKind: 'canister', definition: GAS_CANISTER }],
  },
  'timed-charge': {
    label: 'Timed charge with detonator',
    summary: 'Use a linked world button to start the charge timer.',
    configure: 'Change fuse duration and blast, then test the saved linked assembly.',
    fields: ['timer-duration', 'explosion-radius', 'interaction-label'],
    objects: [
      { id: 'charge', modelKind: 'charge', definition: CHARGE },
      { id: 'detonator', modelKind: 'button', definition: DETONATOR },
    ],
    assembly: {
      id: 'charge-and-detonator',
      label: 'Charge with placed detonator',
      parts: [
        { id: 'part-1', object: 'charge', position: [0, CHARGE.size[1] / 2, 0] },
        { id: 'part-2', object: 'detonator', position: [1.8, BUTTON_SIZE[1] / 2, 0] },
      ],
      connections: [{ from: 'part-2', to: 'part-1', input: 'activate' }],
    },
  },
  door: {
    label: 'Hinged door',
    summary: 'A door that opens and closes when used. Import a door leaf model to replace the box.',
    configure: 'Choose the hinge edge, opening angle and direction.',
    fields: ['object-door-hinge', 'object-door-angle', 'object-door-duration', 'object-door-swing'],
    objects: [{ id: 'door', definition: DOOR_DEFINITION }],
  },
  lamp: {
    label: 'Lamp only',
    summary: 'A light that a switch or trigger can control.',
    configure: 'Pick the light color, strength and range.',
    fields: ['light-color', 'light-intensity', 'light-range', 'starts-on'],
    objects: [
      { id: 'lamp', modelKind: 'lamp', definition: { ...builtinPreset('engine.lamp'), size: LAMP_SIZE } },
    ],
  },
  switch: {
    label: 'Switch only',
    summary: 'A switch players use with F; wire it to lamps or doors.',
    configure: 'Set the label players see when they look at it.',
    fields: ['switch-label', 'starts-on'],
    objects: [
      {
        id: 'switch',
        modelKind: 'button',
        definition: { ...builtinPreset('engine.button'), size: BUTTON_SIZE },
      },
    ],
  },
  trigger: {
    label: 'Trigger area',
    summary: 'An invisible sensor that switches on while a person is nearby.',
    configure: 'Set the detection radius.',
    fields: ['trigger-radius'],
    objects: [{ id: 'trigger', definition: builtinPreset('engine.trigger') }],
  },
} satisfies Record<string, ObjectPreset>;

/**
 * Follows the keys of `presets`, so a new entry extends it without further work. Ids that arrive
 * as ordinary strings still need a check at run time.
 */
export type ObjectPresetId = keyof typeof presets;

/** In the order of the preset list. */
export const OBJECT_PRESETS: Readonly<Record<ObjectPresetId, ObjectPreset>> = freezeData(presets);
