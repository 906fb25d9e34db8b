// Keeps the light of indoor lamps in their rooms by day. Lamps cast no shadows: their light passes through walls, which
// nobody notices at night.
import type { LampRoom } from '#scene/light.ts';
import { type Light, PointLight } from '#scene/three.ts';
import type { MaterialExtension } from '../materialExtensions.ts';
import { POINT_LIGHT } from './lampBounce.ts';

export class RoomLight extends PointLight {
  room: LampRoom | undefined;
  /** The share of its light that gets out of the room. */
  outside = 1;
}

const PARAMETERS = /* glsl */ `
#if NUM_POINT_LIGHTS > 0
/** The middle of each lamp's room, and the direction of its length. */
uniform vec4 lampRooms[ NUM_POINT_LIGHTS ];
/** Half its length and width, its floor and its ceiling. */
uniform vec4 lampRoomSizes[ NUM_POINT_LIGHTS ];
uniform float lampsOutside[ NUM_POINT_LIGHTS ];

/** 1 in a room, fading to 0 within its walls. */
float inRoom( vec4 room, vec4 size, vec3 viewPlace ) {
  vec3 place = ( ( vec4( viewPlace, 1.0 ) - viewMatrix[ 3 ] ) * viewMatrix ).xyz;
  vec2 from = place.xz - room.xy;
  vec2 beyond = abs( vec2( dot( from, room.zw ), dot( from, vec2( - room.w, room.z ) ) ) ) - size.xy;
  float depth = - max( max( beyond.x, beyond.y ), max( size.z - place.y, place.y - size.w ) );
  return clamp( depth / 0.25, 0.0, 1.0 );
}
#endif
`;

const ROOM = /* glsl */ `
if ( lampsOutside[ i ] < 1.0 ) {
  directLight.color *= mix( lampsOutside[ i ], 1.0, inRoom( lampRooms[ i ], lampRoomSizes[ i ], geometryPosition ) );
}
`;

/** Patches a fragment shader whose light loop `withLampBounce` has written out. */
export const withLampRooms = (fragmentShader: string): string =>
  fragmentShader.includes(POINT_LIGHT)
    ? fragmentShader
        .replace('#include <common>', `#include <common>\n${PARAMETERS}`)
        .replace(POINT_LIGHT, `${POINT_LIGHT}\n${ROOM}`)
    : fragmentShader;

/** The rooms of a scene's point lights, in their order. */
export class LampRooms {
  readonly #rooms: Float32Array;
  readonly #sizes: Float32Array;
  readonly #outside: Float32Array;
  readonly extension: MaterialExtension;

  constructor(lights: number) {
    this.#rooms = new Float32Array(4 * lights);
    this.#sizes = new Float32Array(4 * lights);
    this.#outside = new Float32Array(lights).fill(1);
    const parameters = {
      lampRooms: { value: this.#rooms },
      lampRoomSizes: { value: this.#sizes },
      lampsOutside: { value: this.#outside },
    };
    this.extension = {
      id: 'lamp-rooms',
      active: () => true,
      compile: (shader) => {
        Object.assign(shader.uniforms, parameters);
        shader.fragmentShader = withLampRooms(shader.fragmentShader);
      },
    };
  }

  set(index: number, light: Light | undefined): void {
    const { room, outside } = light instanceof RoomLight ? light : { room: undefined, outside: 1 };
    this.#outside[index] = room ? outside : 1;
    if (!room) return;
    const { rect, minY, maxY } = room;
    this.#rooms.set([rect.cx, rect.cz, rect.ux, rect.uz], 4 * index);
    this.#sizes.set([rect.halfLen, rect.halfWid, minY, maxY], 4 * index);
  }
}
