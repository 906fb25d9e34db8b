// Bloom: extracts the highlights and blurs them at quarter resolution with a separable filter.
import { HalfFloatType, type Texture, Vector2, type WebGLRenderer, WebGLRenderTarget } from '#scene/three.ts';
import { FullScreenPass } from './fullScreenPass.ts';

const EXTRACT = /* glsl */ `
uniform sampler2D worldColor;
uniform vec2 texel;
uniform float threshold;
varying vec2 vUv;

vec3 highlight(vec2 offset) {
  vec3 color = texture2D(worldColor, vUv + offset * texel).rgb;
  float luminance = dot(color, vec3(0.2126, 0.7152, 0.0722));
  return color * smoothstep(threshold - 0.15, threshold + 0.15, luminance);
}

void main() {
  vec3 sum = highlight(vec2(1.0)) + highlight(vec2(-1.0)) + highlight(vec2(-1.0, 1.0)) + highlight(vec2(1.0, -1.0));
  gl_FragColor = vec4(sum * 0.25, 1.0);
}
`;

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
        texel: { value: new Vector2() },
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
    const width = Math.max(1, Math.ceil(world.width / 4));
    const height = Math.max(1, Math.ceil(world.height / 4));
    this.#glow.setSize(width, height);
    this.#scratch.setSize(width, height);

    const extract = this.#extract.material.uniforms;
    if (extract.worldColor) extract.worldColor.value = world.texture;
    extract.texel?.value.set(1 / world.width, 1 / world.height);
    this.#extract.render(renderer, this.#glow);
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
    const { source, along } = this.#blur.material.uniforms;
    if (source) source.value = from.texture;
    along?.value.set(x, y);
    this.#blur.render(renderer, to);
  }
}
