// The core HUD's lines of text.

import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { Camera } from '#scene/three.ts';
import type { HudViewport } from '#sdk/hud/hudHost.ts';
import { setClass, setHidden, setStyle, setText } from '#sdk/hud/pageWrites.ts';
import type { HealingPatient } from '#session/protocol/messages.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { MovementState } from '#simulation/characters/characterState.ts';
import type { RideableBoat } from '#simulation/characters/rideables.ts';
import type { CauseOfDeath } from '#simulation/corpses/corpseRecord.ts';
import { profileFor } from '#simulation/playerInput/inputProfiles.ts';
import { firstKey } from '../../bindings/keyNames.ts';
import { bearingTo } from '../../camera/bearingTo.ts';
import { byId } from '../byId.ts';
import type { HudSource } from '../hudSource.ts';
import type { HudWorld } from '../hudWorld.ts';
import { drawNote } from './heldItem.ts';

const MODE_LABELS: Partial<Record<MovementState, string>> = {
  ground: 'On foot',
  deck: 'On deck',
  seat: 'At the helm',
  air: 'Jumping',
  swim: 'In the water',
  drown: 'Drowning',
  dead: 'Dead',
};

export function drawModeLine({ inVehicle, vehicle, vseat = 0, cls, state, driving }: Character): void {
  const isPassenger = state === 'seat' && !driving;
  const parts = inVehicle
    ? [vehicle?.def.name, vehicle?.seats[vseat]?.def.name]
    : [cls?.label, isPassenger ? 'Seated' : MODE_LABELS[state]];
  setText(byId('mode'), parts.filter(Boolean).join(' · '));
}

export function drawToolHint(
  world: HudWorld,
  player: Character,
  source: HudSource,
  { touch }: HudViewport,
): void {
  const { def } = player.item;
  const isShown =
    world.playing && player.alive && !player.inVehicle && def.kind === 'tool' && def.tool === 'heal';
  // The touch button is called "Use tool".
  const key = (!touch && firstKey(profileFor(player), 'fire', world.preferences)) || 'Use';
  drawNote('toolHint', isShown ? healingHint(source.patient(player), key) : '');
}

function healingHint(patient: HealingPatient | undefined, key: string): string {
  if (!patient) return `Medical kit · aim at a nearby wounded teammate and hold ${key}`;
  const action = patient.treated ? 'Treating' : `Hold ${key} to heal`;
  return `${action} ${patient.name} · ${Math.ceil(patient.health)}%`;
}

export function drawPrompts({ playing, preferences }: HudWorld, player: Character, source: HudSource): void {
  const keyOf = (action: string): string => firstKey(profileFor(player), action, preferences) ?? 'Unbound';
  const interaction = playing ? source.interaction() : undefined;
  setClass(byId('prompts'), 'seated', player.inVehicle || player.state === 'seat');
  setHidden(byId('prompt'), !interaction);
  if (interaction) {
    setText(byId('promptKey'), keyOf('interact'));
    setText(byId('promptText'), interaction.label);
  }
  const isOnDeck = playing && player.state === 'deck';
  setHidden(byId('jumpHint'), !isOnDeck);
  if (isOnDeck) setText(byId('jumpKey'), keyOf('jump'));
  const advice = isOnDeck && !interaction && player.boat ? seatAdvice(player.boat) : undefined;
  setHidden(byId('seatHint'), !advice);
  if (!advice) return;
  setText(byId('seatKey'), keyOf('interact'));
  setText(byId('seatText'), advice);
}

/** The prompt names a seat only while the player looks at it. */
function seatAdvice({ seats }: RideableBoat): string | undefined {
  const free = seats.filter(({ occupant }) => !occupant);
  if (free.length === 0) return undefined;
  const seat = seats.length === 1 ? 'the seat' : 'a free seat';
  return `Look at ${seat} to sit${free.some(({ helm }) => helm) ? ' and steer' : ''}`;
}

/** Stays until the respawn. Its arrow points to where the killer was. */
export function drawDeathNote(cause: CauseOfDeath | undefined, camera: Camera): void {
  setHidden(byId('deathNote'), !cause);
  if (!cause) return;
  setText(byId('deathCause'), cause.text);
  setHidden(byId('killerArrow'), !cause.from);
  if (!cause.from) return;
  const [x, , z] = cause.from;
  setStyle(byId('killerArrow'), 'rotate', `${bearingTo({ x, z }, camera).toFixed(2)}rad`);
}

export function drawRespawn({ respawnIn, respawnReady, respawnLabel }: Status): void {
  if (typeof respawnIn !== 'number' || !respawnIn) drawNote('respawn', '');
  else if (respawnReady) drawNote('respawn', 'Ready to deploy');
  else
    drawNote(
      'respawn',
      `${typeof respawnLabel === 'string' ? respawnLabel : 'Respawning in'} ${Math.ceil(respawnIn)}`,
    );
}
