// Small model files for tests.
import { Document, type Material, NodeIO, type vec3 } from '@gltf-transform/core';
import { BoxGeometry, type BufferGeometry } from '#scene/three.ts';
import { editGlb } from '../modelFiles/editGlb.ts';

export interface Piece {
  /**
   * Needs positions, normals and texture coordinates, since `glbOf` reads all three; tangents and
   * an index are optional.
   */
  geometry: BufferGeometry;
  /** The texture is an address beside the file. */
  material?: { name: string; color?: [number, number, number]; texture?: string };
  translation?: vec3;
  scale?: vec3;
}

/** The geometry of a box by its size and the middle of its base. */
export const box = (w: number, h: number, d: number, x = 0, y = 0, z = 0): BufferGeometry =>
  new BoxGeometry(w, h, d).translate(x, y + h / 2, z);

/** A binary glTF file with a node for each piece. */
export async function glbOf(...pieces: Piece[]): Promise<Uint8Array> {
  const document = new Document();
  const buffer = document.createBuffer();
  const scene = document.createScene();
  document.getRoot().setDefaultScene(scene);
  for (const { geometry, material, translation, scale } of pieces) {
    // Copies the attribute into a new accessor, so the file shares no memory with the geometry.
    const accessor = (name: string, type: 'VEC2' | 'VEC3' | 'VEC4') =>
      document
        .createAccessor()
        .setType(type)
        .setArray(Float32Array.from(geometry.getAttribute(name).array))
        .setBuffer(buffer);
    const primitive = document
      .createPrimitive()
      .setAttribute('POSITION', accessor('position', 'VEC3'))
      .setAttribute('NORMAL', accessor('normal', 'VEC3'))
      .setAttribute('TEXCOORD_0', accessor('uv', 'VEC2'))
      .setMaterial(material ? materialOf(document, material) : null);
    if (geometry.hasAttribute('tangent')) primitive.setAttribute('TANGENT', accessor('tangent', 'VEC4'));
    if (geometry.index) {
      // Indices are stored in 16 bits, so a piece must keep its vertex numbers below 65,536; a
      // larger one would wrap round.
      const indices = Uint16Array.from(geometry.index.array);
      primitive.setIndices(document.createAccessor().setType('SCALAR').setArray(indices).setBuffer(buffer));
    }
    const mesh = document.createMesh().addPrimitive(primitive);
    const node = document
      .createNode()
      .setMesh(mesh)
      .setTranslation(translation ?? [0, 0, 0])
      .setScale(scale ?? [1, 1, 1]);
    scene.addChild(node);
  }
  const glb = await new NodeIO().writeBinary(document);
  // One address for each textured piece, in the order of the pieces; those without a texture add
  // nothing.
  const textures = pieces.flatMap(({ material }) => material?.texture ?? []);
  // The writer stores every image in the file; the game's models keep theirs beside it.
  return textures.length === 0
    ? glb
    : editGlb(glb, (description) => {
        // Textures refer to images by their place in this list, so the addresses must keep the
        // order in which the textures were created. The new entries hold only an address and no
        // longer point to bytes in the file.
        description.images = textures.map((uri) => ({ uri }));
      });
}

function materialOf(document: Document, { name, color, texture }: NonNullable<Piece['material']>): Material {
  const material = document.createMaterial(name);
  // Colours come without opacity, so 1 is added: [0.5, 0, 0] becomes [0.5, 0, 0, 1].
  if (color) material.setBaseColorFactor([...color, 1]);
  if (texture !== undefined) {
    // Four zero bytes are no real picture, but they give the writer an image to store. `glbOf`
    // then swaps its entry for the address, so nothing can read pixels from the file itself.
    material.setBaseColorTexture(
      document.createTexture(texture).setMimeType('image/png').setImage(new Uint8Array(4)),
    );
  }
  return material;
}
