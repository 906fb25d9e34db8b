import { assert } from '#core/checks.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { releaseNpcController } from '../actions/releaseNpcController.ts';
import { AIController } from '../ai/aiController.ts';
import type { NpcWorld } from '../ai/npcWorld.ts';

/** A mode's own logic for one NPC. */
export interface NpcPolicy {
  /** Acts through the agent on every step. Required unless there is `decide`, or combat is on. */
  think?(dt: number): void;
  /** Proposes tasks on every step. */
  decide?(dt: number): void;
  /** Whether a character may be fought. Required with combat. */
  validTarget?(target: Character): boolean;
  /** Returning false pauses the NPC. */
  enabled?(): boolean;
  /** With combat: returning true replaces the built-in idling. */
  idle?(dt: number): boolean;
  /** With combat: false keeps it from riding along in vehicles, and from fetching weapons. */
  readonly allowVehicles?: boolean;
  readonly allowLoot?: boolean;
  /** Seconds of panic left. */
  readonly fear?: number;
  /** Whether it is open for business. */
  readonly open?: boolean;
  scare?(from: V, seconds?: number): void;
  release?(): void;
}

/** An AI controller that defers to a mode's policy. With `combat`, the built-in fighting runs within its limits. */
export class PolicyController<Agent = unknown> extends AIController {
  readonly combatEnabled: boolean;
  readonly agent: Agent;
  /** Empty while the factory runs, which may already use the agent. */
  override readonly policy: NpcPolicy = {};
  /** Where the target was when the policy last accepted it. */
  #lastAccepted: V | undefined;

  constructor(
    c: Character,
    world: NpcWorld,
    agentFor: (controller: AIController) => Agent,
    factory: (agent: Agent) => NpcPolicy,
    { combat = false }: { readonly combat?: boolean } = {},
  ) {
    super(c, world);
    this.combatEnabled = combat;
    this.agent = agentFor(this);
    const policy = factory(this.agent);
    const decides = typeof policy?.decide === 'function';
    assert(decides || policy?.decide === undefined, 'NPC decide must be a function');
    assert(policy && (decides || combat || typeof policy.think === 'function'), 'NPC policy needs think()');
    assert(!combat || typeof policy.validTarget === 'function', 'Combat policy needs validTarget()');
    this.policy = policy;
  }

  get fear(): number {
    return this.policy.fear ?? 0;
  }

  get open(): boolean {
    return this.policy.open ?? false;
  }

  scare(from: Vector3Like, seconds?: number): void {
    if (this.released) return;
    this.world.guard.run(
      'The NPC policy hook scare',
      () => this.policy.scare?.(new V().copy(from), seconds),
      undefined,
    );
  }

  override release(): void {
    releaseNpcController(this, [
      () => this.controllerHost.release(),
      () => this.navi.stop(),
      () => this.policy.release?.(),
    ]);
  }

  override vehiclePolicy(dt: number): void {
    if (!this.combatEnabled) this.#runPolicy(dt);
  }

  override think(dt: number): void {
    if (this.released) return;
    if (!this.combatEnabled) {
      this.#runPolicy(dt);
    } else if (this.policy.enabled?.() === false) {
      this.target = undefined;
      this.lastSeen = undefined;
      this.navi.stop();
    } else {
      this.#fight(dt);
    }
  }

  #runPolicy(dt: number): void {
    if (!this.policy.decide) this.world.guard.watch('An NPC policy', this.policy.think?.(dt));
  }

  #fight(dt: number): void {
    if (this.target && this.#refuses(this.target)) {
      const point = this.#lastAccepted;
      this.lastSeen = point && { x: point.x, y: point.y, z: point.z, t: 0 };
      this.target = undefined;
      this.perception.timer = 0;
    }
    super.think(dt);
    const { target } = this;
    if (target && !this.#refuses(target))
      this.#lastAccepted = (this.#lastAccepted ?? new V()).copy(target.pos);
  }

  #refuses(target: Character): boolean {
    return this.policy.validTarget?.(target) === false;
  }

  override rideAlong(dt: number): boolean {
    return this.policy.allowVehicles !== false && super.rideAlong(dt);
  }

  override fetchWeapon(radius?: number): boolean {
    return this.policy.allowLoot !== false && super.fetchWeapon(radius);
  }

  override idleAround(dt: number): void {
    if (this.policy.idle?.(dt) !== true) super.idleAround(dt);
  }

  override attack(dt: number, target: Character, point: V, distance: number): boolean {
    if (this.#refuses(target) || !this.sees(target)) return true;
    return super.attack(dt, target, point, distance);
  }
}
