// What the player at this machine wants of a body that walks, swims or climbs.
import { clamp, lerp } from '#core/math.ts';
import type { CharacterInput } from '#simulation/characters/characterInput.ts';
import { proneAllowed } from '#simulation/characters/stances.ts';
import { type BodyAction, type DrivenPerson, holdsGravityTool } from '#simulation/controls/driveBody.ts';
import { interfaceProfile, profileFor } from '#simulation/controls/inputProfiles.ts';
import { PREFERENCE_RANGES } from '../settings/clientPreferences.ts';
import type { PlayerWorld } from './playerWorld.ts';
import { type ActionSample, type DeviceState, readActions } from './readActions.ts';

/** Radians for a pixel of the mouse. */
const TURN = 0.0022;
const PITCH_LIMIT = 1.45;
const SLOTS = [10, 9, 8, 7, 6, 5, 4, 3, 2, 1];

/** What one reading leaves for the next. Who sends intents keeps more of it until they are sent. */
export interface ReadingState {
  /** The input profile of the last reading; with another one everything starts anew. */
  profile?: string | undefined;
  /** Lies, until the key is pressed again. */
  prone: boolean;
  /** The trigger was pulled, however shortly. */
  clicked?: boolean;
  /** Buttons that were pressed, however shortly. */
  readonly controlLatch?: Set<string>;
  readonly actions?: BodyAction[];
  slot?: number | undefined;
  wheel?: number;
  /** What turns a held object, in pixels. */
  rotate?: [dx: number, dy: number];
}

type Wishes = 'moveX' | 'moveY' | 'lean' | 'sprint' | 'crouch' | 'aim' | 'prone' | 'controlActions';
type Triggers = 'useTool' | 'fire' | 'fire2' | 'up' | 'down';

export interface OnFootFrame {
  readonly intent: Required<Pick<CharacterInput, Wishes | Triggers>>;
  readonly actions: readonly BodyAction[];
  /** The number of the quick key that was pressed. */
  readonly slot: number | undefined;
  /** The trigger of a weapon was pulled in this reading. */
  readonly firePressed: boolean;
  /** Pulls (−1) or pushes (1) what the tool holds. */
  readonly toolWheel: number;
  readonly toolRotate: readonly [dx: number, dy: number] | undefined;
  readonly edges: ActionSample['edges'];
}

export function readOnFoot(
  character: DrivenPerson,
  world: PlayerWorld,
  raw: DeviceState,
  state: ReadingState,
): OnFootFrame {
  const profile = profileFor(character);
  if (state.profile !== profile.id) startAnew(state, profile.id);
  const { values, edges } = readActions(profile, raw, world.preferences);
  character.input.controlActions = { ...values };
  lookOnFoot(character, world, raw, state);

  const hasGravityTool = holdsGravityTool(character);
  const hasTool = character.item.def.kind === 'tool';
  const isOn = (id: string): boolean => values[id] === true;
  const amount = (id: string): number => Number(values[id] ?? 0);

  const actions: BodyAction[] = [];
  if (edges.prone && proneAllowed(character)) state.prone = !state.prone;
  if (edges.jump) {
    if (state.prone) state.prone = false;
    else actions.push('jump');
  }
  // The key that reloads turns what the gravity tool holds, and those that change items move it.
  if (edges.reload && !hasGravityTool) actions.push('reload');
  if (edges.interact) actions.push('interact');
  if (profile.weapons && !hasGravityTool) {
    if (edges.nextItem) actions.push('nextItem');
    if (edges.previousItem) actions.push('previousItem');
  }

  return {
    intent: {
      ...{ moveX: amount('moveX'), moveY: amount('moveY'), lean: amount('lean') },
      ...{ sprint: isOn('sprint'), crouch: isOn('crouch'), aim: isOn('aim'), prone: state.prone },
      ...{ useTool: hasTool && isOn('fire'), fire: !hasTool && profile.weapons && isOn('fire') },
      ...{ fire2: false, up: false, down: false },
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

function startAnew(state: ReadingState, profile: string): void {
  state.profile = profile;
  state.prone = false;
  state.clicked = false;
  state.controlLatch?.clear();
  state.actions?.splice(0);
  state.slot = undefined;
  state.wheel = 0;
  if (state.rotate) state.rotate = [0, 0];
}

/** The highest of the numbers that were pressed. */
function pressedSlot(world: PlayerWorld, raw: DeviceState): number | undefined {
  const { edges } = readActions(interfaceProfile(world), raw, world.preferences);
  return SLOTS.find((slot) => edges[`slot${slot}`]);
}

/** Turns the view by the mouse. True when the mouse turned something that the character holds instead. */
export function lookOnFoot(
  character: DrivenPerson,
  world: PlayerWorld,
  raw: DeviceState,
  state: Pick<ReadingState, 'rotate'>,
): boolean {
  if (raw.ui || raw.screenCapture?.camera) return false;
  const { mouseDX: dx, mouseDY: dy } = raw;
  if (holdsGravityTool(character) && isRotating(character, world, raw)) {
    if (state.rotate) state.rotate = [state.rotate[0] + dx, state.rotate[1] + dy];
    return true;
  }
  const turn = TURN * raw.sensitivity * zoom(character, world);
  if (world.view) world.view.look(character, dx, dy, turn);
  else {
    character.yaw -= dx * turn;
    character.pitch = clamp(character.pitch - dy * turn, -PITCH_LIMIT, PITCH_LIMIT);
  }
  return false;
}

const isRotating = (character: DrivenPerson, { preferences }: PlayerWorld, raw: DeviceState): boolean =>
  readActions(profileFor(character), raw, preferences).values.toolRotate === true;

/** Through sights that narrow the view, the mouse turns less. */
function zoom({ item: { def }, aimT }: DrivenPerson, { preferences }: PlayerWorld): number {
  const hip = preferences?.fov ?? PREFERENCE_RANGES.fov.default;
  const aimed = def.kind === 'gun' ? (def.aimFov ?? hip) : hip;
  return lerp(hip, aimed, aimT) / hip;
}
