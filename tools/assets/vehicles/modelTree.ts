import { Document, type Material, type Node, NodeIO } from '@gltf-transform/core';
import { Bodywork } from '#client/models/vehicles/bodywork.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { BufferGeometry } from '#scene/three.ts';

const FINISHES = {
  paint: { roughness: 0.5 },
  matte: { roughness: 0.85 },
  glass: { roughness: 0.1, opacity: 0.28 },
  headlamp: { roughness: 0.3, glow: [0.9, 0.75, 0.45] },
  tailLamp: { roughness: 0.3, glow: [0.45, 0.02, 0.01] },
} as const satisfies Record<string, Surface>;

interface Surface {
  readonly roughness: number;
  readonly opacity?: number;
  readonly glow?: Vector3Tuple;
}

interface PieceOptions {
  readonly parent?: string;
  readonly finish?: keyof typeof FINISHES;
}

export const ORIGIN: Vector3Tuple = [0, 0, 0];

/** A vehicle model under construction: named nodes with vertex-coloured meshes. Positions are in metres. */
export class ModelTree {
  readonly #document = new Document();
  readonly #buffer = this.#document.createBuffer();
  readonly #nodes = new Map<string, Node>();
  readonly #materials = new Map<string, Material>();
  readonly #pieces: (() => void)[] = [];
  readonly #metresPerUnit: number;

  constructor(metresPerUnit = 1) {
    this.#metresPerUnit = metresPerUnit;
    const root = this.#document.createNode('root');
    this.#nodes.set('root', root);
    this.#document.getRoot().setDefaultScene(this.#document.createScene().addChild(root));
    this.#document.getRoot().getAsset().generator = 'Zembrick original low-poly vehicle references';
  }

  /** Adds an empty node at a position in its parent's space. */
  node(name: string, [x, y, z] = ORIGIN, parentName = 'root'): Node {
    const parent = this.#nodes.get(parentName);
    if (!parent) throw new Error(`Unknown reference part parent: ${parentName}`);
    const unit = this.#metresPerUnit;
    const node = this.#document.createNode(name).setTranslation([x / unit, y / unit, z / unit]);
    parent.addChild(node);
    this.#nodes.set(name, node);
    return node;
  }

  /** Adds a node with a mesh, and returns that mesh's builder. It draws in the parent's space. */
  piece(name: string, at: Vector3Tuple, { parent = 'body', finish = 'paint' }: PieceOptions = {}): Bodywork {
    const node = this.node(name, at, parent);
    const body = new Bodywork();
    this.#pieces.push(() => {
      const scale = 1 / this.#metresPerUnit;
      const geometry = body.build().geometry.translate(-at[0], -at[1], -at[2]).scale(scale, scale, scale);
      const primitive = this.#primitive(geometry).setMaterial(this.#material(finish));
      node.setMesh(this.#document.createMesh(name).addPrimitive(primitive));
    });
    return body;
  }

  /** Marks where a seat's occupant is drawn, leaning back by `recline` radians. */
  occupant(seat: number, at: Vector3Tuple, recline = 0, parent = 'root'): void {
    this.node(`occupant-${seat}`, at, parent)
      .setRotation([-Math.sin(recline / 2), 0, 0, Math.cos(recline / 2)])
      .setExtras({ occupant: seat });
  }

  toGlb(): Promise<Uint8Array> {
    for (const finish of this.#pieces.splice(0)) finish();
    return new NodeIO().writeBinary(this.#document);
  }

  /** An indexed primitive: vertices that agree in every attribute are welded. */
  #primitive(geometry: BufferGeometry) {
    const sources = ['position', 'normal', 'color'].map((name) => geometry.getAttribute(name));
    const welded = new Map<string, number>();
    const vertices: number[][] = [];
    const indices: number[] = [];
    for (let at = 0; at < geometry.getAttribute('position').count; at++) {
      const vertex = sources.flatMap((source) => [source.getX(at), source.getY(at), source.getZ(at)]);
      // Rounded, so that parts that touch share vertices.
      const rounded = vertex.map((value) => Math.round(value * 1e4) / 1e4 + 0);
      const key = rounded.join();
      if (!welded.has(key)) welded.set(key, vertices.push(rounded) - 1);
      indices.push(welded.get(key) ?? 0);
    }
    const accessor = () => this.#document.createAccessor().setBuffer(this.#buffer);
    const primitive = this.#document
      .createPrimitive()
      .setIndices(accessor().setArray(Uint16Array.from(indices)));
    ['POSITION', 'NORMAL', 'COLOR_0'].forEach((semantic, column) => {
      const values = Float32Array.from(
        vertices.flatMap((vertex) => vertex.slice(column * 3, column * 3 + 3)),
      );
      primitive.setAttribute(semantic, accessor().setType('VEC3').setArray(values));
    });
    return primitive;
  }

  #material(finish: keyof typeof FINISHES): Material {
    const { roughness, opacity = 1, glow = ORIGIN }: Surface = FINISHES[finish];
    const material =
      this.#materials.get(finish) ??
      this.#document
        .createMaterial(finish)
        .setBaseColorFactor([1, 1, 1, opacity])
        .setAlphaMode(opacity < 1 ? 'BLEND' : 'OPAQUE')
        .setEmissiveFactor([...glow])
        .setMetallicFactor(0.05)
        .setRoughnessFactor(roughness);
    this.#materials.set(finish, material);
    return material;
  }
}
