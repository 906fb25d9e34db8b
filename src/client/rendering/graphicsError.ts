/** WebGL is turned off or unsupported, or the browser has blocked it after its graphics process crashed. */
export class GraphicsError extends Error {
  constructor(options?: ErrorOptions) {
    super(
      "3D graphics (WebGL) aren't available. Close the program completely and start it again. If that doesn't help, update the graphics driver, and turn on hardware acceleration in the browser's settings.",
      options,
    );
  }
}
