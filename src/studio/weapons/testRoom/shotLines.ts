import { V } from '#core/vector.ts';
import { BufferGeometry, Group, Line, LineBasicMaterial } from '#scene/three.ts';
import type { ShotPreview } from '#simulation/combat/weapons/weaponQueries.ts';

const lineMaterial = (color: number): LineBasicMaterial =>
  new LineBasicMaterial({ color, opacity: 0.85, transparent: true, depthTest: false, toneMapped: false });

/** One line through the predicted path of each barrel's shot; amber when it is blocked at the muzzle. */
export class ShotLines {
  readonly root = new Group();
  readonly #free = lineMaterial(0xff5353);
  readonly #blocked = lineMaterial(0xffbb55);

  show(shots: readonly ShotPreview[]): void {
    for (const line of this.root.children as Line[]) line.geometry.dispose();
    this.root.clear();
    for (const { points, blocked } of shots) {
      const line = new Line(
        new BufferGeometry().setFromPoints(points.map((point) => new V(...point))),
        blocked ? this.#blocked : this.#free,
      );
      line.renderOrder = 100;
      this.root.add(line);
    }
  }

  dispose(): void {
    this.show([]);
    this.root.removeFromParent();
    this.#free.dispose();
    this.#blocked.dispose();
  }
}
