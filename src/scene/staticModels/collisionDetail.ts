/** How closely a model's collision boxes follow what is seen. */
export interface CollisionDetail {
  /** Vertical gaps below this height (metres), such as windows and attics, count as solid. */
  readonly minGap: number;
  /** Sloping tops are cut into steps of this height (metres); level ones keep theirs. */
  readonly slopeStep: number;
  /** The air (m³) that a hanging box may enclose in any case. */
  readonly negligibleAir: number;
  /** How much more of it counts where people would bump their heads. */
  readonly headAirFactor: number;
  /** The cost of one box; see `joinBoxes.ts`. */
  readonly boxCost: number;
  /** The cost per cubic metre of air over flat roofs, and over other solid parts. */
  readonly airCost: { readonly overRoofs: number; readonly elsewhere: number };
}

/** Few boxes, for buildings, vehicles and trees. */
export const COARSE: CollisionDetail = {
  minGap: 1.5,
  slopeStep: 1.5,
  negligibleAir: 1.5,
  headAirFactor: 0,
  boxCost: 4,
  airCost: { overRoofs: 1, elsewhere: 0.1 },
};

/** For furniture, over and through which people throw things. */
export const FINE: CollisionDetail = {
  minGap: 0.4,
  slopeStep: 0.25,
  negligibleAir: 0.2,
  headAirFactor: 30,
  boxCost: 0.5,
  airCost: { overRoofs: 1.5, elsewhere: 1.5 },
};
