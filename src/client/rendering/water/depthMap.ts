// The water's depth all over a map, in a texture: for the sea beyond the fine mesh around the camera.
import type { Bounds } from '#core/bounds.ts';
import { UNKNOWN_DEPTH } from '#core/waves.ts';
import {
  DataTexture,
  DataUtils,
  HalfFloatType,
  type IUniform,
  LinearFilter,
  RedFormat,
  Vector2,
  Vector4,
} from '#scene/three.ts';

/** The height of the ground at a ground point, in metres; below 0 under the sea. */
export type Seabed = (x: number, z: number) => number;

/** Larger maps are sampled more coarsely. */
const MAX_SAMPLES = 256;
/** The map is sampled this far beyond its bounds, in metres: the shore may lie there. */
const SHORE_WIDTH = 40;
/** The least depth of the outermost samples, in metres, as they also stand for everything beyond them. */
const OFFSHORE_DEPTH = 8;
/** Beyond the map's bounds the sea deepens over this distance, in metres. */
const SHELF_WIDTH = 400;

const UNBOUNDED = [0, 0, 1e6, 1e6] as const;

export interface DepthMapInputs {
  readonly depthMap: IUniform<DataTexture>;
  /** The texture's origin on the ground and its size, in metres. */
  readonly depthMapArea: IUniform<Vector4>;
  /** The middle of the map's bounds and half their size, in metres. */
  readonly mapArea: IUniform<Vector4>;
}

export const DEPTH_MAP_PARAMETERS = /* glsl */ `
uniform sampler2D depthMap;
uniform vec4 depthMapArea;
uniform vec4 mapArea;

float mapDepth( vec2 place ) {
  return texture2D( depthMap, ( place - depthMapArea.xy ) / depthMapArea.zw ).r;
}

/** 0 on the map, 1 far out at sea. */
float offshore( vec2 place ) {
  float distance = length( max( abs( place - mapArea.xy ) - mapArea.zw, 0.0 ) );
  // Slow at first: the colour hardly changes any more where the water is deep.
  return pow( min( 1.0, distance / ${SHELF_WIDTH}.0 ), 3.0 );
}
`;

function createTexture(data: Uint16Array, width: number, height: number): DataTexture {
  const texture = new DataTexture(data, width, height, RedFormat, HalfFloatType);
  texture.magFilter = texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

const openSea = () => createTexture(Uint16Array.of(DataUtils.toHalfFloat(UNKNOWN_DEPTH)), 1, 1);

export class DepthMap {
  readonly inputs: DepthMapInputs = {
    depthMap: { value: openSea() },
    depthMapArea: { value: new Vector4(0, 0, 1, 1) },
    mapArea: { value: new Vector4(...UNBOUNDED) },
  };

  /** Samples the whole map and its shores at multiples of `cell` metres; without a seabed it is open sea. */
  sample(seabed: Seabed | undefined, bounds: Bounds | undefined, cell: number): void {
    const { depthMap, depthMapArea, mapArea } = this.inputs;
    depthMap.value.dispose();
    if (!seabed || !bounds) {
      depthMap.value = openSea();
      mapArea.value.set(...UNBOUNDED);
      return;
    }
    const { minX, minZ, maxX, maxZ } = bounds;
    const size = new Vector2(maxX - minX, maxZ - minZ);
    const longest = Math.max(size.x, size.y) + 2 * SHORE_WIDTH;
    const step = cell * Math.max(1, Math.ceil(longest / cell / (MAX_SAMPLES - 2)));
    const first = new Vector2(minX, minZ).subScalar(SHORE_WIDTH).divideScalar(step).floor();
    const last = new Vector2(maxX, maxZ).addScalar(SHORE_WIDTH).divideScalar(step).ceil();
    const count = last.clone().sub(first).addScalar(1);
    const depths = new Uint16Array(count.x * count.y);
    for (let row = first.y, at = 0; row <= last.y; row++) {
      for (let column = first.x; column <= last.x; column++, at++) {
        const isOutermost = row === first.y || row === last.y || column === first.x || column === last.x;
        const depth = Math.max(-seabed(column * step, row * step), isOutermost ? OFFSHORE_DEPTH : -Infinity);
        depths[at] = DataUtils.toHalfFloat(Math.min(depth, UNKNOWN_DEPTH));
      }
    }
    depthMap.value = createTexture(depths, count.x, count.y);
    // The samples are the centres of the texels.
    const origin = first.subScalar(0.5).multiplyScalar(step);
    depthMapArea.value.set(origin.x, origin.y, count.x * step, count.y * step);
    mapArea.value.set((minX + maxX) / 2, (minZ + maxZ) / 2, size.x / 2, size.y / 2);
  }

  dispose(): void {
    this.inputs.depthMap.value.dispose();
  }
}
