/*
 * Builds rigs from bare scene nodes and checks the resulting hierarchy through world positions and
 * parents.
 */
import { describe, expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { Object3D } from '#scene/three.ts';
import { configureVehicleRig, vehicleRig } from './vehicleRigNodes.ts';

describe('the frames of a vehicle', () => {
  it('are parented, so that rotating the turret moves the muzzle', () => {
    const { group, parts, anchors } = vehicleRig('tank', () => new Object3D());
    const muzzle = () => anchors.barrel!.getWorldPosition(new V());
    expect(anchors.barrel!.name).toBe('barrel');
    expect(muzzle().distanceTo(new V(0, 1.9, 5.95))).toBeLessThan(1e-9);
    parts.turret!.rotation.y = Math.PI / 2;
    // The turret pivots at z = -0.3, so the muzzle is 5.95 + 0.3 = 6.25 ahead of it. A quarter
    // turn about Y swings that length from +Z to +X.
    expect(muzzle().distanceTo(new V(6.25, 1.9, -0.3))).toBeLessThan(1e-9);
    expect(parts.barrel!.parent).toBe(parts.turret);
    expect(parts.turret!.parent).toBe(group);
  });

  it('put the parts of a built model in their places', () => {
    const model = vehicleRig('jet', () => new Object3D());
    const gear = model.parts.gear!;
    const added = gear.children.length;
    // Displaces a part and moves an anchor to the wrong parent, so that the second configuration
    // has something to restore.
    gear.position.set(9, 9, 9);
    model.group.add(model.anchors.belly!);
    expect(configureVehicleRig('jet', model)).toBe(model);
    expect(gear.position.length()).toBe(0);
    expect(gear.children.length).toBe(added);
    expect(model.anchors.belly!.parent).toBe(model.parts.air);
  });

  it('name what a model lacks', () => {
    const { group, parts, anchors } = vehicleRig('heli', () => new Object3D());
    const { chin, ...others } = parts;
    expect(() => configureVehicleRig('heli', { group, parts: others, anchors })).toThrow(
      'The heli model has no chin',
    );
    // Shows that the complete rig has this part, so the error comes from leaving it out.
    expect(chin).toBeDefined();
  });
});
