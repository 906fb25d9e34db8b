/** A view drawn on a bare canvas from the sources, such as a model sheet; saved as `look/<name>.png`. */
export interface View {
  readonly name: string;
  /** Pixels. Default: 960 × 540. */
  readonly size?: readonly [width: number, height: number];
  /** The screenshot is taken when the promise resolves. */
  draw(canvas: HTMLCanvasElement): Promise<void>;
}
