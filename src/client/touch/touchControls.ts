import { setAttribute, setClass, setHidden } from '#sdk/hud/pageWrites.ts';
import type { DeviceInput } from '../input/deviceInput.ts';
import type { LogicalInput } from '../input/logicalInput.ts';
import { isTouchDevice } from '../settings/clientPreferences.ts';
import { buttonGesture, type Gesture, lookGesture, type Point, pulse, stickGesture } from './gestures.ts';
import { PointerTracker } from './pointerTracker.ts';
import { separateButtons } from './separateButtons.ts';
import {
  layoutSignature,
  type TouchSources,
  type TouchState,
  type TouchWorld,
  touchState,
} from './touchContext.ts';
import { createButton, createTouchElements, place } from './touchElements.ts';
import { buttonLayout, stickLayout, type TouchButton } from './touchLayout.ts';

interface TouchOptions extends TouchSources {
  /** Routes a named action like a key press. Returns whether it was used. */
  onAction(profile: string, action: string): boolean;
}

/** On-screen controls, generated from the input profiles. They feed the same actions as keys do. */
export class TouchControls {
  /** Whether the drawer of further controls is open. */
  moreOpen = false;
  readonly logical: LogicalInput;
  readonly #world: TouchWorld;
  readonly #input: DeviceInput;
  readonly #options: TouchOptions;
  readonly #elements = createTouchElements();
  readonly #pointers = new PointerTracker(this.#elements.root, () => this.clear());
  readonly #buttons = new Map<HTMLElement, TouchButton>();
  readonly #previousReset: DeviceInput['onReset'];
  #signature = '';
  #revision = 0;

  constructor(world: TouchWorld, input: DeviceInput, options: TouchOptions) {
    this.#world = world;
    this.#input = input;
    this.#options = options;
    this.logical = input.logical;
    document.body.append(this.#elements.root);
    input.touchActive = this.enabled();
    this.#previousReset = input.onReset;
    input.onReset = () => {
      this.#previousReset?.();
      this.clear();
    };
    addEventListener('resize', this.#onResize);
  }

  enabled(): boolean {
    const { touch } = this.#world.preferences.controls;
    return touch === 'auto' ? isTouchDevice() : touch === 'on';
  }

  /** Call every frame, also behind the main menu: it follows the preferences. */
  update(): void {
    const [world, input, elements] = [this.#world, this.#input, this.#elements];
    const enabled = this.enabled();
    if (input.touchActive !== enabled) {
      input.touchActive = enabled;
      input.reset();
      if (enabled) input.exitLock();
      else input.lockless = false;
    }
    setClass(document.body, 'touch-game', enabled);
    setHidden(elements.root, !enabled);
    if (!enabled) return;

    const state = touchState(world, this.#options, input.ui, innerHeight > innerWidth);
    setHidden(elements.notice, !state.portrait);
    setHidden(elements.look, !state.game);
    setHidden(elements.gameplay, !state.game);
    setHidden(elements.interface, !state.menuActive);
    setHidden(elements.toolbar, state.portrait || (world.state !== 'play' && world.state !== 'paused'));
    setHidden(elements.drawer, !(state.menuActive && this.moreOpen));
    // Without a character too, a tap must last until its release: it may be on "Pause" or a spawn choice.
    const signature = `${world.player !== undefined}${layoutSignature(state)}`;
    if (signature !== this.#signature) {
      this.#signature = signature;
      this.#rebuild(state);
    }
    for (const [element, { profile, action }] of this.#buttons) {
      const isDrawerToggle = action === 'moreControls' && this.moreOpen;
      setAttribute(element, 'aria-pressed', isDrawerToggle || Boolean(this.logical.value(profile, action)));
    }
  }

  dispatch(profile: string, action: string): boolean {
    const isUsed = this.#options.onAction(profile, action);
    if (isUsed) this.logical.consume(profile, action);
    return isUsed;
  }

  /** Releases every control, toggles included. */
  clear(): void {
    this.logical.reset();
    this.#input.mouseDX = this.#input.mouseDY = 0;
    this.#pointers.clear();
    this.#moveKnob({ x: 0, y: 0 });
    for (const element of this.#buttons.keys()) setAttribute(element, 'aria-pressed', false);
  }

  dispose(): void {
    this.clear();
    removeEventListener('resize', this.#onResize);
    this.#input.onReset = this.#previousReset;
    this.#elements.root.remove();
    setClass(document.body, 'touch-game', false);
  }

  readonly #onResize = (): void => {
    this.#signature = '';
    this.clear();
  };

  readonly #moveKnob = ({ x, y }: Point): void => {
    this.#elements.knob.style.translate = `${x}px ${y}px`;
  };

  #rebuild(state: TouchState): void {
    const { root, look, stick } = this.#elements;
    root.dataset.layoutRevision = String(++this.#revision);
    this.clear();
    root.classList.toggle('left-handed', state.controls.leftHanded);
    this.#onPress(look, (point) => lookGesture(this.#input, state.controls.lookSensitivity, point));
    const placement = stickLayout(state);
    setHidden(stick, !placement);
    place(stick, placement ?? {});
    this.#onPress(stick, () => {
      const { x, y, width } = stick.getBoundingClientRect();
      const centre = { x: x + width / 2, y: y + width / 2 };
      return stickGesture(this.logical, state.gameplay, { centre, width }, this.#moveKnob);
    });

    for (const element of this.#buttons.keys()) element.remove();
    this.#buttons.clear();
    const { width, height } = this.#elements.interface.getBoundingClientRect();
    for (const button of separateButtons(buttonLayout(state), width, height)) {
      const element = this.#elements[button.area].appendChild(createButton(button));
      this.#buttons.set(element, button);
      this.#onPress(element, (point, pointerId) => buttonGesture(this, button, pointerId, point));
      // A click without a pointer comes from the keyboard or from assistive technology.
      element.onclick = ({ detail }) => {
        if (detail === 0) pulse(this, button, 'accessibility');
      };
    }
  }

  #onPress(element: HTMLElement, begin: (point: Point, pointerId: number) => Gesture): void {
    element.onpointerdown = (event) => {
      if (event.pointerType === 'mouse' && this.#world.preferences.controls.touch !== 'on') return;
      if (!this.#buttons.has(element) && this.#pointers.isHeld(element)) return;
      this.#pointers.press(event, element, (point) => begin(point, event.pointerId));
    };
  }
}
