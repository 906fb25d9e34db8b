// The full-screen overlays and the crosshair, which only change their opacity.
import type { Camera } from '#scene/three.ts';
import { setStyle } from '#sdk/hud/pageWrites.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { showsScope } from '../../camera/scope.ts';
import { byId } from '../byId.ts';
import type { HudWorld } from '../hudWorld.ts';

const MAX_SMOKE_OPACITY = 0.96;
const MAX_HURT_OPACITY = 0.85;
const MAX_DEEP_OPACITY = 0.9;
const DROWNING_FADE_SECONDS = 3;

const setOpacity = (id: string, opacity: number): boolean =>
  setStyle(byId(id), 'opacity', Math.round(opacity * 100) / 100);

/** `isWatching`: the player is dead, has continued, and waits for no respawn. */
export function drawTints(
  { smoke, hurtFlash }: HudWorld,
  player: Character,
  camera: Camera,
  isWatching: boolean,
): void {
  const { alive, inVehicle, aimT } = player;
  setOpacity('smokeScreen', MAX_SMOKE_OPACITY * smoke.opacityAt(camera.position));
  setOpacity('scope', showsScope(player) ? 1 : 0);
  setOpacity('crosshair', inVehicle ? 1 : alive ? 1 - aimT : 0);
  setOpacity('hurt', MAX_HURT_OPACITY * hurtFlash);
  setOpacity('deep', isWatching ? 0 : Math.min(MAX_DEEP_OPACITY, darkness(player)));
}

function darkness({ state, stateT, boat }: Character): number {
  if (state === 'drown') return stateT / DROWNING_FADE_SECONDS;
  return state === 'dead' && !boat ? 1 : 0;
}
