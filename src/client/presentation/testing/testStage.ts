import { V } from '#core/vector.ts';
import { Color, DirectionalLight, HemisphereLight, PerspectiveCamera, Scene } from '#scene/three.ts';
import type { Stage } from '../../rendering/stage.ts';
import { graphicsValues } from '../../settings/graphicsSettings.ts';

/** A stub stage that renders nothing. */
export function testStage(graphics: object = {}): Stage {
  const sky = new Color();
  const stage = {
    renderer: {},
    scene: new Scene(),
    camera: new PerspectiveCamera(),
    sun: new DirectionalLight(),
    hemi: new HemisphereLight(),
    sunOffset: new V(),
    sky,
    air: { color: new Color(), near: 90, far: 340, scale: 1 },
    graphics: graphicsValues({ graphicsPreset: 'medium', ...graphics }),
    underwater: false,
    setSky: (color: Color) => sky.copy(color),
    setUnderwater() {},
    followSun() {},
  };
  stage.scene.add(stage.camera, stage.sun, stage.hemi);
  return stage as unknown as Stage;
}
