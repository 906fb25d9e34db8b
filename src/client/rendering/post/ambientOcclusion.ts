// Ground-truth ambient occlusion (GTAO: Jimenez et al., "Practical Real-Time Strategies for Accurate Indirect
// Occlusion", 2016): finds the horizon angles in the depth buffer at half resolution, integrates the visible arc between
// them, and denoises the result with a bilateral blur.
import {
  type Matrix4,
  NearestFilter,
  type PerspectiveCamera,
  type Texture,
  Vector2,
  Vector4,
  type WebGLRenderer,
  WebGLRenderTarget,
} from '#scene/three.ts';
import { FullScreenPass } from './fullScreenPass.ts';

/** Reads view-space depth from the depth buffer, and packs it beside the occlusion. */
export const VIEW_DEPTH = /* glsl */ `
/** Metres along the view. */
float viewDepth(float depth, vec2 planes) {
  #ifdef USE_REVERSED_DEPTH_BUFFER
    return planes.x * planes.y / (planes.x + depth * (planes.y - planes.x));
  #else
    return planes.x * planes.y / (planes.y - depth * (planes.y - planes.x));
  #endif
}

vec2 packDepth(float share) {
  float steps = clamp(share, 0.0, 1.0) * 255.0;
  return vec2(floor(steps) / 255.0, fract(steps));
}

float unpackDepth(vec2 bytes) {
  return bytes.x + bytes.y / 255.0;
}
`;

/**
 * Each pixel of the half-size target reads the depth texel at twice its coordinates. Per slice and
 * side, the horizon starts at the surface's tangent plane and only rises. The arc between the old
 * horizon and an occluder's back edge is held in `behind`, and counts only if a later sample drops
 * below the occluder. On an open surface facing the eye, `upright` is 1 and the horizon's cosine
 * 0, so each side gives 0.5 and the slice 1. The search is capped at 0.3 of the screen, which
 * bounds its spread on close surfaces. Past the reach, the pixel is written as fully open.
 */
const OCCLUSION = /* glsl */ `
#include <common>
${VIEW_DEPTH}
uniform highp sampler2D worldDepth;
uniform vec2 planes;
/** Scale (xy) and offset (zw) from screen UV to view-space x and y per unit of depth. */
uniform vec4 slopes;
/** Metres. */
uniform float radius;
uniform float thickness;
uniform float distanceExponent;
/** View distance in metres at which the occlusion has faded out. */
uniform float reach;

const int SLICES = 2;
const int STEPS = 4;
/** How deep an occluder is if one can see past it, in metres: a hanging lamp doesn't hide all that is behind it. */
const float OCCLUDER_DEPTH = 0.2;

/** Reconstructs the view-space position at a texel's centre. */
vec3 placeAt(ivec2 texel) {
  ivec2 size = textureSize(worldDepth, 0);
  texel = clamp(texel, ivec2(0), size - 1);
  float depth = viewDepth(texelFetch(worldDepth, texel, 0).r, planes);
  return vec3(((vec2(texel) + 0.5) / vec2(size) * slopes.xy + slopes.zw) * depth, -depth);
}

/** Reconstructs the normal from the neighbours on the same surface. */
vec3 normalAt(ivec2 texel, vec3 place) {
  vec3 right = placeAt(texel + ivec2(1, 0)) - place;
  vec3 left = place - placeAt(texel - ivec2(1, 0));
  vec3 up = placeAt(texel + ivec2(0, 1)) - place;
  vec3 down = place - placeAt(texel - ivec2(0, 1));
  // At the screen's edge there is no neighbour on one side.
  ivec2 last = textureSize(worldDepth, 0) - 1;
  vec3 across = texel.x < last.x && (texel.x == 0 || abs(right.z) < abs(left.z)) ? right : left;
  vec3 along = texel.y < last.y && (texel.y == 0 || abs(up.z) < abs(down.z)) ? up : down;
  return normalize(cross(across, along));
}

/**
 * The light of a slice from the view direction to an angle on one side, by the angle's cosine. The tilt is the cosine and
 * sine of the normal's angle towards that side.
 */
float lightWithin(float cosine, vec2 tilt) {
  float sine = sqrt(1.0 - cosine * cosine);
  return 0.5 * (tilt.x * sine * sine + tilt.y * (acos(cosine) - cosine * sine));
}

void main() {
  ivec2 here = ivec2(gl_FragCoord.xy) * 2;
  vec3 place = placeAt(here);
  float depth = -place.z;
  if (depth > reach) {
    gl_FragColor = vec4(1.0, 1.0, 1.0, 1.0);
    return;
  }
  vec3 normal = normalAt(here, place);
  vec3 towardsEye = normalize(-place);
  // Bias along the normal against self-occlusion.
  place += normal * depth * 0.002;

  // Sixteen rotations and offsets in a 4×4 texel pattern, which the blur then covers exactly.
  ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
  float turn = float((cell.x * 4 + cell.y * 7) & 15) / 16.0;
  float offset = float((cell.x * 5 + cell.y * 3) & 3) / 4.0;
  // The sampling radius in texels at this depth.
  vec2 spread = vec2(textureSize(worldDepth, 0)) * min(radius / (slopes.xy * depth), 0.3);
  float visible = 0.0;
  for (int slice = 0; slice < SLICES; slice++) {
    float angle = (float(slice) + turn) * PI / float(SLICES);
    vec2 direction = vec2(cos(angle), sin(angle));
    vec3 plane = vec3(direction, 0.0);
    vec3 axis = normalize(cross(plane, towardsEye));
    vec3 sideways = plane - towardsEye * dot(plane, towardsEye);
    vec3 projected = normal - axis * dot(normal, axis);
    float projectedLength = length(projected) + 1e-5;
    float upright = clamp(dot(projected, towardsEye) / projectedLength, -1.0, 1.0);
    float leaning = sign(dot(sideways, projected)) * sqrt(1.0 - upright * upright);

    float arc = 0.0;
    for (int side = -1; side <= 1; side += 2) {
      vec2 tilt = vec2(upright, float(side) * leaning);
      float lowest = -tilt.y;
      float horizon = lowest;
      float highest = -1.0;
      /** The light that would arrive from behind the occluders. */
      float behind = 0.0;
      for (int i = 0; i < STEPS; i++) {
        float share = pow((float(i) + 0.25 + 0.75 * offset) / float(STEPS), distanceExponent);
        vec3 away = placeAt(here + ivec2(round(direction * float(side) * share * spread))) - place;
        float distance = length(away);
        float weight = clamp(1.0 - distance * distance / (radius * radius), 0.0, 1.0);
        // Thickness heuristic: ignore occluders far in front of the surface.
        weight *= 1.0 - smoothstep(thickness, thickness * 2.0, away.z);
        // Ignore samples below the tangent plane, which rounding to whole texels can produce.
        weight *= step(0.0, dot(away, normal));
        float height = dot(away, towardsEye) / max(distance, 1e-4);
        if (height < highest) {
          // This sample lies behind the occluder, which therefore ends.
          arc += behind;
          behind = 0.0;
        }
        float front = min(mix(lowest, height, weight), 1.0);
        if (front <= horizon) continue;
        highest = max(highest, height);
        vec3 end = away - towardsEye * OCCLUDER_DEPTH;
        float back = clamp(mix(lowest, dot(end, towardsEye) / max(length(end), 1e-4), weight), horizon, front);
        behind += lightWithin(horizon, tilt) - lightWithin(back, tilt);
        horizon = front;
      }
      arc += lightWithin(horizon, tilt);
    }
    visible += projectedLength * arc;
  }
  gl_FragColor = vec4(clamp(visible / float(SLICES), 0.0, 1.0), packDepth(depth / reach), 1.0);
}
`;

/**
 * The window runs from -2 to 1 on both axes, so its 16 texels hold each rotation of the 4×4
 * pattern once. A sample counts by how far its depth lies from the plane predicted through the
 * middle: at 10 m the tolerance is 0.04 + 0.4 = 0.44 m, so one that is 0.22 m off weighs 0.5. The
 * least weight of 0.001 keeps the divisor above zero, and the floor under the predicted inverse
 * depth prevents negative distances. The reach must equal the one used for packing. Green, blue
 * and alpha pass through unblurred.
 */
const SMOOTH = /* glsl */ `
${VIEW_DEPTH}
uniform sampler2D source;
uniform float reach;

vec4 at(ivec2 texel) {
  return texelFetch(source, clamp(texel, ivec2(0), textureSize(source, 0) - 1), 0);
}

float inverseDepth(ivec2 texel) {
  return 1.0 / max(unpackDepth(at(texel).gb) * reach, 0.01);
}

/** The change per texel on the surface at hand, rather than across its edge. */
float slope(ivec2 here, ivec2 next) {
  float middle = inverseDepth(here);
  float after = inverseDepth(here + next) - middle;
  float before = middle - inverseDepth(here - next);
  return abs(after) < abs(before) ? after : before;
}

void main() {
  ivec2 here = ivec2(gl_FragCoord.xy);
  vec4 middle = at(here);
  float depth = unpackDepth(middle.gb) * reach;
  // A plane's inverse depth is linear on the screen. Flat ground seen at a low angle is one surface, not many edges.
  float inverse = inverseDepth(here);
  vec2 gradient = vec2(slope(here, ivec2(1, 0)), slope(here, ivec2(0, 1)));
  float sum = 0.0;
  float weights = 0.0;
  for (int x = -2; x <= 1; x++) {
    for (int y = -2; y <= 1; y++) {
      vec4 sampled = at(here + ivec2(x, y));
      float expected = 1.0 / max(inverse + dot(gradient, vec2(x, y)), 0.001);
      float apart = abs(unpackDepth(sampled.gb) * reach - expected);
      float weight = clamp(1.0 - apart / (0.04 + depth * 0.04), 0.001, 1.0);
      sum += sampled.r * weight;
      weights += weight;
    }
  }
  gl_FragColor = vec4(sum / weights, middle.gba);
}
`;

interface AmbientOcclusionSettings {
  /** The sampling radius, in metres. */
  readonly radius: number;
  /**
   * The power applied to the step distances; above 1 it draws the samples towards the point. With
   * 2 and no offset, the first step goes from 0.0625 of the radius to 0.004, the last from 0.8125
   * to 0.66.
   */
  readonly distanceExponent: number;
  /** Metres. */
  readonly thickness: number;
  /** No shading is needed beyond, in metres. */
  readonly reach: number;
}

/**
 * The channels have eight bits by default, which is why a depth takes up two of them. Nearest
 * filtering gives a reader one texel's own occlusion and depth, not a mixture across an edge. The
 * 1×1 size lasts until the first render.
 */
const createTarget = () =>
  new WebGLRenderTarget(1, 1, { depthBuffer: false, minFilter: NearestFilter, magFilter: NearestFilter });

export class AmbientOcclusion {
  /**
   * Written by the first pass and read by the second. Two targets are needed because a pass can't
   * sample the texture it is drawing to.
   */
  readonly #noisy = createTarget();
  readonly #smooth = createTarget();
  readonly #occlude: FullScreenPass;
  readonly #blur: FullScreenPass;
  readonly #inputs;

  constructor(look: AmbientOcclusionSettings) {
    // The first three change with the world and the camera, and `render` fills them in before
    // drawing; the depth texture is null until then. The others keep the values given here.
    this.#inputs = {
      worldDepth: { value: null as Texture | null },
      planes: { value: new Vector2() },
      slopes: { value: new Vector4() },
      radius: { value: look.radius },
      thickness: { value: look.thickness },
      distanceExponent: { value: look.distanceExponent },
      reach: { value: look.reach },
    };
    this.#occlude = new FullScreenPass({ uniforms: this.#inputs, fragmentShader: OCCLUSION });
    // The source is set only once, since resizing a render target keeps its texture object.
    // Distances are stored as a share of the reach, so both passes must be given the same one.
    this.#blur = new FullScreenPass({
      uniforms: { source: { value: this.#noisy.texture }, reach: { value: look.reach } },
      fragmentShader: SMOOTH,
    });
  }

  /** How much of the sky each point sees (red), and its distance as a share of the reach (green and blue). */
  get texture(): Texture {
    return this.#smooth.texture;
  }

  /**
   * Call it after the world has been drawn into its target, which needs a depth texture, and with
   * the camera that drew it: the positions are rebuilt from that depth and this projection.
   */
  render(renderer: WebGLRenderer, world: WebGLRenderTarget, camera: PerspectiveCamera): void {
    // Rounding down keeps the doubled coordinates inside the depth buffer: a width of 1921 gives
    // 960, whose last pixel reads texel 1918. The minimum of 1 covers a world target less than two
    // texels wide.
    const width = Math.max(1, Math.floor(world.width / 2));
    const height = Math.max(1, Math.floor(world.height / 2));
    this.#noisy.setSize(width, height);
    this.#smooth.setSize(width, height);
    this.#inputs.worldDepth.value = world.depthTexture;
    // Needed to turn stored depth into metres. With planes at 0.1 and 1000 and a depth buffer that
    // isn't reversed, a stored 0.5 is only about 0.2 m away.
    this.#inputs.planes.value.set(camera.near, camera.far);
    // Recomputed for every render, so a changed field of view or aspect ratio takes effect as soon
    // as the projection matrix has it.
    viewSlopes(camera.projectionMatrix, this.#inputs.slopes.value);
    this.#occlude.render(renderer, this.#noisy);
    this.#blur.render(renderer, this.#smooth);
  }

  /**
   * Frees the targets and passes created here. The world's depth texture belongs to the caller and
   * is left alone.
   */
  dispose(): void {
    this.#noisy.dispose();
    this.#smooth.dispose();
    this.#occlude.dispose();
    this.#blur.dispose();
  }
}

/** Writes the scale and offset from screen UV to view-space x and y per unit of depth. */
export function viewSlopes({ elements }: Matrix4, target: Vector4): Vector4 {
  // The matrix is stored by columns: 0 and 5 hold the scales, 8 and 9 the shift of an off-centre
  // projection.
  const [across = 1, , , , , up = 1, , , aside = 0, above = 0] = elements;
  // Solves the projection for x and y at a depth of 1. With `across` 0.5, `up` 1 and no shift, the
  // result is (4, 2, -2, -1): a screen u of 0.75 gives 4 × 0.75 - 2 = 1, so a point 10 m deep lies
  // 10 m to the right.
  return target.set(2 / across, 2 / up, (aside - 1) / across, (above - 1) / up);
}
