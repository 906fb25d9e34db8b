import { V } from '#core/vector.ts';
import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { isGun, projectileOf } from '#simulation/combat/weapons/emitters.ts';
import type { Inventory } from '#simulation/inventory/inventory.ts';
import { inventoryState } from './inventoryState.ts';
import { bySlot, type ItemState, type SlotStates } from './itemState.ts';
import type { ReplicationSource } from './replicationSource.ts';
import { secondsLeft } from './secondsLeft.ts';

/** The name tag: a text, none, or the client's default. */
export interface LabelState {
  readonly text?: string;
  readonly none?: true;
  readonly auto?: true;
}

const DEFAULT_LABEL: LabelState = Object.freeze({ auto: true });
const NO_LABEL: LabelState = Object.freeze({ none: true });

const scratch = new V();

const OWNER = { visibility: 'owner' } as const;
const PUBLIC = { visibility: 'public' } as const;

/** A character's replicated state: public fields for all clients, private ones for its owner only. */
export const CHARACTER_STATE = {
  owner: (character) => character,
  fields: {
    identity: {
      ...PUBLIC,
      read: (character) => ({
        id: character.id,
        name: character.name,
        team: character.team,
        classId: character.classId ?? null,
        modelId: character.modelId,
        shirt: character.shirt,
        isPlayer: character.isPlayer,
        role: character.role ?? null,
        bodyId: character.bodyId,
        roleOwner: character.roleOwner ?? null,
        variation: character.variation,
        // A round may change its roles, and players predict their own movement.
        speed: character.roleDef?.speed ?? 1,
        noSprint: character.roleDef?.noSprint === true,
      }),
    },
    tag: { ...PUBLIC, perViewer: true, read: label },
    transform: {
      ...PUBLIC,
      read: (character) => ({
        position: feet(character).toArray(),
        local: character.local.toArray(),
        yaw: character.yaw,
        pitch: character.pitch,
        velocity: character.velocity(scratch).toArray(),
      }),
    },
    pose: { ...PUBLIC, read: pose },
    attachment: {
      ...PUBLIC,
      read: ({ boat, vehicle, seat, vseat }, { replication }) => ({
        boat: replication.id(boat) ?? null,
        vehicle: replication.id(vehicle) ?? null,
        seat: (seat ? seat.boat.seats.indexOf(seat) : vseat) ?? null,
      }),
    },
    clothing: { ...PUBLIC, read: clothing },
    vitals: {
      ...OWNER,
      read: ({ health, armor, armorMax, stamina }) => ({ health, armor, armorMax, stamina }),
    },
    movement: {
      ...OWNER,
      read: (character) => ({
        // Airborne velocity. Ground velocity is in the transform.
        velocity: character.vel.toArray(),
        staminaIdle: character.staminaIdle,
        exhausted: character.exhausted,
        stateT: character.stateT,
        movementController: character.movementController ?? null,
        inputProfile: character.inputProfile ?? null,
        controllerState: character.controllerState,
      }),
    },
    wallet: { ...OWNER, read: ({ cash, points }) => ({ cash, points }) },
    inventory: { ...OWNER, read: inventoryState },
  },
} satisfies StateSchema<Character, ReplicationSource, Character>;

type Clothing = SlotStates<Pick<ItemState, 'id' | 'color' | 'pieces'>>;

const clothingCache = new WeakMap<Inventory, { readonly version: number; readonly clothing: Clothing }>();

/** Cached by inventory version: every character is read many times a second, and clothes rarely change. */
function clothing({ inv }: Character): Clothing {
  const { slots, version } = inv;
  let last = clothingCache.get(inv);
  if (last?.version !== version) {
    const clothing = bySlot(slots, (item) => ({
      id: item.id,
      color: item.color ?? null,
      pieces: item.pieces ?? null,
    }));
    last = { version, clothing: Object.freeze(clothing) };
    clothingCache.set(inv, last);
  }
  return last.clothing;
}

const textLabels = new WeakMap<Character, LabelState>();

/** Returns the same object for the same text: most viewers who see a character's label see the same one. */
function textLabel(character: Character, text: string): LabelState {
  let label = textLabels.get(character);
  if (label?.text !== text) {
    label = Object.freeze({ text });
    textLabels.set(character, label);
  }
  return label;
}

function label(character: Character, { guard, mode }: ReplicationSource, viewer?: Character): LabelState {
  if (!mode?.tag) return DEFAULT_LABEL;
  try {
    const text = mode.tag(character, viewer?.participant);
    if (text === undefined) return DEFAULT_LABEL;
    return text === null ? NO_LABEL : textLabel(character, String(text));
  } catch (failure) {
    guard.report('The labels of the mode', failure);
    return DEFAULT_LABEL;
  }
}

/** The dead go on moving with their boat, which `pos` doesn't follow, and distant characters aren't sent. */
const feet = ({ boat, local, pos }: Character): V => (boat ? boat.toWorld(local, scratch) : pos);

function pose(character: Character, { replication }: ReplicationSource) {
  const { item, swing, healingTarget } = character;
  return {
    state: character.state,
    lean: character.lean,
    crouch: character.crouch,
    prone: character.prone,
    moving: character.moving,
    sprinting: character.sprinting,
    aimT: character.aimT,
    reloadT: secondsLeft(character.reloadT),
    fireAnim: character.fireAnim,
    throwAnim: character.throwAnim,
    activity: character.activity ?? null,
    creatorMode: character.creatorMode ?? null,
    held: item.id,
    attachments: ('attachmentIds' in item.def && item.def.attachmentIds) || [],
    swingPhase: swing ? swing.t / swing.def.swing : -1,
    // Everyone sees who is being treated, and how much longer a swimmer can swim.
    ...(healingTarget && { patient: replication.id(healingTarget) ?? null }),
    ...(!healingTarget && character.state === 'swim' && { stamina: Math.round(character.stamina) }),
    // Everyone sees whether there is a rocket in a launcher.
    ...(isGun(item) && projectileOf(item.def) && !item.ammo && { isSpent: true }),
  };
}
