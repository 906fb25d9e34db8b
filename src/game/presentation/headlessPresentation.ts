import type { BoatType } from '#content/stock/boats.ts';
import { vehicleRig } from '#content/stock/vehicleRigNodes.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import { Object3D } from '#scene/three.ts';
import type { CharacterModel } from '#simulation/characters/characterWorld.ts';
import type { PropMesh } from '#simulation/physics/physicsWorld.ts';
import type { HasEvents, HasGuard } from '#simulation/world.ts';
import type {
  BoatModel,
  EffectEvents,
  Effects,
  Presentation,
  SpawnMenu,
  VehicleModel,
} from './presentation.ts';

const nothing = (): void => {};

/**
 * The presentation of a world that isn't rendered. It still builds scene nodes, because vehicles, seats and muzzles
 * depend on their transforms. Effects are emitted as events, for clients that render the world.
 */
export class HeadlessPresentation implements Presentation {
  readonly headless = true;
  readonly root = new Object3D();

  node(): Object3D {
    return new Object3D();
  }

  character(): CharacterModel & { setLook(): void; setLean(): void } {
    return {
      group: new Object3D(),
      setHeld: nothing,
      setLook: nothing,
      setLean: nothing,
      dispose: nothing,
    };
  }

  vehicle(kind: StockVehicleKind): VehicleModel {
    return vehicleRig(kind, () => new Object3D());
  }

  boat({ seats }: BoatType): BoatModel {
    return { group: new Object3D(), seatMeshes: seats.map(() => []) };
  }

  pickup(): Object3D {
    return new Object3D();
  }

  refreshPickup(): void {}

  projectile(): Object3D {
    return new Object3D();
  }

  sandboxVisuals(): ReturnType<Presentation['sandboxVisuals']> {
    return { preview: new Object3D(), beam: new Object3D(), destinationBeam: new Object3D() };
  }

  propMesh(): PropMesh {
    return { count: 0 };
  }

  effects({ events, guard }: HasEvents<EffectEvents> & HasGuard): Effects {
    const emitter =
      (kind: EffectEvents['effect']['kind']) =>
      (...args: readonly unknown[]): void =>
        guard.run('A listener of "effect"', () => events.emit('effect', { kind, args }), undefined);
    return {
      burst: emitter('burst'),
      shot: emitter('shot'),
      explosion: emitter('explosion'),
      update: nothing,
      clear: nothing,
    };
  }

  spawnMenu(): SpawnMenu {
    return { options: {}, open: false, show: nothing, hide: nothing, dispose: nothing };
  }

  wreck(): void {}

  update(): void {}

  dispose(): void {
    this.root.clear();
  }
}
