import { holdFractions, type NumberField } from '#core/holdFractions.ts';
import { presentFields } from '#core/plainData.ts';
import { V, type Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import { type GivenBehavior, type NpcBehavior, normalizeBehavior } from '../../roles/behavior.ts';
import { BASE_PROFILE, type NpcProfile } from '../../roles/profile.ts';
import type { ResolvedRole } from '../../roles/role.ts';
import { resetNpcInput } from '../actions/npcInput.ts';
import { releaseNpcController } from '../actions/releaseNpcController.ts';
import { AIController } from '../ai/aiController.ts';
import type { NpcWorld } from '../ai/npcWorld.ts';
import { asSquad, type Sighting } from '../ai/squad.ts';
import { Perception } from '../perception/perception.ts';
import type { HostInspection } from '../tasks/controllerHost.ts';
import {
  type BehaviorInspection,
  type BehaviorOwner,
  type Candidate,
  inspectBehaviors,
  runBestBehavior,
  scoreBehaviors,
} from './behaviorSelector.ts';
import type { BrainSettings, Post } from './brainOptions.ts';

const FRACTIONS: readonly NumberField<Brain>[] = ['fear', 'grenadeAt', 'coverT', 'huntT'];
const DEFAULT_SCARE_SECONDS = 12;

/** Null: no target; undefined: the nearest visible enemy. */
type TargetChoice = Character | null | undefined;

export interface BrainOptions extends BrainSettings {
  readonly role: ResolvedRole;
  /** Passed to behaviours and to the role's targeting. */
  readonly ctx?: unknown;
  /** Further behaviours. One with the id of a role behaviour takes its place. */
  readonly add?: readonly GivenBehavior[] | undefined;
  /** Replaces the role's targeting. */
  readonly targeting?: ((brain: Brain) => TargetChoice) | undefined;
}

export interface BrainInspection {
  readonly role: string;
  /** The role of the character's kit. */
  readonly equippedRole: string | undefined;
  readonly active: string | undefined;
  /** Why it isn't deciding. */
  readonly pause: string | undefined;
  readonly navigation: { readonly waiting: boolean; readonly failed: boolean };
  readonly execution: HostInspection;
  readonly behaviors: BehaviorInspection[];
}

/** An AI controller that decides by scoring the behaviours of a role. */
export class Brain extends AIController implements BehaviorOwner {
  readonly role: ResolvedRole;
  readonly roleId: string;
  readonly ctx: unknown;
  override readonly profile: NpcProfile;
  readonly weights: Readonly<Record<string, number>>;
  readonly behaviors: readonly NpcBehavior[];
  readonly candidates: readonly Candidate[];
  override readonly enabled: BrainSettings['enabled'];
  override readonly validTarget: BrainSettings['validTarget'];
  readonly onScare: BrainSettings['onScare'];
  readonly onRelease: BrainSettings['onRelease'];
  readonly coverArea: BrainSettings['coverArea'];
  readonly coverGoal: BrainSettings['coverGoal'];
  /** A whole number that keeps NPCs from moving in unison. Unlike the character's id, it repeats with the seed. */
  readonly variation: number;

  active: NpcBehavior | undefined;
  /** The candidates of the last step, best first. */
  readonly scores: Candidate[] = [];
  /** True while a `score` or `prepare` runs: they may read, but not act. */
  preparingBehavior = false;
  /** Why it didn't decide in the last step: a movement state, or "disabled". */
  pauseReason: string | undefined;

  /** Seconds of panic left, and its source. */
  fear = 0;
  fearFrom: V | undefined;
  /** The character that a follower stays with. */
  leader: Character | undefined;
  /** Whether it has gone too far from its leader, and isn't back yet. */
  isReturning = false;
  post: Post | undefined;
  atPost = false;

  // The blackboard of the base behaviours.
  /** Whether the flight is over; its destination, and the `fearFrom` for which that was chosen. */
  safe = false;
  fleeTo: Vector3Like | undefined;
  fleeFrom: V | undefined;
  /** The sighting that is being investigated. */
  lead: Sighting | undefined;
  /** The world time before which no grenade is thrown. */
  grenadeAt = 0;
  /** The chosen cover spot and prey, and the seconds until each is chosen again. */
  cover: Vector3Like | undefined;
  coverT = 0;
  /** Whether it has reached `cover`. */
  inCover = false;
  prey: Character | undefined;
  huntT = 0;
  /** The world time before which it doesn't hunt, unless the doors have another revision by then. */
  huntAt = 0;
  huntDoors = 0;
  /** The world time until which a medic skips each patient. */
  readonly unreachablePatients = new WeakMap<Character, number>();

  constructor(c: Character, world: NpcWorld, options: BrainOptions) {
    super(c, world, { squad: options.squad && asSquad(options.squad) });
    const { role, add = [] } = options;
    const behaviors = [...role.behaviors, ...add.map(normalizeBehavior)];
    this.role = role;
    this.roleId = role.id;
    this.ctx = options.ctx;
    this.profile = { ...BASE_PROFILE, ...presentFields(role.profile), ...presentFields(options.profile) };
    this.weights = Object.assign(Object.create(null), role.weights, presentFields(options.weights));
    this.behaviors = [...new Map(behaviors.map((behavior) => [behavior.id, behavior])).values()];
    this.candidates = this.behaviors.map((behavior) => [0, behavior, 'lower priority']);
    this.enabled = options.enabled;
    this.validTarget = options.validTarget;
    this.onScare = options.onScare;
    this.onRelease = options.onRelease;
    this.coverArea = options.coverArea;
    this.coverGoal = options.coverGoal;
    this.variation = world.replication.id(c) ?? c.id;
    this.post = options.post && { ...options.post };
    const { targeting = roleTargeting } = options;
    this.perception = new Perception(this.profile, () => targeting(this), world.random);
    c.brain = this;
    holdFractions<Brain>(this, FRACTIONS);
  }

  get activeBehavior(): string | undefined {
    return this.active?.id;
  }

  /** Whether a shopkeeper is open for business. */
  get open(): boolean {
    const isInPlace = this.atPost || !this.behaviors.some(({ id }) => id === 'npc.hold-post');
    return this.c.alive && this.fear <= 0 && isInPlace;
  }

  override update(dt: number): void {
    const { alive, inVehicle } = this.c;
    if (!alive || inVehicle) {
      if (this.active) {
        const leave = () => this.leaveBehavior(alive ? 'vehicle' : 'dead');
        this.world.guard.run(`Leaving the NPC behavior ${this.active.id}`, leave, undefined);
      }
      this.scores.length = 0;
    }
    super.update(dt);
  }

  override observe(dt: number): void {
    this.fear = Math.max(0, this.fear - dt);
    super.observe(dt);
  }

  override think(dt: number): void {
    if (this.released) return;
    const { state } = this.c;
    this.scores.length = 0;
    if (this.enabled?.() === false) {
      this.#pause('disabled');
      this.target = undefined;
      this.memory = undefined;
      this.navi.stop();
    } else if (state !== 'ground') {
      this.#pause(state);
      if (state === 'swim') this.swim();
      // It boards with its back to the shore.
      else if (state === 'deck' && !this.fireAtVisibleTarget(dt) && this.memory) this.face(this.memory.point);
    } else {
      this.pauseReason = undefined;
      scoreBehaviors(this);
      runBestBehavior(this, dt);
    }
  }

  #pause(reason: string): void {
    this.pauseReason = reason;
    this.leaveBehavior(reason);
  }

  /** Ends the active behaviour, if any. */
  leaveBehavior(reason: string): void {
    const { active } = this;
    this.active = undefined;
    this.watch(active?.exit?.(this, this.ctx, reason));
  }

  halt(): void {
    this.navi.stop();
    resetNpcInput(this.c);
  }

  watch<Result>(result: Result): Result {
    return this.world.guard.watch('An NPC behavior', result);
  }

  /** Starts or extends the panic of a calm NPC. An extended panic keeps its first source. */
  scare(from: Vector3Like, seconds = DEFAULT_SCARE_SECONDS): void {
    const { c, world } = this;
    if (this.released || !this.role.calm || !c.alive) return;
    if (this.onScare) world.guard.run('The NPC hook onScare', this.onScare, undefined);
    if (this.fear <= 0 || !this.fearFrom) {
      this.fearFrom = new V().copy(from);
      this.safe = false;
      this.fleeTo = undefined;
    }
    this.fear = Math.max(this.fear, seconds);
    c.threatPoint = this.fearFrom;
    c.fearUntil = world.time + this.fear;
  }

  inspect(): BrainInspection {
    const { c, navi } = this;
    const absence = c.alive ? c.inVehicle && 'vehicle' : 'dead';
    return {
      role: this.roleId,
      equippedRole: c.role,
      active: this.activeBehavior,
      pause: this.released ? 'released' : absence || this.pauseReason,
      navigation: { waiting: navi.waiting, failed: navi.failed },
      execution: this.controllerHost.inspect(),
      behaviors: inspectBehaviors(this),
    };
  }

  override release(): void {
    releaseNpcController(this, [
      () => this.leaveBehavior('released'),
      () => this.controllerHost.release(),
      () => this.navi.stop(),
      () => this.onRelease?.(),
      () => {
        this.target = undefined;
        this.prey = undefined;
        this.leader = undefined;
      },
    ]);
  }
}

function roleTargeting(brain: Brain): TargetChoice {
  const { role, ctx } = brain;
  if (role.targeting) return role.targeting(brain, ctx) as TargetChoice;
  return role.calm ? null : undefined;
}
