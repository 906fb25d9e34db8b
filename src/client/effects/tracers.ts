// Bullet tracers, rendered as instanced camera-facing quads.
import { V } from '#core/vector.ts';
import {
  BufferAttribute,
  Color,
  DoubleSide,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  Mesh,
  type Object3D,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
} from '#scene/three.ts';
import { LifetimePool } from './lifetimePool.ts';

const MAX_TRACERS = 256;
const LIFETIME_SECONDS = 0.08;
/** HDR, bright enough to bloom. */
const COLOR = new Color(0xfff1c4).multiplyScalar(2.5);

const VERTEX = /* glsl */ `
attribute vec3 start;
attribute vec3 end;
/** Remaining fraction of the lifetime. */
attribute float left;
varying float vLeft;
#include <fog_pars_vertex>

/** In metres. */
const float HALF_WIDTH = 0.012;
/** Half-width limits relative to distance: never below a pixel, never a wide bar up close. */
const vec2 WIDTH_LIMITS = vec2( 0.0007, 0.003 );

void main() {
  vLeft = left;
  // The tail retracts towards the impact point.
  vec3 from = ( viewMatrix * vec4( mix( end, start, left ), 1.0 ) ).xyz;
  vec3 to = ( viewMatrix * vec4( end, 1.0 ) ).xyz;
  vec3 place = mix( from, to, position.x );
  vec3 aside = cross( to - from, place );
  float size = length( aside );
  vec2 limits = WIDTH_LIMITS * length( place );
  if ( size > 0.0 ) place += aside / size * position.y * clamp( HALF_WIDTH, limits.x, limits.y );
  vec4 mvPosition = vec4( place, 1.0 );
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}
`;

const FRAGMENT = /* glsl */ `
uniform vec3 color;
varying float vLeft;
#include <common>
#include <fog_pars_fragment>

void main() {
  gl_FragColor = vec4( color, 0.8 * vLeft );
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}
`;

export interface Tracer {
  readonly from: V;
  readonly to: V;
  /** Remaining lifetime, in seconds. */
  life: number;
}

const dynamic = (size: number): InstancedBufferAttribute =>
  new InstancedBufferAttribute(new Float32Array(MAX_TRACERS * size), size).setUsage(DynamicDrawUsage);

export class Tracers {
  readonly live = new LifetimePool<Tracer>(MAX_TRACERS, () => ({ from: new V(), to: new V(), life: 0 }));
  readonly #starts = dynamic(3);
  readonly #ends = dynamic(3);
  readonly #left = dynamic(1);
  readonly #mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;

  constructor(scene: Object3D) {
    const geometry = new InstancedBufferGeometry();
    const corners = new Float32Array([0, -1, 0, 1, -1, 0, 1, 1, 0, 0, 1, 0]);
    geometry.setAttribute('position', new BufferAttribute(corners, 3));
    geometry.setIndex([0, 1, 2, 0, 2, 3]);
    geometry.setAttribute('start', this.#starts);
    geometry.setAttribute('end', this.#ends);
    geometry.setAttribute('left', this.#left);
    geometry.instanceCount = 0;
    const material = new ShaderMaterial({
      uniforms: UniformsUtils.merge([UniformsLib.fog, { color: { value: COLOR } }]),
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      transparent: true,
      depthWrite: false,
      fog: true,
      side: DoubleSide,
      forceSinglePass: true,
    });
    this.#mesh = new Mesh(geometry, material);
    this.#mesh.visible = false;
    this.#mesh.frustumCulled = false;
    this.#mesh.renderOrder = 1;
    scene.add(this.#mesh);
  }

  add(from: V, to: V): void {
    const tracer = this.live.add();
    if (!tracer) return;
    tracer.from.copy(from);
    tracer.to.copy(to);
    tracer.life = LIFETIME_SECONDS;
  }

  show(): void {
    const { list } = this.live;
    this.#mesh.geometry.instanceCount = list.length;
    let at = 0;
    for (const { from, to, life } of list) {
      this.#starts.setXYZ(at, from.x, from.y, from.z);
      this.#ends.setXYZ(at, to.x, to.y, to.z);
      this.#left.setX(at, life / LIFETIME_SECONDS);
      at++;
    }
    this.#mesh.visible = at > 0;
    if (at === 0) return;
    this.#starts.needsUpdate = true;
    this.#ends.needsUpdate = true;
    this.#left.needsUpdate = true;
  }

  dispose(): void {
    this.#mesh.removeFromParent();
    this.#mesh.geometry.dispose();
    this.#mesh.material.dispose();
  }
}
