import type { Bounds } from '#core/bounds.ts';

interface RegionStats extends Bounds {
  /** The mean of the cells' centres; NaN without cells. */
  cx: number;
  cz: number;
  cells: number;
  /** Square metres. */
  area: number;
}

/** A top-down grid of a city that stores each cell's region. */
export class RegionGrid {
  /** Columns (x) and rows (z). */
  readonly w: number;
  readonly h: number;
  /** Metres per cell. */
  readonly mpp: number;
  /** The region names by id, at most 256. */
  readonly names: readonly string[];
  /** The region id of cell (i, j) at j·w + i. */
  readonly ids: Uint8Array;
  readonly originX: number;
  readonly originZ: number;
  /** The id of "sea", which also surrounds the grid; −1 without one. */
  readonly sea: number;

  constructor(
    w: number,
    h: number,
    mpp: number,
    names: readonly string[],
    ids: Uint8Array,
    originX = (-w * mpp) / 2,
    originZ = (-h * mpp) / 2,
  ) {
    this.w = w;
    this.h = h;
    this.mpp = mpp;
    this.names = names;
    this.ids = ids;
    this.originX = originX;
    this.originZ = originZ;
    this.sea = names.indexOf('sea');
  }

  cellX(x: number): number {
    return Math.floor((x - this.originX) / this.mpp);
  }

  cellZ(z: number): number {
    return Math.floor((z - this.originZ) / this.mpp);
  }

  centerX(i: number): number {
    return this.originX + (i + 0.5) * this.mpp;
  }

  centerZ(j: number): number {
    return this.originZ + (j + 0.5) * this.mpp;
  }

  idAt(x: number, z: number): number {
    const i = this.cellX(x);
    const j = this.cellZ(z);
    if (i < 0 || j < 0 || i >= this.w || j >= this.h) return this.sea;
    return this.ids[j * this.w + i] ?? this.sea;
  }

  nameAt(x: number, z: number): string | undefined {
    return this.names[this.idAt(x, z)];
  }

  is(x: number, z: number, name: string): boolean {
    return this.nameAt(x, z) === name;
  }

  stats(name: string): RegionStats {
    const id = this.names.indexOf(name);
    const { w, h, ids } = this;
    let minI = Infinity;
    let maxI = -Infinity;
    let minJ = Infinity;
    let maxJ = -Infinity;
    let sumI = 0;
    let sumJ = 0;
    let cells = 0;
    for (let j = 0; j < h; j++) {
      for (let i = 0; i < w; i++) {
        if (ids[j * w + i] !== id) continue;
        minI = Math.min(minI, i);
        maxI = Math.max(maxI, i);
        minJ = Math.min(minJ, j);
        maxJ = Math.max(maxJ, j);
        sumI += i;
        sumJ += j;
        cells++;
      }
    }
    return {
      minX: this.centerX(minI),
      maxX: this.centerX(maxI),
      minZ: this.centerZ(minJ),
      maxZ: this.centerZ(maxJ),
      cx: this.centerX(sumI / cells),
      cz: this.centerZ(sumJ / cells),
      cells,
      area: cells * this.mpp * this.mpp,
    };
  }
}
