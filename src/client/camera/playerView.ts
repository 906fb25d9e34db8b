import { clamp } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { PerspectiveCamera } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import { BUILTIN_CAMERAS } from '#simulation/controls/builtinCameras.ts';
import type { CameraController } from '#simulation/controls/cameraController.ts';
import type { ModeControls } from '#simulation/controls/modeControls.ts';
import { CameraRig, ThirdPersonRig } from './cameraRig.ts';
import type { CameraWorld } from './cameraWorld.ts';
import { DEATH_CAMERA } from './deathCamera.ts';
import { isScoped } from './scope.ts';
import { StairSmoothing } from './stairSmoothing.ts';

const DEATH_VIEW = 'engine.death';
const FIRST_VIEW = 'first';
/** Seconds of the world: who hasn't looked through a camera for longer begins anew with it. */
const FORGOTTEN = 0.25;
/** Seconds of the world that can pass for a camera at once. */
const LONGEST_LOOK = 0.05;

/** What the player at this machine sees through: the camera of their choice, or the one that their state asks for. */
export class PlayerView {
  readonly world: CameraWorld;
  readonly rigs = new Map<string, CameraRig>();
  /** The class of the mode that the choice was made in. */
  mode: ModeControls | undefined;
  /** The camera of their choice. */
  id: string;
  lastPlayer: Person | undefined;
  lastLook = -1;
  readonly stairs = new StairSmoothing();
  /** When the chosen camera was last in use, in the world's time. */
  #usedAt = -1;

  constructor(world: CameraWorld) {
    this.world = world;
    this.mode = world.modeClass;
    this.id = this.mode?.views?.[0] ?? FIRST_VIEW;
  }

  /** Throws for a camera that the world doesn't know. */
  definition(id: string): CameraController | undefined {
    if (id === DEATH_VIEW) return DEATH_CAMERA;
    const { packages } = this.world;
    if (packages) return packages.controls.get('cameras', id);
    return Object.hasOwn(BUILTIN_CAMERAS, id)
      ? BUILTIN_CAMERAS[id as keyof typeof BUILTIN_CAMERAS]
      : undefined;
  }

  #knows(id: string): boolean {
    try {
      return this.definition(id) !== undefined;
    } catch {
      return false;
    }
  }

  /** The cameras that the player can choose from. */
  allowed(): string[] {
    return (this.world.modeClass?.views ?? [FIRST_VIEW]).filter((id) => this.#knows(id));
  }

  rigFor(id: string): CameraRig {
    let rig = this.rigs.get(id);
    if (!rig) {
      const definition = this.definition(id);
      if (!definition) throw new Error(`Unknown camera: ${id}`);
      rig = id === ThirdPersonRig.id ? new ThirdPersonRig(definition) : new CameraRig(id, definition);
      this.rigs.set(id, rig);
    }
    return rig;
  }

  /** The camera of the player's choice, which is not always the one in charge. */
  get rig(): CameraRig {
    return this.rigFor(this.id);
  }

  /** Forgets every camera, for another round or another mode. */
  reset(): void {
    const rigs = [...this.rigs.values()];
    this.rigs.clear();
    this.stairs.reset();
    this.lastPlayer = undefined;
    const { modeClass } = this.world;
    const allowed = this.allowed();
    if (modeClass !== this.mode || !allowed.includes(this.id)) this.id = allowed[0] ?? FIRST_VIEW;
    this.mode = modeClass;
    for (const rig of rigs) this.#release(rig);
  }

  /** Takes the next camera; false when there is no other. */
  cycle(): boolean {
    const allowed = this.allowed();
    if (allowed.length < 2) return false;
    this.#release(this.rigs.get(this.id));
    this.id = allowed[(allowed.indexOf(this.id) + 1) % allowed.length] ?? FIRST_VIEW;
    const { player, time } = this.world;
    if (player) {
      this.#through(
        player,
        () => this.rig,
        (rig) => rig.activate(player, this.world),
      );
      player.firingView = this.id;
      // A body that is shown from now on has to move before the next picture.
      const inCharge = this.#through(
        player,
        () => this.current(player),
        () => {},
      );
      player.model.group.visible = inCharge.showsBody();
      this.#usedAt = time;
    }
    return true;
  }

  /** The camera in charge, for somebody in this state. */
  current(person: Person): CameraRig {
    const chosen = this.definition(this.id);
    if (person.inVehicle && !chosen?.vehicles) return this.rigFor('vehicle');
    if (!person.alive && !chosen?.dead) {
      const own = this.world.modeClass?.deathCamera;
      return this.rigFor(own !== undefined && this.#knows(own) ? own : DEATH_VIEW);
    }
    return chosen?.scopeView && isScoped(person) ? this.rigFor(chosen.scopeView) : this.rig;
  }

  /** Turns the view by a move of the mouse, and lets the player aim where it looks. Once a step, before they act. */
  look(person: Person, dx: number, dy: number, sensitivity: number): void {
    const { world } = this;
    const { time } = world;
    this.#keepToMode();
    const dt = clamp(time - this.lastLook, 0, LONGEST_LOOK);
    this.lastLook = time;
    const { yaw, pitch } = person;
    const chosen = this.#through(
      person,
      () => this.rig,
      (rig) => {
        // A camera that failed halfway has turned nobody.
        Object.assign(person, { yaw, pitch });
        this.#resume(rig, person);
        rig.look(person, dx, dy, sensitivity, world);
        rig.aim(person, world, dt);
      },
    );
    this.#through(
      person,
      () => this.current(person),
      (rig) => {
        if (rig !== chosen && rig !== this.rigs.get(this.id)) rig.aim(person, world, dt);
      },
    );
  }

  /** Puts the window's camera where the one in charge wants it, once a picture. Answers that one. */
  apply(person: Person, camera: PerspectiveCamera, dt: number): CameraRig {
    const { world } = this;
    this.#keepToMode();
    this.stairs.update(person, dt);
    const rig = this.#through(
      person,
      () => this.current(person),
      (rig) => {
        if (rig === this.rigs.get(this.id)) this.#resume(rig, person);
        else if (rig.activeActor !== person) rig.activate(person, world);
        rig.apply(person, camera, dt, world);
      },
    );
    person.model.group.visible = rig.showsBody();
    return rig;
  }

  /** Writes where the player's eyes are drawn, and answers it. */
  eye(person: Person, out: V): V {
    return this.stairs.eye(person, out, this.world);
  }

  #keepToMode(): void {
    const allowed = this.allowed();
    if (allowed.length > 0 && !allowed.includes(this.id)) this.reset();
  }

  /**
   * Lets the chosen camera begin behind the player again, unless it was in use all the time: behind an open menu the view
   * stays as it is.
   */
  #resume(rig: CameraRig, person: Person): void {
    const { time } = this.world;
    const isNew = this.lastPlayer !== person || time - this.#usedAt > FORGOTTEN;
    this.#usedAt = time;
    if (!isNew) return;
    this.lastPlayer = person;
    this.stairs.reset();
    rig.activate(person, this.world);
  }

  /** Uses a camera. Where one from a package fails, the program's own steps in, and the player goes on seeing. */
  #through(person: Person, choose: () => CameraRig, use: (rig: CameraRig) => void): CameraRig {
    let rig: CameraRig | undefined;
    try {
      rig = choose();
      use(rig);
      return rig;
    } catch (failure) {
      const own = this.rigFor(ownCameraFor(person));
      if (rig === own) throw failure;
      this.world.guard.report(`Camera ${rig?.id ?? this.id}`, failure);
      if (own.activeActor !== person) own.activate(person, this.world);
      use(own);
      return own;
    }
  }

  #release(rig: CameraRig | undefined): void {
    if (!rig) return;
    this.world.guard.run(`Camera ${rig.id}`, () => rig.dispose(this.world), undefined);
  }
}

function ownCameraFor({ inVehicle, alive }: Person): string {
  if (inVehicle) return 'vehicle';
  return alive ? FIRST_VIEW : DEATH_VIEW;
}
