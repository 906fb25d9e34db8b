import { clamp } from './math.ts';

/** An oriented rectangle in the ground plane, used for footprints, solids and hitboxes. */
export class OrientedRect {
  cx: number;
  cz: number;
  /** The unit vector of the length axis. */
  ux: number;
  uz: number;
  /** Half the extent along (ux, uz). */
  halfLen: number;
  /** Half the extent across, along (−uz, ux). */
  halfWid: number;

  constructor(cx: number, cz: number, ux: number, uz: number, halfLen: number, halfWid: number) {
    const length = Math.hypot(ux, uz);
    this.cx = cx;
    this.cz = cz;
    this.ux = ux / length;
    this.uz = uz / length;
    this.halfLen = halfLen;
    this.halfWid = halfWid;
  }

  /** The rectangle of a box of width `width` (local x) and depth `depth` (local z), rotated by `yaw`. */
  static ofBox(x: number, z: number, width: number, depth: number, yaw: number): OrientedRect {
    return new OrientedRect(x, z, Math.sin(yaw), Math.cos(yaw), depth / 2, width / 2);
  }

  /** The heading that points a model's +Z along the length. */
  get yaw(): number {
    return Math.atan2(this.ux, this.uz);
  }

  toLocal(x: number, z: number): { along: number; across: number } {
    const dx = x - this.cx;
    const dz = z - this.cz;
    return { along: dx * this.ux + dz * this.uz, across: -dx * this.uz + dz * this.ux };
  }

  toWorld(along: number, across: number): { x: number; z: number } {
    return {
      x: this.cx + this.ux * along - this.uz * across,
      z: this.cz + this.uz * along + this.ux * across,
    };
  }

  contains(x: number, z: number, margin = 0): boolean {
    const dx = x - this.cx;
    const dz = z - this.cz;
    return (
      Math.abs(dx * this.ux + dz * this.uz) <= this.halfLen + margin &&
      Math.abs(-dx * this.uz + dz * this.ux) <= this.halfWid + margin
    );
  }

  /** Whether the point is inside, or opposite one of the sides and not of a corner. */
  faces(x: number, z: number): boolean {
    const { along, across } = this.toLocal(x, z);
    return Math.abs(along) <= this.halfLen || Math.abs(across) <= this.halfWid;
  }

  /** Rectangles that only touch don't overlap. */
  overlaps(other: OrientedRect): boolean {
    return !this.#isBeside(other) && !other.#isBeside(this);
  }

  /** Whether a line along one of this rectangle's sides separates the two. */
  #isBeside({ cx, cz, ux, uz, halfLen, halfWid }: OrientedRect): boolean {
    const { along, across } = this.toLocal(cx, cz);
    const cos = Math.abs(ux * this.ux + uz * this.uz);
    const sin = Math.abs(ux * this.uz - uz * this.ux);
    return (
      Math.abs(along) >= this.halfLen + halfLen * cos + halfWid * sin ||
      Math.abs(across) >= this.halfWid + halfLen * sin + halfWid * cos
    );
  }

  /** Pushes a circle of radius `r` at (p.x, p.z) out of the rectangle; returns whether it moved. */
  pushOutCircle(p: { x: number; z: number }, r: number): boolean {
    const dx = p.x - this.cx;
    const dz = p.z - this.cz;
    let along = dx * this.ux + dz * this.uz;
    // Most rectangles are further away.
    if (Math.abs(along) - this.halfLen >= r) return false;
    let across = -dx * this.uz + dz * this.ux;
    if (Math.abs(across) - this.halfWid >= r) return false;
    const nearAlong = clamp(along, -this.halfLen, this.halfLen);
    const nearAcross = clamp(across, -this.halfWid, this.halfWid);
    const offAlong = along - nearAlong;
    const offAcross = across - nearAcross;
    const distance = Math.sqrt(offAlong * offAlong + offAcross * offAcross);
    if (distance >= r) return false;
    if (distance > 0.0001) {
      along = nearAlong + (offAlong / distance) * r;
      across = nearAcross + (offAcross / distance) * r;
    } else if (this.halfLen - Math.abs(along) < this.halfWid - Math.abs(across)) {
      along = (along < 0 ? -1 : 1) * (this.halfLen + r);
    } else {
      across = (across < 0 ? -1 : 1) * (this.halfWid + r);
    }
    p.x = this.cx + this.ux * along - this.uz * across;
    p.z = this.cz + this.uz * along + this.ux * across;
    return true;
  }
}
