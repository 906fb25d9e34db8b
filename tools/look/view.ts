/** A picture of the program, drawn into a page's canvas and kept as `look/<name>.png`. */
export interface View {
  readonly name: string;
  /** Pixels; 960 × 540 when missing. */
  readonly size?: readonly [width: number, height: number];
  /** Draws the picture; it is taken when the promise is fulfilled. */
  draw(canvas: HTMLCanvasElement): Promise<void>;
}
