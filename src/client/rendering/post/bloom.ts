// Bloom: extracts the highlights and blurs them at quarter resolution with a separable filter.
import { HalfFloatType, type Texture, Vector2, type WebGLRenderer, WebGLRenderTarget } from '#scene/three.ts';
import { FullScreenPass } from './fullScreenPass.ts';

/**
 * Keeps invalid colours from spreading. A broken model draws NaN, and the sun in a mirror is brighter than the render
 * target can store, which gives infinity.
 */
export const VALID_COLOR = /* glsl */ `
/** Above the sun's disc. More would glow as a white square, the shape of the blur. */
const float BRIGHTEST = 16.0;

vec3 validColor(vec3 color) {
  return any(isnan(color)) ? vec3(0.0) : clamp(color, 0.0, BRIGHTEST);
}
`;

/**
 * The four blocks of 2×2 texels tile the 4×4 area behind one output pixel: in a world target four
 * times as wide, the first pixel has its middle at 2 and reads texels 0 to 3. Colours are made
 * valid before they are averaged, or one NaN would spoil the whole block. With a threshold of 1, a
 * luminance of 0.85 adds nothing, 1 half and 1.15 everything.
 */
const EXTRACT = /* glsl */ `
${VALID_COLOR}
uniform sampler2D worldColor;
uniform float threshold;
varying vec2 vUv;

/** The mean of four texels, if it is bright. */
vec3 highlight(ivec2 first) {
  ivec2 last = textureSize(worldColor, 0) - 1;
  vec3 color = vec3(0.0);
  for (int i = 0; i < 4; i++) {
    ivec2 texel = clamp(first + ivec2(i & 1, i >> 1), ivec2(0), last);
    color += validColor(texelFetch(worldColor, texel, 0).rgb) * 0.25;
  }
  float luminance = dot(color, vec3(0.2126, 0.7152, 0.0722));
  return color * smoothstep(threshold - 0.15, threshold + 0.15, luminance);
}

void main() {
  ivec2 middle = ivec2(round(vUv * vec2(textureSize(worldColor, 0))));
  vec3 sum = vec3(0.0);
  for (int i = 0; i < 4; i++) sum += highlight(middle - 2 * ivec2(i & 1, i >> 1));
  gl_FragColor = vec4(sum * 0.25, 1.0);
}
`;

/**
 * The weights add up to 0.30 + 2 × 0.24 + 2 × 0.11 = 1, so blurring keeps the overall brightness.
 * An offset of 1.5 falls between two texels, and linear filtering reads both in one fetch.
 */
const BLUR = /* glsl */ `
uniform sampler2D source;
uniform vec2 along;
varying vec2 vUv;

vec3 pair(float distance) {
  return texture2D(source, vUv + along * distance).rgb + texture2D(source, vUv - along * distance).rgb;
}

void main() {
  gl_FragColor = vec4(0.30 * texture2D(source, vUv).rgb + 0.24 * pair(1.5) + 0.11 * pair(4.0), 1.0);
}
`;

/**
 * Half floats keep highlights above 1, which eight-bit channels would cut off.
 */
const createTarget = () => new WebGLRenderTarget(1, 1, { type: HalfFloatType, depthBuffer: false });

export class Bloom {
  readonly #glow = createTarget();
  readonly #scratch = createTarget();
  readonly #extract: FullScreenPass;
  readonly #blur = new FullScreenPass({
    uniforms: { source: { value: null }, along: { value: new Vector2() } },
    fragmentShader: BLUR,
  });

  constructor(threshold: number) {
    this.#extract = new FullScreenPass({
      uniforms: {
        worldColor: { value: null },
        threshold: { value: threshold },
      },
      fragmentShader: EXTRACT,
    });
  }

  /** The blurred highlights. */
  get texture(): Texture {
    return this.#glow.texture;
  }

  render(renderer: WebGLRenderer, world: WebGLRenderTarget): void {
    // Rounds up, so a remainder of fewer than four texels still gets a pixel; the extraction
    // clamps its reads to the edge.
    const width = Math.max(1, Math.ceil(world.width / 4));
    const height = Math.max(1, Math.ceil(world.height / 4));
    this.#glow.setSize(width, height);
    this.#scratch.setSize(width, height);

    const extract = this.#extract.material.uniforms;
    if (extract.worldColor) extract.worldColor.value = world.texture;
    this.#extract.render(renderer, this.#glow);
    // Across into the scratch target, then down and back: the result must end in `#glow`, which
    // the getter returns.
    this.#blurInto(renderer, this.#glow, this.#scratch, 1 / width, 0);
    this.#blurInto(renderer, this.#scratch, this.#glow, 0, 1 / height);
  }

  dispose(): void {
    this.#glow.dispose();
    this.#scratch.dispose();
    this.#extract.dispose();
    this.#blur.dispose();
  }

  #blurInto(
    renderer: WebGLRenderer,
    from: WebGLRenderTarget,
    to: WebGLRenderTarget,
    x: number,
    y: number,
  ): void {
    // Both directions share one material, so the source and the step must be set before each draw.
    // The step is one texel in UV units along a single axis.
    const { source, along } = this.#blur.material.uniforms;
    if (source) source.value = from.texture;
    along?.value.set(x, y);
    this.#blur.render(renderer, to);
  }
}
