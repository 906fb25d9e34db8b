/**
 * 2D DDA grid traversal: the ground cells that a ray crosses, nearest first. Reuse one instance for many rays to avoid
 * allocation.
 */
export class CellPath {
  count = 0;
  readonly columns: number[] = [];
  readonly rows: number[] = [];
  /** The distances at which the ray leaves the cells. */
  readonly exits: number[] = [];

  /**
   * Traces a ray. (dx, dz) is the horizontal part of a 3D unit direction, so distances are along the 3D ray. A
   * non-finite ray or range crosses no cells.
   */
  lay(size: number, x: number, z: number, dx: number, dz: number, range: number): this {
    this.count = 0;
    if (!Number.isFinite(x + z + dx + dz) || !(range < Infinity)) return this;
    let i = Math.floor(x / size);
    let j = Math.floor(z / size);
    const stepI = Math.sign(dx);
    const stepJ = Math.sign(dz);
    const perI = stepI === 0 ? Infinity : size / Math.abs(dx);
    const perJ = stepJ === 0 ? Infinity : size / Math.abs(dz);
    let nextI = stepI === 0 ? Infinity : ((i + (stepI > 0 ? 1 : 0)) * size - x) / dx;
    let nextJ = stepJ === 0 ? Infinity : ((j + (stepJ > 0 ? 1 : 0)) * size - z) / dz;
    let count = 0;
    for (;;) {
      const exit = Math.min(nextI, nextJ, range);
      this.columns[count] = i;
      this.rows[count] = j;
      this.exits[count++] = exit;
      if (exit >= range) break;
      if (nextI <= nextJ) {
        i += stepI;
        nextI += perI;
      } else {
        j += stepJ;
        nextJ += perJ;
      }
    }
    this.count = count;
    return this;
  }
}
