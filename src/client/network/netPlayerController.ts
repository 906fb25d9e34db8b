import type { Character } from '#simulation/characterEntity/character.ts';
import { cameraAimPolicy } from '#simulation/playerInput/cameraAimPolicy.ts';
import { isInputLocked, RELEASED_INPUT } from '#simulation/playerInput/characterActions.ts';
import type { BodyAction, Intent } from '#simulation/playerInput/intent.ts';
import type { PlayerWorld } from '../controls/playerWorld.ts';
import type { DeviceState } from '../controls/readActions.ts';
import { lookOnFoot, readOnFoot, type SamplingState } from '../controls/readOnFoot.ts';
import { readVehicleInput } from '../controls/readVehicleInput.ts';

const MAX_ACTIONS_PER_INPUT = 16;

/** Reads the player's devices into intents for the server. Presses between two "input" messages go out with the next. */
export class NetPlayerController implements SamplingState {
  readonly world: PlayerWorld;
  readonly actions: BodyAction[] = [];
  readonly controlLatch = new Set<string>();
  slot: number | undefined;
  clicked = false;
  wheel = 0;
  rotate: [dx: number, dy: number] = [0, 0];
  prone = false;
  profile: string | undefined;
  readonly #raw: DeviceState;

  constructor(world: PlayerWorld, raw: DeviceState) {
    this.world = world;
    this.#raw = raw;
  }

  /** Call once per frame. The mouse turns the character at once. */
  update(character: Character | undefined): Intent | undefined {
    const { world } = this;
    if (!character?.alive || !world.playing) {
      this.reset();
      return character && { ...RELEASED_INPUT, prone: false, yaw: character.yaw, pitch: character.pitch };
    }
    const { ui, screenCapture } = this.#raw;
    const isLocked = isInputLocked(world, character);
    let held: Intent = {};
    if (character.inVehicle) held = this.#readVehicle(character);
    else if (isLocked) lookOnFoot(character, world, this.#raw, this);
    else if (!ui || screenCapture) held = this.#readOnFoot(character);
    if (isLocked || (ui && (!screenCapture || screenCapture.actions || screenCapture.keyboard)))
      this.dropPresses();
    const { wheel, rotate } = this;
    return {
      ...RELEASED_INPUT,
      ...held,
      prone: this.prone,
      toolWheel: wheel || undefined,
      toolRotate: rotate[0] || rotate[1] ? rotate : undefined,
      ...this.#view(character),
    };
  }

  /** Returns the intent with the presses since the last call. */
  take(intent: Intent): Intent {
    const { slot } = this;
    const actions = this.actions.splice(0, MAX_ACTIONS_PER_INPUT);
    this.#clearLatches();
    return { ...intent, slot, actions: actions.length > 0 ? actions : undefined };
  }

  reset(): void {
    this.dropPresses();
    this.prone = false;
  }

  get hasPresses(): boolean {
    const { actions, slot, clicked, wheel, rotate, controlLatch } = this;
    const hasLatches = clicked || wheel !== 0 || rotate.some(Boolean) || controlLatch.size > 0;
    return actions.length > 0 || slot !== undefined || hasLatches;
  }

  dropPresses(): void {
    this.actions.length = 0;
    this.#clearLatches();
  }

  #readVehicle(character: Character): Intent {
    this.prone = false;
    const { intent, actions } = readVehicleInput(character, this.world, this.#raw, this);
    this.actions.push(...actions);
    return intent;
  }

  #readOnFoot(character: Character): Intent {
    const { intent, actions, slot, firePressed, toolWheel, edges } = readOnFoot(
      character,
      this.world,
      this.#raw,
      this,
    );
    this.clicked ||= firePressed;
    this.actions.push(...actions);
    if (slot !== undefined) {
      this.slot = slot;
      character.equipSlot(slot);
    }
    this.wheel += toolWheel;
    const controlActions = { ...intent.controlActions };
    for (const [id, isPressed] of Object.entries(edges)) if (isPressed) this.controlLatch.add(id);
    for (const id of this.controlLatch) controlActions[id] = true;
    const hasTool = character.item.def.kind === 'tool';
    const useTool = hasTool && controlActions.fire === true;
    return { ...intent, controlActions, useTool, fire: intent.fire || (this.clicked && !hasTool) };
  }

  #view(character: Character): Intent {
    const { yaw, pitch, firingView, cameraEyeOffset = 0, cameraAimPoint, aimPoint, inVehicle } = character;
    const policy = cameraAimPolicy(this.world, firingView);
    return {
      yaw,
      pitch,
      firingView,
      cameraEyeOffset: policy === 'forward' ? cameraEyeOffset : 0,
      cameraAim: (policy === 'screen' && cameraAimPoint?.toArray()) || null,
      ...(inVehicle && aimPoint && { aim: aimPoint.toArray() }),
    };
  }

  #clearLatches(): void {
    this.slot = undefined;
    this.clicked = false;
    this.wheel = 0;
    this.rotate = [0, 0];
    this.controlLatch.clear();
  }
}
