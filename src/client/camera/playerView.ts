import { clamp, wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { PerspectiveCamera } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { LEAN_ROLL } from '#simulation/characters/pose/eyes.ts';
import { BUILTIN_CAMERAS } from '#simulation/controls/builtinCameras.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import { occupantMarkerOf } from '../models/vehicles/occupants.ts';
import { CameraRig, FirstPersonRig, ThirdPersonRig } from './cameraRig.ts';
import type { CameraWorld } from './cameraWorld.ts';
import { DEATH_CAMERA } from './deathCamera.ts';
import { EyeEasing } from './eyeEasing.ts';
import { isScoped } from './scope.ts';
import { StairSmoothing } from './stairSmoothing.ts';

const DEATH_VIEW = 'engine.death';
const FIRST_VIEW = 'first';
/** A camera left unused for longer than this, in world time, is activated again. */
const REACTIVATE_AFTER_SECONDS = 0.25;
const MAX_LOOK_STEP_SECONDS = 0.05;

/** The local player's view: the selected camera, or the one that their state (vehicle, death, scope) requires. */
export class PlayerView {
  readonly world: CameraWorld;
  readonly rigs = new Map<string, CameraRig>();
  /** The mode class in which the camera was selected. */
  mode: ModeControls | undefined;
  /** The id of the selected camera. */
  id: string;
  lastPlayer: CharacterState | undefined;
  lastLook = -1;
  readonly stairs = new StairSmoothing();
  readonly easing = new EyeEasing();
  /** World time at which the selected camera was last used. */
  #usedAt = -1;

  constructor(world: CameraWorld) {
    this.world = world;
    this.mode = world.modeClass;
    this.id = this.mode?.views?.[0] ?? FIRST_VIEW;
  }

  /** Throws for a camera that isn't registered. */
  definition(id: string): CameraController | undefined {
    if (id === DEATH_VIEW) return DEATH_CAMERA;
    const { packages } = this.world;
    if (packages) return packages.controls.get('cameras', id);
    return Object.hasOwn(BUILTIN_CAMERAS, id)
      ? BUILTIN_CAMERAS[id as keyof typeof BUILTIN_CAMERAS]
      : undefined;
  }

  #isRegistered(id: string): boolean {
    try {
      return this.definition(id) !== undefined;
    } catch {
      return false;
    }
  }

  /** The ids of the cameras that the player can select. */
  allowed(): string[] {
    return (this.world.modeClass?.views ?? [FIRST_VIEW]).filter((id) => this.#isRegistered(id));
  }

  rigFor(id: string): CameraRig {
    let rig = this.rigs.get(id);
    if (!rig) {
      const definition = this.definition(id);
      if (!definition) throw new Error(`Unknown camera: ${id}`);
      rig = createRig(id, definition);
      this.rigs.set(id, rig);
    }
    return rig;
  }

  /** The selected camera, which is not always the active one. */
  get rig(): CameraRig {
    return this.rigFor(this.id);
  }

  /** Disposes all cameras, for a new round or mode. */
  reset(): void {
    const rigs = [...this.rigs.values()];
    this.rigs.clear();
    this.stairs.reset();
    this.easing.reset();
    this.lastPlayer = undefined;
    const { modeClass } = this.world;
    const allowed = this.allowed();
    if (modeClass !== this.mode || !allowed.includes(this.id)) this.id = allowed[0] ?? FIRST_VIEW;
    this.mode = modeClass;
    for (const rig of rigs) this.#release(rig);
  }

  /** Selects the next camera; returns false when no other can show. */
  cycle(): boolean {
    const allowed = this.allowed();
    if (allowed.length < 2) return false;
    const { player, time } = this.world;
    // Vehicles have a camera of their own, unless a mode's camera supports them.
    if (player?.inVehicle && !allowed.some((id) => this.definition(id)?.vehicles)) return false;
    this.#release(this.rigs.get(this.id));
    this.id = allowed[(allowed.indexOf(this.id) + 1) % allowed.length] ?? FIRST_VIEW;
    if (player) {
      this.#withFallback(
        player,
        () => this.rig,
        (rig) => rig.activate(player, this.world),
      );
      player.firingView = this.id;
      this.#usedAt = time;
    }
    return true;
  }

  /** The active camera for the character's current state. */
  current(character: CharacterState): CameraRig {
    const chosen = this.definition(this.id);
    if (character.inVehicle && !chosen?.vehicles) return this.rigFor('vehicle');
    if (!character.alive && !chosen?.dead) {
      const fallback = this.world.modeClass?.deathCamera;
      return this.rigFor(fallback !== undefined && this.#isRegistered(fallback) ? fallback : DEATH_VIEW);
    }
    return chosen?.scopeView && isScoped(character) ? this.rigFor(chosen.scopeView) : this.rig;
  }

  /** Applies a mouse delta and aims the player accordingly. Call once per step, before the player acts. */
  look(character: CharacterState, dx: number, dy: number, sensitivity: number): void {
    const { world } = this;
    const { time } = world;
    this.#enforceModeViews();
    const dt = clamp(time - this.lastLook, 0, MAX_LOOK_STEP_SECONDS);
    this.lastLook = time;
    const { yaw, pitch } = character;
    const chosen = this.#withFallback(
      character,
      () => this.rig,
      (rig) => {
        // Undo any rotation left by a camera that failed halfway.
        Object.assign(character, { yaw, pitch });
        this.#resume(rig, character);
        if (this.#isBehindScope(rig, character)) return;
        rig.look(character, dx, dy, sensitivity, world);
        rig.aim(character, world, dt);
      },
    );
    this.#withFallback(
      character,
      () => this.current(character),
      (rig) => {
        if (rig === chosen || rig === this.rigs.get(this.id)) return;
        const isScope = this.#isBehindScope(chosen, character);
        if (isScope) rig.look(character, dx, dy, sensitivity, world);
        rig.aim(character, world, dt);
        if (!isScope) return;
        const follow = () => chosen.follow(rig, character, sensitivity, world);
        world.guard.run(`Camera ${chosen.id}`, follow, undefined);
      },
    );
  }

  /** Radians to the left from where the character faces to where a camera over its shoulder looks. */
  turnFrom(character: CharacterState): number {
    const rig = this.current(character);
    return rig instanceof ThirdPersonRig ? wrapAngle(rig.yaw - character.worldYaw()) : 0;
  }

  /**
   * Whether the mouse turns the scope's view and the selected camera follows it. A hidden camera that aimed for the scope
   * would swing the view whenever something near passes its own crosshair.
   */
  #isBehindScope({ definition }: CameraRig, character: CharacterState): boolean {
    const active = this.current(character);
    return (
      definition.aim === 'screen' &&
      active.id === definition.scopeView &&
      active.definition.look !== undefined
    );
  }

  /** Applies the active camera's pose to the window's camera and returns its rig. Call once per frame. */
  apply(character: CharacterState, camera: PerspectiveCamera, dt: number): CameraRig {
    const { world } = this;
    this.#enforceModeViews();
    this.stairs.update(character, dt);
    this.easing.update(character, this.stairs.eye(character, new V(), world), dt, world);
    const rig = this.#withFallback(
      character,
      () => this.current(character),
      (rig) => {
        if (rig === this.rigs.get(this.id)) this.#resume(rig, character);
        else if (rig.activeActor !== character) rig.activate(character, world);
        rig.apply(character, camera, dt, world);
        if (rig.id === FIRST_VIEW) camera.rotateZ(LEAN_ROLL * this.easing.lean);
      },
    );
    character.model.group.visible = this.#showsBody(character, rig);
    return rig;
  }

  /** Writes the rendered eye position to `out` and returns it. */
  eye(character: CharacterState, out: V): V {
    this.stairs.eye(character, out, this.world);
    return this.easing.actor === character ? out.add(this.easing.shift) : out;
  }

  #showsBody(character: CharacterState, rig: CameraRig): boolean {
    if (!character.inVehicle) return rig.showsBody() && !character.ragdoll;
    // The built-in vehicle camera looks from outside.
    return occupantMarkerOf(character) !== undefined && (rig === this.rigs.get('vehicle') || rig.showsBody());
  }

  #enforceModeViews(): void {
    const allowed = this.allowed();
    if (allowed.length > 0 && !allowed.includes(this.id)) this.reset();
  }

  /**
   * Reactivates the selected camera unless it has been in continuous use, so that the view holds still behind an open
   * menu.
   */
  #resume(rig: CameraRig, character: CharacterState): void {
    const { time } = this.world;
    const isNew = this.lastPlayer !== character || time - this.#usedAt > REACTIVATE_AFTER_SECONDS;
    this.#usedAt = time;
    if (!isNew) return;
    this.lastPlayer = character;
    this.stairs.reset();
    this.easing.reset();
    rig.activate(character, this.world);
  }

  /** Runs `use` with a camera, falling back to the built-in one if a package's camera throws. */
  #withFallback(
    character: CharacterState,
    choose: () => CameraRig,
    use: (rig: CameraRig) => void,
  ): CameraRig {
    let rig: CameraRig | undefined;
    try {
      rig = choose();
      use(rig);
      return rig;
    } catch (failure) {
      const fallback = this.rigFor(builtinCameraFor(character));
      if (rig === fallback) throw failure;
      this.world.guard.report(`Camera ${rig?.id ?? this.id}`, failure);
      if (fallback.activeActor !== character) fallback.activate(character, this.world);
      use(fallback);
      return fallback;
    }
  }

  #release(rig: CameraRig | undefined): void {
    if (!rig) return;
    this.world.guard.run(`Camera ${rig.id}`, () => rig.dispose(this.world), undefined);
  }
}

function createRig(id: string, definition: CameraController): CameraRig {
  if (id === FirstPersonRig.id) return new FirstPersonRig();
  return id === ThirdPersonRig.id ? new ThirdPersonRig(definition) : new CameraRig(id, definition);
}

function builtinCameraFor({ inVehicle, alive }: CharacterState): string {
  if (inVehicle) return 'vehicle';
  return alive ? FIRST_VIEW : DEATH_VIEW;
}
