import { GLASS_OFFSET, LANTERN_GLASS, objectShape } from '#client/models/objects/objectShape.ts';
import type { ObjectComponents } from '#content/definitions/objects/objectDefinition.ts';
import { assetFile } from '#content/packages/assetTable.ts';
import { lightBulbs } from '#scene/bulbs.ts';
import type { CreatorModels } from '#scene/creatorModels.ts';
import { turnLevers } from '#scene/levers.ts';
import { LAMP_DECAY, LAMP_UNITS } from '#scene/light.ts';
import { shade } from '#scene/materials.ts';
import { refreshObjectTint } from '#scene/objectTint.ts';
import {
  BoxGeometry,
  Group,
  type Light,
  Mesh,
  MeshStandardMaterial,
  Object3D,
  PointLight,
  SpotLight,
} from '#scene/three.ts';
import type { ObjectVisual } from '#simulation/objects/state/objectRecord.ts';
import type { ShownObject } from '#simulation/objects/state/objectWorld.ts';
import { type AssetVisual, assetVisual, type ObjectModelCopies } from './doorVisual.ts';
import { paintable } from './paintable.ts';

/** An object's visual, centred on its box. The caller positions it. A door's is only its light: its leaf has its own. */
export function objectVisual(
  object: ShownObject,
  models: ObjectModelCopies,
  assets: CreatorModels,
): ObjectVisual {
  const { definition, on, door } = object;
  const { components, size, asset } = definition;
  const visual = bodyOf(object, models, assets);
  visual.traverse((node) => {
    if (node instanceof Mesh) shade(node as Mesh);
  });
  visual.visible = !components.trigger;
  const group: ObjectVisual = new Group().add(visual);
  if ('ready' in visual) group.ready = visual.ready.then(() => refreshObjectTint(group));
  const whenLoaded = (work: () => void): void => {
    if ('ready' in visual) void visual.ready.then(work);
    else work();
  };
  if (components.light) {
    const light = lightOf(components.light);
    light.position.y = size[1] / 2 + LIGHT_OFFSET;
    light.visible = on;
    if (light instanceof SpotLight) {
      light.target.position.set(0, -1, 0);
      group.add(light.target);
    }
    if (!door && definition.model === undefined && asset === undefined) light.add(glow(definition));
    else whenLoaded(() => lightBulbs(visual, light));
    group.add(light);
    group.objectLight = light;
  } else if (components.switch) {
    const power = new Object3D();
    power.visible = on;
    // The levers of packages' models may be built differently.
    if (asset !== undefined && !assetFile(asset)?.package) whenLoaded(() => turnLevers(visual, power));
    group.objectLight = power;
  }
  return group;
}

function bodyOf(
  { definition, door }: ShownObject,
  models: ObjectModelCopies,
  assets: CreatorModels,
): Object3D | AssetVisual {
  if (door) return new Object3D();
  const { model, asset, color, size, assetYaw } = definition;
  if (model !== undefined && models.isLoaded(model)) return models.instance(model);
  const shape = () => paintable(objectShape(definition), color, 0.7);
  if (asset === undefined) return shape();
  return assetVisual({ asset, size: [...size], assetYaw }, 'object-visual', assets, shape);
}

/** A lantern's glowing glass. It is a child of the light, so it hides with it. */
function glow({ size, components }: ShownObject['definition']): Mesh {
  const [width, height, depth] = LANTERN_GLASS;
  const glass = new Mesh(
    new BoxGeometry(size[0] * width, size[1] * height, size[2] * depth),
    // Emissive, not unlit: it shares the shader program of every plain shape.
    new MeshStandardMaterial({ color: 0, emissive: components.light?.color ?? 0xffffff, flatShading: true }),
  );
  glass.position.y = -size[1] / 2 - LIGHT_OFFSET - size[1] * GLASS_OFFSET;
  return glass;
}

/** Height of the light above the object's top, in metres. */
const LIGHT_OFFSET = 0.05;
const CONE = Math.PI / 5;
const PENUMBRA = 0.3;

function lightOf({ type, color, intensity, range }: NonNullable<ObjectComponents['light']>): Light {
  const strength = intensity * LAMP_UNITS;
  return type === 'spot'
    ? new SpotLight(color, strength, range, CONE, PENUMBRA, LAMP_DECAY)
    : new PointLight(color, strength, range, LAMP_DECAY);
}
