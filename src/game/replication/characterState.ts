import { V } from '#core/vector.ts';
import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Inventory } from '#simulation/inventory/inventory.ts';
import { bySlot, itemState } from './itemState.ts';
import type { ToldWorld } from './toldWorld.ts';

interface Told extends Character {
  /** The mode of the held creator tool. */
  readonly creatorMode?: string;
}

const USUAL_LABEL = Object.freeze({ auto: true });
const NO_LABEL = Object.freeze({ none: true });

const scratch = new V();

const mine = { visibility: 'owner' } as const;
const everybodys = { visibility: 'public' } as const;

/** A character's replicated state: public fields for all clients, private ones for its owner only. */
export const CHARACTER_STATE: StateSchema<Told, ToldWorld, Character> = {
  owner: (person) => person,
  fields: {
    identity: {
      ...everybodys,
      read: (person) => ({
        name: person.name,
        team: person.team,
        classId: person.classId ?? null,
        modelId: person.modelId,
        shirt: person.shirt,
        isPlayer: person.isPlayer,
        role: person.role ?? null,
        bodyId: person.bodyId,
        roleOwner: person.roleOwner ?? null,
      }),
    },
    tag: { ...everybodys, perViewer: true, read: label },
    transform: {
      ...everybodys,
      read: (person) => ({
        position: person.pos.toArray(),
        local: person.local.toArray(),
        yaw: person.yaw,
        pitch: person.pitch,
        velocity: person.velocity(scratch).toArray(),
      }),
    },
    pose: { ...everybodys, read: pose },
    attachment: {
      ...everybodys,
      read: ({ boat, vehicle, seat, vseat }, { replication }) => ({
        boat: replication.id(boat) ?? null,
        vehicle: replication.id(vehicle) ?? null,
        seat: (seat ? seat.boat.seats.indexOf(seat) : vseat) ?? null,
      }),
    },
    clothing: { ...everybodys, read: clothing },
    vitals: {
      ...mine,
      read: ({ health, armor, armorMax, stamina }) => ({ health, armor, armorMax, stamina }),
    },
    movement: {
      ...mine,
      read: (person) => ({
        // Airborne velocity. Ground velocity is in the transform.
        velocity: person.vel.toArray(),
        staminaIdle: person.staminaIdle,
        exhausted: person.exhausted,
        stateT: person.stateT,
        movementController: person.movementController ?? null,
        inputProfile: person.inputProfile ?? null,
        controllerState: person.controllerState,
      }),
    },
    wallet: { ...mine, read: ({ cash, points }) => ({ cash, points }) },
    inventory: {
      ...mine,
      read: ({ inv, held }) => ({
        slots: bySlot(inv.slots, itemState),
        weapons: bySlot(inv.weapons, itemState),
        held: held ?? null,
      }),
    },
  },
};

const dressed = new WeakMap<Inventory, { readonly version: number; readonly clothing: object }>();

/** Cached by inventory version: every character is read many times a second, and clothes rarely change. */
function clothing({ inv }: Character): object {
  const { slots, version } = inv;
  let last = dressed.get(inv);
  if (last?.version !== version) {
    const clothing = bySlot(slots, (item) => ({
      id: item.id,
      color: item.color ?? null,
      pieces: item.pieces ?? null,
    }));
    last = { version, clothing: Object.freeze(clothing) };
    dressed.set(inv, last);
  }
  return last.clothing;
}

function label(person: Character, { guard, mode }: ToldWorld, viewer?: Character): object {
  if (!mode?.tag) return USUAL_LABEL;
  try {
    const text = mode.tag(person, viewer?.participant);
    if (text === undefined) return USUAL_LABEL;
    return text === null ? NO_LABEL : { text: String(text) };
  } catch (failure) {
    guard.report('The labels of the mode', failure);
    return USUAL_LABEL;
  }
}

function pose(person: Told): object {
  const { item, swing } = person;
  return {
    state: person.state,
    lean: person.lean,
    crouch: person.crouch,
    prone: person.prone,
    moving: person.moving,
    sprinting: person.sprinting,
    aimT: person.aimT,
    reloadT: person.reloadT,
    fireAnim: person.fireAnim,
    throwAnim: person.throwAnim,
    activity: person.activity ?? null,
    creatorMode: person.creatorMode ?? null,
    held: item.id,
    attachments: ('attachmentIds' in item.def && item.def.attachmentIds) || [],
    swingPhase: swing ? swing.t / swing.def.swing : -1,
  };
}
