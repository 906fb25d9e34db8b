// Moves the skeleton of a person as the simulation has them.
import { clamp } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { MovementState, Person } from '#simulation/characters/person.ts';
import { BodyPose } from './bodyPose.ts';
import { Grounded, lift } from './grounded.ts';
import { handsOnGun, type Task } from './gunHands.ts';
import { type Hold, holdOf, isGunHold } from './holds.ts';
import { frame } from './limbs.ts';
import { mix, type Posture, straight, straighten, Transition } from './posture.ts';
import { ACTIVITIES, BENCH } from './postures/activities.ts';
import { carrying, showing, swingOf, throwing, wielding } from './postures/holding.ts';
import { inAir } from './postures/inAir.ts';
import { lifeless, swimming, treading } from './postures/inWater.ts';
import { fallen, lying } from './postures/lying.ts';
import { rowing, sitting } from './postures/sitting.ts';
import type { Rig } from './rig.ts';

/** Metres from the seat of a boat down to where the model is placed. */
const BELOW_SEAT = 0.73;

const shoulder = new V();
/**
 * Shared by all instances, so it is straightened before each use; otherwise one person's numbers
 * would leak into another's.
 */
const flat = straight();

/** Elbows point down and out, as seen from the chest. */
const taskFor = (side: number): Task => ({ ...frame(), hint: new V(side * 0.45, -0.42, 0.02) });

/**
 * Each update starts from a straight body, lets the ground or its absence write the base, adds
 * gaze and hands on top, smooths the sum and then bends the bones. `look` adds to what the base
 * wrote, so it has to come after it.
 */
export class Movement {
  readonly #rig: Rig;
  readonly #pose: BodyPose;
  readonly #grounded = new Grounded();
  readonly #posture = straight();
  readonly #transition = new Transition();
  readonly #left = taskFor(1);
  readonly #right = taskFor(-1);
  #state: MovementState | undefined;
  #activity: string | undefined;
  #hold: Hold | undefined;
  #moves = false;

  constructor(rig: Rig) {
    this.#rig = rig;
    this.#pose = new BodyPose(rig);
  }

  /** Whether a gun is in the hands, and not put away. */
  get holdsGun(): boolean {
    // Answers for the hold of the last update, not for what the person has taken up since.
    return isGunHold(this.#hold);
  }

  /** Whether anything else is in them. */
  get holdsItem(): boolean {
    return this.#hold !== undefined && this.#hold !== 'throw' && !this.holdsGun;
  }

  update(dt: number, person: Person, time: number): void {
    const { state, moving } = person;
    const posture = straighten(this.#posture);
    // People with different `activityK` are at different points of the same cycle at one moment.
    const now = time + person.activityK;
    const stands = state === 'ground' || state === 'deck';
    const activity =
      stands && !moving && person.prone === 0 && person.activity !== undefined ? person.activity : undefined;
    const hold = holdOf(person, activity);

    if (stands) this.#stand(posture, dt, person, now, activity);
    else this.#float(posture, person, now, isGunHold(hold));
    if (person.alive) look(posture, person, isGunHold(hold));
    if (hold) take(posture, person, now, hold);

    // Swimming and treading share one state, so this tells them apart and gives the change between
    // them a transition too.
    const moves = state === 'swim' && moving;
    // Compared before the fields below are overwritten, or no change would ever show.
    const hasChanged =
      state !== this.#state || activity !== this.#activity || hold !== this.#hold || moves !== this.#moves;
    this.#state = state;
    this.#activity = activity;
    this.#hold = hold;
    this.#moves = moves;
    // Needs the complete posture, since it keeps this one as the start of the next transition.
    this.#transition.apply(posture, hasChanged, dt);

    const { figure, left, right } = this.#rig;
    this.#pose.apply(posture, this.#grounded.left, this.#grounded.right, dt);
    if (isGunHold(hold)) {
      // Brings the figure and its parents up to date, because the gun is carried into the figure's
      // space by the inverse of its world matrix.
      figure.updateWorldMatrix(true, false);
      handsOnGun(person, figure, this.#pose.shoulder(left, shoulder), this.#left, this.#right);
    }
    // Without a gun the tasks keep their last values, so a hand can still leave from there while
    // its `task` share fades.
    this.#pose.bendArm(posture.left, left, this.#left);
    this.#pose.bendArm(posture.right, right, this.#right);
  }

  /**
   * The feet are updated first, as crawling takes its speed and phase from them.
   */
  #stand(posture: Posture, dt: number, person: Person, now: number, activity: string | undefined): void {
    const { prone, activityK } = person;
    this.#grounded.stand(posture, dt, person, now, this.#rig.figure.scale.x);
    if (prone > 0) {
      lying(straighten(flat), this.#grounded.feet);
      // Eases in and out: a quarter prone gives a share of 0.16, half gives 0.5.
      mix(posture, flat, prone * prone * (3 - 2 * prone));
      lift(this.#grounded.left, prone);
      lift(this.#grounded.right, prone);
    }
    if (activity === 'sit') {
      const { left, right } = posture;
      // The ground has already set the height of the feet; it is kept across `sitting`, while feet
      // and pelvis both move back by the depth of the bench.
      const [leftY, rightY] = [left.footY, right.footY];
      sitting(posture, BENCH.height, 0);
      posture.z = -BENCH.back;
      left.footZ -= BENCH.back;
      right.footZ -= BENCH.back;
      left.footY = leftY;
      right.footY = rightY;
    } else if (activity !== undefined) ACTIVITIES.get(activity)?.(posture, now, activityK);
  }

  /** Everything that happens without ground under the feet. */
  #float(posture: Posture, person: Person, now: number, isArmed: boolean): void {
    this.#grounded.leave();
    switch (person.state) {
      case 'air':
        inAir(posture, person.vel.y);
        break;
      case 'swim':
        // Armed swimmers tread water even while they move, which leaves their hands to the gun.
        if (person.moving && !isArmed) swimming(posture, now);
        else treading(posture, now);
        break;
      case 'drown':
        treading(posture, now * 2);
        break;
      case 'seat': {
        const seat = person.seat?.pos.y ?? 0;
        // With the seat at 0.5 and the deck at 0.2, the last number passed to `sitting` is 0.43;
        // without a boat it is the full 0.73.
        const deck = person.boat?.type.deckY ?? seat;
        sitting(posture, BELOW_SEAT, BELOW_SEAT - (seat - deck));
        if (person.driving && person.moving) rowing(posture, now);
        break;
      }
      case 'dead':
        if (person.diedOn === 'water') lifeless(posture, now);
        else fallen(posture);
        break;
      default:
    }
  }
}

/** Turns head and chest up or down to where somebody looks. */
function look(posture: Posture, { pitch, lean, prone }: Person, isArmed: boolean): void {
  // Lying flat leaves 30 percent of the pitch: looking up by 1 rad counts as 0.3.
  const up = clamp(pitch, -1.1, 1.1) * (1 - prone * 0.7);
  posture.nod -= up * 0.55;
  // Who leans back from a gun doesn't reach it.
  posture.bend -= up * (isArmed && up > 0 ? -0.06 : 0.28);
  // Only the waist gives way: the feet stay where they are.
  const aside = Math.asin(clamp(lean / 0.85, -0.55, 0.55));
  posture.tilt += aside;
  // The head takes back about a third of the lean, so it stays more level than the chest.
  posture.cock -= aside * 0.35;
}

/** Gives the arms to what is in hand. */
function take(posture: Posture, person: Person, now: number, hold: Hold): void {
  switch (hold) {
    case 'long':
    case 'short': {
      // Twist and turn cancel out: the chest turns aside behind the gun while the head keeps
      // facing where it did.
      const turn = hold === 'long' ? 0.42 : 0.26;
      posture.left.task = posture.right.task = 1;
      posture.twist -= turn;
      posture.turn += turn;
      posture.left.fist = hold === 'long' ? 0.95 : 1.2;
      posture.right.fist = 1.25;
      break;
    }
    case 'blade':
      wielding(posture, swingOf(person));
      break;
    case 'case':
      // Somebody without this property at all counts as healing nobody.
      carrying(posture, 'healingTarget' in person && person.healingTarget !== undefined, now);
      break;
    case 'thing':
      showing(posture);
      break;
    case 'throw':
      throwing(posture, person.throwAnim);
      break;
  }
}
