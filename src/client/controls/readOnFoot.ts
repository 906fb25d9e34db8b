// Turns the local player's input into an intent for a character that walks, swims or climbs.
import { PITCH_LIMIT } from '#content/stock/character.ts';
import { clamp } from '#core/math.ts';
import { canLie } from '#simulation/characters/pose/stances.ts';
import { aimFieldOfView } from '#simulation/combat/weapons/gunView.ts';
import type { CharacterInput } from '#simulation/controls/characterInput.ts';
import {
  type ControlledCharacter,
  holdsGravityTool,
  pressedActions,
} from '#simulation/playerInput/characterActions.ts';
import { interfaceProfile, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import type { BodyAction, HeldControl } from '#simulation/playerInput/intent.ts';
import { PREFERENCE_RANGES } from '../settings/clientPreferences.ts';
import type { PlayerWorld } from './playerWorld.ts';
import { type ActionSample, type DeviceState, readActions } from './readActions.ts';

export const RADIANS_PER_PIXEL = 0.0022;
/** The gravity tool rotates and moves what it holds with these keys. */
const GRAVITY_TOOL_KEYS: ReadonlySet<BodyAction> = new Set(['reload', 'nextItem', 'previousItem']);
const SLOTS = [10, 9, 8, 7, 6, 5, 4, 3, 2, 1];

/** State carried between samples. A client that sends intents also latches input here until it is sent. */
export interface SamplingState {
  /** The input profile of the last sample; a change resets the state. */
  profile?: string | undefined;
  /** Toggled by the prone key. */
  prone: boolean;
  /** Latched trigger press. */
  clicked?: boolean;
  /** Latched button presses. */
  readonly controlLatch?: Set<string>;
  readonly actions?: BodyAction[];
  slot?: number | undefined;
  wheel?: number;
  /** Accumulated mouse delta that rotates a held object, in pixels. */
  rotate?: [dx: number, dy: number];
  /** The vehicle of the last sample, and its heading then. */
  ride?: { readonly vehicle: object; readonly heading: number } | undefined;
}

export interface OnFootFrame {
  readonly intent: Required<Pick<CharacterInput, HeldControl | 'controlActions'>>;
  readonly actions: readonly BodyAction[];
  /** The number of the quick slot key that was pressed. */
  readonly slot: number | undefined;
  /** Whether a weapon's trigger was pressed in this sample. */
  readonly firePressed: boolean;
  /** Pulls (−1) or pushes (1) the object held by the tool. */
  readonly toolWheel: number;
  readonly toolRotate: readonly [dx: number, dy: number] | undefined;
  readonly edges: ActionSample['edges'];
}

export function readOnFoot(
  character: ControlledCharacter,
  world: PlayerWorld,
  raw: DeviceState,
  state: SamplingState,
): OnFootFrame {
  const profile = profileFor(character);
  if (state.profile !== profile.id) resetState(state, profile.id);
  const { values, edges } = readActions(profile, raw, world.preferences);
  character.input.controlActions = { ...values };
  lookOnFoot(character, world, raw, state);

  const hasGravityTool = holdsGravityTool(character);
  const hasTool = character.item.def.kind === 'tool';
  const isOn = (id: string): boolean => values[id] === true;
  const amount = (id: string): number => Number(values[id] ?? 0);
  // In a boat's seat, the same keys steer.
  const turn = character.seated ? 0 : (world.view?.turnFrom?.(character) ?? 0);

  if (edges.prone) state.prone = !state.prone;
  // Otherwise the character would lie down later, without a key.
  if (state.prone && !canLie(character)) state.prone = false;
  const standsUp = state.prone && edges.jump === true;
  if (standsUp) state.prone = false;
  const actions = pressedActions(character, edges).filter(
    (id) => !(standsUp && id === 'jump') && !(hasGravityTool && GRAVITY_TOOL_KEYS.has(id)),
  );

  return {
    intent: {
      ...walkWhereCameraLooks(amount('moveX'), amount('moveY'), turn),
      lean: amount('lean'),
      sprint: isOn('sprint'),
      crouch: isOn('crouch'),
      aim: isOn('aim'),
      prone: state.prone,
      useTool: hasTool && isOn('fire'),
      fire: !hasTool && profile.weapons && isOn('fire'),
      fire2: false,
      up: false,
      down: false,
      controlActions: values,
    },
    actions,
    slot: profile.weapons ? pressedSlot(world, raw) : undefined,
    firePressed: edges.fire === true && !hasTool && profile.weapons,
    toolWheel: hasGravityTool ? amount('toolFar') - amount('toolNear') || Math.sign(raw.wheel) : 0,
    toolRotate: hasGravityTool && isOn('toolRotate') ? [raw.mouseDX, raw.mouseDY] : undefined,
    edges,
  };
}

export function resetState(state: SamplingState, profile: string): void {
  state.profile = profile;
  state.prone = false;
  state.clicked = false;
  state.controlLatch?.clear();
  state.actions?.splice(0);
  state.slot = undefined;
  state.wheel = 0;
  state.ride = undefined;
  if (state.rotate) state.rotate = [0, 0];
}

/** The highest slot whose key was pressed, unless a screen captures them. */
function pressedSlot(world: PlayerWorld, raw: DeviceState): number | undefined {
  if (raw.screenCapture?.actions || raw.screenCapture?.keyboard) return undefined;
  const { edges } = readActions(interfaceProfile(world), raw, world.preferences);
  return SLOTS.find((slot) => edges[`slot${slot}`]);
}

/** Applies mouse look. Returns true when the mouse rotated a held object instead. */
export function lookOnFoot(
  character: ControlledCharacter,
  world: PlayerWorld,
  raw: DeviceState,
  state: Pick<SamplingState, 'rotate'>,
): boolean {
  if (raw.ui || raw.screenCapture?.camera) return false;
  const { mouseDX: dx, mouseDY: dy } = raw;
  if (holdsGravityTool(character) && isRotating(character, world, raw)) {
    if (state.rotate) state.rotate = [state.rotate[0] + dx, state.rotate[1] + dy];
    return true;
  }
  const radiansPerPixel = RADIANS_PER_PIXEL * raw.sensitivity * zoom(character, world);
  if (world.view) world.view.look(character, dx, dy, radiansPerPixel);
  else {
    character.yaw -= dx * radiansPerPixel;
    character.pitch = clamp(character.pitch - dy * radiansPerPixel, -PITCH_LIMIT, PITCH_LIMIT);
  }
  return false;
}

/**
 * Turns the movement, at most 1 long, from the character's direction to the camera's. A character that walked where it
 * faces would leave its way, and with it move the crosshair, whenever it turns to something near.
 */
function walkWhereCameraLooks(moveX: number, moveY: number, turn: number): { moveX: number; moveY: number } {
  if (turn === 0) return { moveX, moveY };
  const length = Math.max(1, Math.hypot(moveX, moveY));
  const [sin, cos] = [Math.sin(turn) / length, Math.cos(turn) / length];
  return { moveX: moveX * cos - moveY * sin, moveY: moveX * sin + moveY * cos };
}

const isRotating = (
  character: ControlledCharacter,
  { preferences }: PlayerWorld,
  raw: DeviceState,
): boolean => readActions(profileFor(character), raw, preferences).values.toolRotate === true;

/** Scales mouse sensitivity with the field of view while aiming. */
function zoom({ item: { def }, aimT }: ControlledCharacter, { preferences }: PlayerWorld): number {
  const hip = preferences?.fov ?? PREFERENCE_RANGES.fov.default;
  return aimFieldOfView(def, aimT, hip) / hip;
}
