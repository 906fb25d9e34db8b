import type { ParticleKind } from '#content/stock/particleKind.ts';
import { runAll } from '#core/disposal.ts';
import type { V } from '#core/vector.ts';
import { waveHeight } from '#core/waves.ts';
import type { Effects as Shown } from '#game/presentation/presentation.ts';
import type { Object3D } from '#scene/three.ts';
import type { BurstOptions } from '#simulation/characters/characterWorld.ts';
import { type Flash, Flashes } from './flashes.ts';
import { ParticleRenderer } from './particleRenderer.ts';
import { type Particle, ParticleSystem, type Surface } from './particles.ts';
import { type Tracer, Tracers } from './tracers.ts';

/** Renders transient effects: particle bursts, muzzle flashes, tracers and fireballs. */
export class Effects implements Shown {
  /** Height of the ground and of the water surface at a point. */
  floor: Surface = () => Number.NEGATIVE_INFINITY;
  water: Surface = waveHeight;
  /** Where the muzzle of the gun that fires at this point is drawn. */
  drawnMuzzle: (muzzle: V) => V = (muzzle) => muzzle;
  /** Metres by which the silencer of that gun reaches beyond it. */
  muzzleReachAt: (muzzle: V) => number = () => 0;
  readonly #particles = new ParticleSystem();
  readonly #particleRenderer: ParticleRenderer;
  readonly #flashes: Flashes;
  readonly #tracers: Tracers;
  readonly #eye: V | undefined;

  /** `eye` is the camera's position, which is read at every update. */
  constructor(scene: Object3D, eye?: V) {
    this.#eye = eye;
    this.#particleRenderer = new ParticleRenderer(scene);
    this.#flashes = new Flashes(scene);
    this.#tracers = new Tracers(scene);
  }

  get list(): readonly Particle[] {
    return this.#particles.live.list;
  }
  get flashes(): readonly Flash[] {
    return this.#flashes.live.list;
  }
  get tracers(): readonly Tracer[] {
    return this.#tracers.live.list;
  }

  /** Where the barrels of the viewer's gun end in this frame, if the view is the first-person one. */
  set ownMuzzles(at: readonly V[]) {
    this.#flashes.ownMuzzles = at;
  }
  /** How far the viewer aims down the sights, 0 to 1. */
  set ownAim(amount: number) {
    this.#flashes.ownAim = amount;
  }

  /** The viewer's gun sways, so it isn't quite where the shots leave. Nothing changes while it is out of view. */
  moveOwnFlashes(muzzles: readonly V[]): void {
    if (muzzles.length === 0) return;
    this.#flashes.ownMuzzles = muzzles;
    this.#flashes.show();
  }

  burst(at: V, kind: ParticleKind, count: number, spread: number, up: number, options?: BurstOptions): void {
    this.#particles.emit(at, kind, count, spread, up, options);
  }

  shot(from: V, to: V, impact?: ParticleKind, isExtraPellet = false): void {
    const muzzle = this.drawnMuzzle(from);
    if (!isExtraPellet) this.#flashes.muzzle(muzzle, to, this.muzzleReachAt(from));
    this.#tracers.add(muzzle, to);
    // Damaged characters emit their own blood burst.
    if (impact !== undefined && impact !== 'blood') this.burst(to, impact, isExtraPellet ? 2 : 6, 1.8, 2.5);
  }

  explosion(at: V, radius: number): void {
    const r = radius;
    this.#flashes.fireball(at, 6 * r);
    this.burst(at, 'fire', Math.round(6 + 2 * r), 1.2 * r, 1.3 * r, { size: 1.6 + 0.2 * r, life: 0.5 });
    const smoke = { size: 3 + 0.4 * r, gravity: -1.5, life: 2.2 };
    this.burst(at, 'smoke', Math.round(8 + 2 * r), 0.6 * r, 2.5, smoke);
    this.burst(at, 'dirt', Math.round(6 + r), 1.5 * r, 2 * r, { size: 1.2 });
  }

  update(dt: number): void {
    this.#particles.simulate(dt, this.water, this.floor);
    this.#flashes.live.age(dt);
    this.#tracers.live.age(dt);
    this.#show();
  }

  clear(): void {
    for (const { live } of [this.#particles, this.#flashes, this.#tracers]) live.clear();
    this.#show();
  }

  dispose(): void {
    this.clear();
    runAll([this.#particleRenderer, this.#flashes, this.#tracers].map((part) => () => part.dispose()));
  }

  #show(): void {
    this.#particleRenderer.show(this.list, this.#eye);
    this.#flashes.show();
    this.#tracers.show();
  }
}
