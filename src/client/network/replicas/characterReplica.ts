import { CHARACTER, WALK_PHASE_RATE } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import { SEATED_VIEW } from '#simulation/characters/movement/boats.ts';
import { hideCharacter } from '#simulation/corpses/lifecycle.ts';
import { lookAhead } from '#simulation/vehicles/base/crew.ts';
import { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { Boat } from '#simulation/vehicles/boat/boat.ts';
import { Jet } from '#simulation/vehicles/kinds/jet.ts';
import { applyIdentity, applyPose, applyPrivateFields, heldItemOf } from './characterChanges.ts';
import type { Attachment, CharacterFields, Pose, Transform } from './characterFields.ts';
import { blendAngle, blendNumber, blendVector, saneNumber, saneVector } from './interpolation.ts';
import { loadClothing, loadInventory } from './loadInventory.ts';
import { COUNTDOWNS, followActions, runActions } from './ownActions.ts';
import type { Replica, ReplicaHost, ReplicaKind } from './replicaKind.ts';

/** How the player's own character follows the server while it isn't predicted: seconds, metres, and per second. */
const FOLLOW = { maxLead: 0.15, snapDistance: 4, rate: 18 };
const BLENDED_POSE = ['lean', 'crouch', 'prone', 'aimT', 'fireAnim', 'throwAnim', 'reloadT'] as const;
/** The pose values that prediction owns while it is active. */
const PREDICTED_POSE: ReadonlySet<keyof Pose> = new Set(['lean', 'crouch', 'prone', 'aimT']);

const target = new V();

interface CharacterReplica extends Replica<Character> {
  /** What is known of the held item, of a character without a known inventory. */
  heldKey?: string | undefined;
  attachment?: Attachment | undefined;
  /** The version of the inventory as the server sent it. */
  inventoryVersion?: number;
  /** The latest transform, and the local time of its arrival. */
  server?: { readonly transform: Transform; readonly at: number };
}

export const CHARACTER_REPLICA: ReplicaKind<CharacterFields, CharacterReplica> = {
  create({ world }, { id, fields: { identity = {}, transform } }) {
    const { team, shirt, role, bodyId, modelId, variation = id } = identity;
    const entity = new Character(world, {
      team: team ?? '',
      shirt: shirt ?? 0x888888,
      bodyId,
      role: role ?? 'civilian',
      modelId: modelId ?? undefined,
      variation,
    });
    // Not an option of the constructor, since what packages pass to it may have an `id` of its own.
    Object.assign(entity, { remote: true, id: identity.id ?? entity.id });
    entity.model.group.visible = true;
    // A body that is already dead starts its ragdoll before it is first blended.
    if (transform) {
      saneVector(transform.position, entity.pos);
      entity.yaw = saneNumber(transform.yaw);
    }
    world.characters = [...world.characters, entity];
    return { entity };
  },

  apply(host, replica, fields, changed) {
    const { entity: character, mine = false } = replica;
    const { identity, inventory, clothing, pose, transform } = fields;
    const used = character.item.def;
    // The server's answers hold the old item until it has applied the player's switch.
    const isSwitching = mine && host.isSwitching;
    if (identity && changed.has('identity')) applyIdentity(host.world, character, identity);
    // What a package's listener does to the items here is undone.
    const isAltered = character.inv.version !== replica.inventoryVersion;
    if (inventory) {
      character.heldOverride = undefined;
      replica.heldKey = undefined;
      const held = isSwitching ? null : inventory.held;
      // The server may also have refused a switch.
      if (changed.has('inventory') || isAltered || (mine && held && held !== character.held))
        loadInventory(character, { ...inventory, held });
      // Which of several kinds of throwables is in hand only shows in the pose.
      if (pose && !isSwitching && character.held === 'throwable' && character.item.id !== pose.held)
        character.selectThrowable(pose.held);
    } else {
      if (clothing && (isAltered || changed.has('clothing'))) loadClothing(character, clothing);
      if (pose) holdItem(replica, pose);
    }
    replica.inventoryVersion = character.inv.version;
    replica.attachment = fields.attachment;
    if (pose && changed.has('pose')) {
      applyPose(character, pose, mine);
      if (mine && !isSwitching) followActions(character, pose, used);
      const patient = host.entity(pose.patient);
      character.healingTarget = patient instanceof Character ? patient : undefined;
    }
    applyPrivateFields(character, fields);
    if (transform && changed.has('transform')) replica.server = { transform, at: host.now() };
  },

  blend({ prediction }, replica, a, later, t) {
    const { entity: character, mine } = replica;
    const { pose } = a;
    // Whoever gets into a vehicle would slide through its roof.
    const b = pose?.state !== 'vehicle' && later?.pose?.state === 'vehicle' ? undefined : later;
    if (!mine || prediction.isCarried) blendPosition(character, a, b, t);
    if (!mine && pose) blendState(replica, pose, b);
    if (!mine) blendMotion(replica, a, b, t);
    if (!pose) return;
    const isPredicted = prediction.places(character);
    const { throwAnim } = character;
    // The dead have no stance: whoever died lying would stand up first.
    const next = b?.pose?.state === 'dead' ? undefined : b?.pose;
    for (const name of BLENDED_POSE) {
      const isCountdown = COUNTDOWNS.has(name);
      if ((mine && isCountdown) || (isPredicted && PREDICTED_POSE.has(name))) continue;
      const [from, to] = [pose[name] ?? 0, next?.[name]];
      // One that has begun again doesn't run backwards.
      character[name] = blendNumber(from, isCountdown && Number(to) > from ? from : to, t);
    }
    if (mine) return;
    blendSwing(character, pose.swingPhase ?? -1, b?.pose?.swingPhase ?? -1, t);
    const { def } = character.item;
    if (character.throwAnim > throwAnim && def.kind === 'throwable') character.cooldown = def.cooldown;
  },

  frame(host, replica, dt) {
    const { entity: character } = replica;
    if (replica.mine) runActions(character, dt);
    const { prediction } = host;
    if (replica.mine && !prediction.places(character) && !prediction.isCarried)
      followServer(replica, host, dt);
    followAttachment(host, character, replica.attachment);
    // Not in the frame of the death, since corpses find their characters later in a frame.
    if (!character.alive && !character.corpse && character.stateT > 0) hideCharacter(character);
    character.stateT += dt;
    // Not replicated: it follows the switches, shots and throws seen here, for the hands that show the item.
    character.cooldown = Math.max(0, character.cooldown - dt);
    if (character.moving) {
      const pace = Math.hypot(character.moveVel.x, character.moveVel.z) / CHARACTER.walkSpeed || 1;
      character.walkPhase += dt * WALK_PHASE_RATE * Math.max(0.5, pace);
    }
    character.updateHitbox();
    if (character.lookDirty) {
      character.lookDirty = false;
      host.world.presentation.lookChanged?.(character);
    }
    // The camera decides about the player's own body, and the presentation about the living.
    if (!replica.mine && !character.alive) character.model.group.visible = isShown(character);
  },

  remove({ world }, { entity }) {
    world.characters = world.characters.filter((other) => other !== entity);
    entity.dispose();
  },
};

const isAboard = (state: string): boolean => state === 'deck' || state === 'seat';
const isWading = (wader?: Pose, swimmer?: Pose): boolean =>
  wader?.state === 'ground' && swimmer?.state === 'swim';

/** The server decides what a death leaves: without a corpse, nothing. */
const isShown = ({ alive, ragdoll, corpse }: Character): boolean =>
  alive || (!ragdoll && corpse?.phase === 'body' && !corpse.removed);

/** Call before the character becomes the player's. From then on its view isn't taken from the server. */
export function prepareOwnCharacter(
  host: ReplicaHost,
  character: Character,
  { attachment, transform }: CharacterFields,
): void {
  followAttachment(host, character, attachment);
  character.yaw = saneNumber(transform?.yaw);
  character.pitch = saneNumber(transform?.pitch);
}

function holdItem(replica: CharacterReplica, pose: Pose): void {
  const key = `${pose.held}|${pose.attachments}|${pose.isSpent}`;
  if (key === replica.heldKey) return;
  replica.heldKey = key;
  replica.entity.heldOverride = heldItemOf(replica.entity, pose);
}

function blendPosition(
  { pos }: Character,
  { transform, pose }: CharacterFields,
  b: CharacterFields | undefined,
  t: number,
): void {
  if (!transform) return;
  blendVector(pos, transform.position, b?.transform?.position, t);
  // A swimmer is at the surface, a wader where the feet are: between them, the height would look like a leap.
  if (isWading(pose, b?.pose) || isWading(b?.pose, pose)) pos.y = saneNumber(transform.position[1]);
}

function blendMotion(
  { entity: character, attachment }: CharacterReplica,
  a: CharacterFields,
  b: CharacterFields | undefined,
  t: number,
): void {
  const { transform } = a;
  if (!transform) return;
  const next = b?.transform;
  if (transform.local) blendVector(character.local, transform.local, next?.local, t);
  // The animations read the velocity.
  character.vel.copy(blendVector(character.moveVel, transform.velocity, next?.velocity, t));
  // Aboard, the yaw is relative to the boat.
  const isHere = (fields?: CharacterFields): boolean => fields?.attachment?.boat === attachment?.boat;
  const nextYaw = isHere(b) ? next?.yaw : undefined;
  character.yaw = blendAngle(isHere(a) ? transform.yaw : (nextYaw ?? transform.yaw), nextYaw, t);
  character.pitch = blendNumber(transform.pitch, next?.pitch, t);
}

function blendState(replica: CharacterReplica, { state }: Pose, b: CharacterFields | undefined): void {
  const { entity: character } = replica;
  // A boat may come into range after its passengers, who stand on the ground until then.
  if (character.boat && character.state === 'ground' && isAboard(state)) character.state = state;
  // Whoever jumps has left the ground, or the deck, before the snapshot that says so.
  if ((character.state === 'ground' || character.state === 'deck') && b?.pose?.state === 'air') {
    character.setState('air');
    replica.attachment = b.attachment;
  }
}

/** A swing that ends before the next snapshot runs on to its end, not backwards. */
function blendSwing(character: Character, from: number, to: number, t: number): void {
  const { def } = character.item;
  const phase = blendNumber(from, to < from ? 1 : to, t);
  character.swing = from >= 0 && 'swing' in def ? { def, t: phase * def.swing, hit: false } : undefined;
}

/** Eases towards the latest server position, extrapolated a little. */
function followServer({ entity: character, server }: CharacterReplica, host: ReplicaHost, dt: number): void {
  if (!server) return;
  const { pos, moveVel } = character;
  const { position, local, velocity } = server.transform;
  character.vel.copy(saneVector(velocity, moveVel));
  const lead = Math.min((host.now() - server.at) / 1000, FOLLOW.maxLead);
  saneVector(position, target.copy(pos)).addScaledVector(moveVel, lead).add(host.prediction.correction);
  const ease = Math.min(1, dt * FOLLOW.rate);
  pos.lerp(target, pos.distanceTo(target) > FOLLOW.snapDistance ? 1 : ease);
  if (!local) return;
  saneVector(local, target.copy(character.local));
  character.local.lerp(target, character.boat ? ease : 1);
}

/** The player's inputs override the view on the server, so the turn on taking a seat is repeated here. */
function followAttachment(host: ReplicaHost, character: Character, attachment: Attachment | undefined): void {
  const found = { boat: host.entity(attachment?.boat), vehicle: host.entity(attachment?.vehicle) };
  const boat = found.boat instanceof Boat ? found.boat : undefined;
  const vehicle = found.vehicle instanceof Vehicle ? found.vehicle : undefined;
  // −1 after leaving a vehicle.
  const seat = attachment?.seat ?? -1;
  if (boat !== character.boat) changeBoat(character, boat);
  const wasSeated = character.seat !== undefined;
  character.seat = seat < 0 ? undefined : boat?.seats.at(seat);
  if (character.seat && !wasSeated && character.isViewer) Object.assign(character, SEATED_VIEW);
  const vseat = vehicle ? Math.max(seat, 0) : -1;
  const isTurned = vehicle !== character.vehicle || (vehicle instanceof Jet && vseat !== character.vseat);
  character.vehicle = vehicle;
  character.vseat = vseat;
  if (vehicle && isTurned && character.isViewer) lookAhead(vehicle, character);
  if (character.aboard && !boat) character.state = 'ground';
  if (character.inVehicle && vehicle) {
    character.pos.copy(vehicle.pos);
    character.aimPoint ??= new V();
  }
}

/** Aboard, the model hangs under the boat and the yaw is relative to it. The player's own yaw isn't replicated back. */
export function changeBoat(character: Character, boat: Boat | undefined): void {
  if (character.isViewer) character.yaw += (character.boat?.heading ?? 0) - (boat?.heading ?? 0);
  character.boat?.passengers.delete(character);
  boat?.passengers.add(character);
  character.boat = boat;
  character.seat = undefined;
  (boat?.group ?? character.world.scene).add(character.model.group);
  // Whoever lands on a deck glides to where the server has them.
  if (character.isViewer) boat?.toLocal(character.pos, character.local);
}
