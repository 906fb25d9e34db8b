// The pieces that bursts throw, and how they fly.
import { PHYSICS } from '#content/stock/physics.ts';
import { rand } from '#core/random.ts';
import { V } from '#core/vector.ts';
import { Color } from '#scene/three.ts';
import type { BurstOptions } from '#simulation/characters/characterWorld.ts';
import { KINDS, looksOf, type PieceLook } from './kinds.ts';
import { ShortLived } from './shortLived.ts';

/** Beyond so many pieces a burst throws few more, */
const BUSY = 700;
const FEW = 2;
/** and beyond so many none. */
export const MOST_PIECES = 1024;

/** Metres. */
const RADIUS = 0.055;
/** Radians a second. */
const TUMBLES = 5;
/** Metres below the surface of the water at which a piece is lost from sight. */
const SUNK = 0.3;
/** Metres above or below the water where a burst still moves its surface. */
const TOUCHES = 1;

export interface Piece {
  look: PieceLook;
  readonly color: Color;
  readonly position: V;
  /** m/s. */
  readonly velocity: V;
  /** m/s²; what rises has less than none. */
  gravity: number;
  /** Metres. */
  radius: number;
  /** Seconds left, of the seconds it had. */
  life: number;
  span: number;
  /** What it tumbles around, and how far it has, in radians. For a ring, what points up from the water. */
  readonly axis: V;
  angle: number;
}

/** The height of a surface at a ground point. */
export type Surface = (x: number, z: number) => number;

const newPiece = (): Piece => ({
  ...{ look: KINDS.stone[0], color: new Color(), position: new V(), velocity: new V(), axis: new V() },
  ...{ gravity: 0, radius: 0, life: 0, span: 0, angle: 0 },
});

export class Pieces {
  readonly live = new ShortLived<Piece>(MOST_PIECES, newPiece);

  throw(at: V, kind: string, count: number, spread: number, up: number, options: BurstOptions = {}): void {
    const { size = 1, gravity = PHYSICS.rockGravity, life = 1 } = options;
    const looks = looksOf(kind);
    const thrown = this.live.list.length > BUSY ? Math.min(count, FEW) : count;
    for (let n = 0; n < thrown; n++) {
      const piece = this.live.add();
      if (!piece) return;
      const look = looks[n % looks.length] ?? piece.look;
      piece.look = look;
      piece.color.set(look.color).multiplyScalar(look.glow ?? 1);
      piece.position.copy(at);
      piece.velocity.set(rand(-1, 1) * spread, rand(0.3, 1) * up, rand(-1, 1) * spread);
      piece.gravity = gravity * (look.weight ?? 1);
      piece.radius = RADIUS * rand(0.6, 2) * size * (look.size ?? 1);
      piece.life = piece.span = rand(0.6, 1.3) * life;
      piece.axis.randomDirection();
      piece.angle = rand(0, Math.PI);
    }
  }

  /** Lets them fly on, until they are under water or in the ground. */
  fly(dt: number, water: Surface, floor: Surface): void {
    for (const piece of this.live.list) {
      if (piece.look.shape === 'ring') float(piece, water);
      else move(piece, dt);
      const { x, y, z } = piece.position;
      if (y < water(x, z) - SUNK || y < floor(x, z)) piece.life = 0;
    }
    this.live.age(dt);
  }
}

function move(piece: Piece, dt: number): void {
  const { look, position, velocity, gravity } = piece;
  velocity.y -= gravity * dt;
  if (look.drag) velocity.multiplyScalar(Math.exp(-look.drag * dt));
  position.addScaledVector(velocity, dt);
  piece.angle += TUMBLES * dt;
}

function float(piece: Piece, water: Surface): void {
  const { position, axis } = piece;
  const { x, z } = position;
  const surface = water(x, z);
  if (!(Math.abs(surface - position.y) < TOUCHES)) piece.life = 0;
  position.y = surface;
  axis.set(water(x - 0.5, z) - water(x + 0.5, z), 1, water(x, z - 0.5) - water(x, z + 0.5)).normalize();
}
