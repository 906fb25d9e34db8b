// A small compiled map with one of everything: a wall with doors, stairs and a ramp up to a terrace, packed materials.
import { brush, bspFile, type Face, floorFace } from './bspFile.ts';
import { vtfFile } from './vtfFile.ts';
import { zipFile } from './zipFile.ts';

const WALL = 'BRICK/BRICKWALL014A';
const SIGN = 'maps/courtyard/signs/arrow_0_0_64';

/** The wall at x = 0 has doorways from y = -28 to 28, and from y = 128 to 176. */
const wall = [
  ...brush([-4, -256, 0], [4, -28, 160], WALL),
  ...brush([-4, 28, 0], [4, 128, 160], WALL),
  ...brush([-4, 176, 0], [4, 256, 160], WALL),
  ...brush([-4, -28, 112], [4, 28, 160], WALL),
  ...brush([-4, 128, 108], [4, 176, 160], WALL),
];
const stairs = Array.from({ length: 12 }, (_, step) =>
  brush([240 + step * 12, -224, 0], [252 + step * 12, -96, 8 + step * 8], 'concrete/concretefloor001a'),
).flat();
const sign: Face = {
  points: [
    [-5, -128, 0],
    [-5, -128, 128],
    [-5, -256, 128],
    [-5, -256, 0],
  ],
  material: SIGN,
};

/** An orange arrow that points up, on blue. */
function arrowTexture(): Uint8Array {
  const side = 64;
  const pixels = Array.from({ length: side * side }, (_, at) => {
    const [fromMiddle, y] = [Math.abs((at % side) - 31.5), Math.floor(at / side)];
    const inArrow = y < 32 ? fromMiddle < y - 8 : fromMiddle < 8 && y < 56;
    return inArrow ? [238, 138, 44, 255] : [40, 70, 110, 255];
  });
  return vtfFile({ width: side, height: side, mips: [pixels.flat()] });
}

export const courtyardMap = (): Buffer =>
  bspFile({
    world: [
      ...brush([-256, -256, -16], [0, 256, 0], 'tile/tilefloor001a'),
      ...brush([0, -256, -16], [640, 256, 0], 'concrete/concretefloor001a'),
      ...wall,
      sign,
      ...stairs,
      ...brush([160, 96, 0], [384, 224, 96], 'metal/metalfloor001a', 0),
      // Two terraces, one at the top of the stairs and one at the top of the ramp.
      ...brush([384, -256, 0], [640, -64, 96], 'plaster/plasterwall003a'),
      ...brush([384, 64, 0], [640, 256, 96], 'wood/woodfloor005a'),
      { ...floorFace([-256, -256, 512], 896, 'TOOLS/TOOLSSKYBOX'), flags: 0x4 },
      { ...floorFace([-768, -256, 0], 512, 'nature/blendgrassdirt'), displacement: true },
    ],
    // The door fills its doorway exactly, and turns about the middle of its edge.
    models: [
      brush([-1, 0, -56], [1, 56, 56], 'wood/wooddoor014a'),
      brush([-32, -32, 0], [32, 32, 64], 'TOOLS/TOOLSTRIGGER'),
    ],
    entities: [
      { classname: 'info_player_start', origin: '-160 0 1' },
      { classname: 'func_door_rotating', model: '*1', origin: '0 -28 56', targetname: 'gate' },
      { classname: 'trigger_once', model: '*2', origin: '-64 0 0' },
      {
        classname: 'prop_door_rotating',
        model: 'models/props_c17/door01_left.mdl',
        origin: '0 129 54',
        angles: '0 0 0',
      },
    ],
    // As the compiler packs a material that it has patched for a cube map.
    pakfile: zipFile({
      [`materials/${SIGN}.vmt`]:
        '"patch"\r\n{\r\n\t"include" "materials/SIGNS/ARROW.vmt"\r\n\t"replace" { "$envmap" "maps/courtyard/c0_0_64" }\r\n}\r\n',
      'materials/signs/arrow.vmt': 'LightmappedGeneric { $baseTexture "signs\\\\arrow" } // A comment',
      'materials/signs//arrow.vtf': arrowTexture(),
    }),
  });
