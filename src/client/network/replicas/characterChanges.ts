// Applies the discrete changes of a character's record to its replica.
import { ITEMS } from '#content/stock/items.ts';
import { recordKeys } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { showHeld } from '#simulation/characters/characterModel.ts';
import type { HeldItem, MovementState } from '#simulation/characters/characterState.ts';
import { ROCKS } from '#simulation/characters/equipment/itemInHand.ts';
import { staminaPolicyFor } from '#simulation/characters/movement/staminaPolicy.ts';
import { controllerMemory } from '#simulation/controls/controllerMemory.ts';
import { type ItemInstance, makeItem } from '#simulation/inventory/item.ts';
import type { CharacterFields, Identity, Pose, Vitals, Wallet } from './characterFields.ts';
import type { ReplicaWorld } from './replicaKind.ts';

const MODE_OWNER_PREFIX = 'mode.';

const PLACES_OF_DEATH: ReadonlyMap<MovementState, Character['diedOn']> = new Map([
  ['deck', 'boat'],
  ['seat', 'boat'],
  ['swim', 'water'],
  ['drown', 'water'],
  ['vehicle', 'vehicle'],
]);

const VITALS = recordKeys<keyof Vitals>({ health: true, armor: true, armorMax: true, stamina: true });
const WALLET = recordKeys<keyof Wallet>({ cash: true, points: true });

export function applyIdentity(world: ReplicaWorld, character: Character, identity: Identity): void {
  const { bodyId, modelId } = identity;
  character.name = String(identity.name ?? character.name);
  character.team = identity.team ?? '';
  character.role = identity.role ?? character.role;
  character.isPlayer = identity.isPlayer === true;
  character.roleOwner = identity.roleOwner ?? undefined;
  character.classId = identity.classId ?? undefined;
  const roles = rolesFor(world, character);
  const resolve = (id: string | undefined) =>
    id !== undefined && roles.has(id) ? roles.resolve(id) : undefined;
  character.roleDef = resolve(character.role);
  character.cls = resolve(character.classId);
  if (bodyId && bodyId !== character.bodyId) character.setBody(bodyId);
  if (modelId) character.setCharacterModel(modelId);
}

/** A role of another mode is resolved in a preview, without installing that mode's roles. */
function rolesFor({ packages: { roles }, modes, modeId }: ReplicaWorld, { roleOwner, role = '' }: Character) {
  const owner = roleOwner?.startsWith(MODE_OWNER_PREFIX)
    ? roleOwner.slice(MODE_OWNER_PREFIX.length)
    : undefined;
  if (owner === undefined || owner === modeId || !Object.hasOwn(modes, owner)) return roles;
  const declared = modes[owner]?.roles;
  return declared && Object.hasOwn(declared, role) ? roles.preview(owner, declared) : roles;
}

export function applyPose(character: Character, pose: Pose, isMine: boolean): void {
  const before = character.state;
  character.moving = pose.moving === true;
  character.sprinting = pose.sprinting === true;
  character.activity = pose.activity ?? undefined;
  character.creatorMode = pose.creatorMode ?? 'spawn';
  if (!isMine && pose.stamina !== undefined) character.stamina = pose.stamina;
  if (pose.state !== before) character.setState(pose.state);
  if (pose.state === 'drown') character.diedOn = 'water';
  if (before === 'vehicle' && !character.inVehicle && !isMine) character.model.group.visible = true;
  if (pose.state !== 'dead') showHeld(character);
  else if (before !== 'dead') died(character, before, isMine);
}

function died(character: Character, lastState: MovementState, isMine: boolean): void {
  const place = PLACES_OF_DEATH.get(lastState) ?? 'ground';
  character.diedOn = place;
  // The seat is freed later in the frame.
  character.diedIn = character.vehicle;
  character.lootable = place !== 'water';
  character.model.setHeld();
  character.heldModel = undefined;
  // The player's own body is the death camera.
  if (!isMine && (place === 'ground' || place === 'boat')) character.startRagdoll();
}

/** What another player or an NPC holds: all that is known of their inventory. */
export function heldItemOf({ naturalItem }: Character, { held, attachments, isSpent }: Pose): HeldItem {
  if (naturalItem?.id === held) return naturalItem;
  if (!ITEMS[held]) return ROCKS;
  return withAttachments(makeItem(held, isSpent ? { ammo: 0 } : {}), attachments);
}

/** Fits attachments to a gun that is only looked at. The ids are untrusted. */
export function withAttachments(item: ItemInstance, attachments: unknown): ItemInstance {
  const attachmentIds = Array.isArray(attachments)
    ? attachments.filter((id) => ITEMS[id]?.kind === 'attachment')
    : [];
  if (item.def.kind === 'gun' && attachmentIds.length > 0) item.def = { ...item.def, attachmentIds };
  return item;
}

/** Applies the fields that only the character's own player receives. */
export function applyPrivateFields(
  character: Character,
  { movement, vitals, wallet }: CharacterFields,
): void {
  if (movement) {
    character.movementController = movement.movementController ?? undefined;
    character.inputProfile = movement.inputProfile ?? undefined;
    character.controllerState = controllerMemory(movement.controllerState ?? {});
  }
  if (vitals) {
    for (const name of VITALS) character[name] = vitals[name] ?? character[name];
    const { enabled, sprint } = staminaPolicyFor(character.world.modeClass);
    const { stamina, exhausted } = character;
    character.exhausted = enabled && (stamina <= 0 || (exhausted && stamina < sprint.recoverAt));
  }
  if (wallet) for (const name of WALLET) character[name] = wallet[name] ?? 0;
}
