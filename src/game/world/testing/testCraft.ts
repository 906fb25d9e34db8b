// Stationary test doubles for boats and vehicles.
import { V } from '#core/vector.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { TestBoat } from '#simulation/characters/testing/testBoat.ts';
import type { Actor } from '#simulation/world.ts';
import type { Boat, Vehicle } from '../craft.ts';

/** A boat with its deck 0.4 m above the water. */
export class Raft extends TestBoat implements Boat {
  override readonly type = { ...new TestBoat(0, 0).type, radius: 3 };
  readonly typeId = 'raft';
  readonly kind = 'boat';
  health = 100;
  maxHealth = 100;
  speed = 1;
  removed = false;

  get pos(): V {
    return this.group.position;
  }
  override get afloat(): boolean {
    return this.health > 0 && !this.removed;
  }
  get alive(): boolean {
    return this.afloat;
  }
  damage(points: number): void {
    this.health = Math.max(0, this.health - points);
  }

  get x(): number {
    return this.group.position.x;
  }
  set x(value: number) {
    this.#move(value, this.z);
  }
  get z(): number {
    return this.group.position.z;
  }
  set z(value: number) {
    this.#move(this.x, value);
  }
  #move(x: number, z: number): void {
    this.group.position.set(x, 0, z);
    this.group.updateMatrixWorld();
  }

  inHull({ x, y, z }: V): boolean {
    const { minX, maxX, minZ, maxZ } = this.type.hull;
    return x > minX && x < maxX && z > minZ && z < maxZ && Math.abs(y) < 1;
  }
  landingSpot(point: V): V | undefined {
    const local = this.toLocal(point, new V());
    return Math.abs(local.y - 0.2) < 0.5 && this.inHull(local) ? local.setY(0.4) : undefined;
  }
  pushOut(point: V): void {
    const local = this.toLocal(point, new V());
    if (this.inHull(local)) this.toWorld(local.setX(Math.sign(local.x || 1) * 1.6), point);
  }
  pushFromCircle(x: number, z: number, radius: number): void {
    if (Math.hypot(this.x - x, this.z - z) < radius) this.x = x + radius;
  }
  update(): void {}
  dispose(): void {
    this.removed = true;
  }
}

/** A round car with two seats and a radius of 2 m. */
export class Cart implements Vehicle {
  readonly pos: V;
  readonly vel = new V();
  readonly typeId = 'cart';
  readonly heading = 0;
  readonly def = { radius: 2 };
  readonly kind = 'car';
  readonly team = 'red';
  readonly crew = new Set<Actor>();
  readonly seats: { readonly def: { readonly name?: string }; occupant: Actor | undefined }[] = [
    { def: { name: 'Driver' }, occupant: undefined },
    { def: {}, occupant: undefined },
  ];
  health = 200;
  maxHealth = 200;
  removed = false;

  constructor(x: number, z: number) {
    this.pos = new V(x, 0, z);
  }
  get alive(): boolean {
    return this.health > 0;
  }
  speed(): number {
    return this.vel.length();
  }
  enter(character: Actor, seat = this.seats.find(({ occupant }) => !occupant)): boolean {
    if (!seat || seat.occupant || !this.alive) return false;
    seat.occupant = character;
    this.crew.add(character);
    return (character as Character).enterVehicle(this, this.seats.indexOf(seat));
  }
  exit(character: Actor): boolean {
    if (this.speed() > 4) return false;
    (character as Character).exitVehicle(new V(this.pos.x + 3, 0, this.pos.z));
    return true;
  }
  damage(points: number): void {
    this.health = Math.max(0, this.health - points);
  }
  seatEye(_seat: number, out: V): V {
    return out.copy(this.pos).setY(1.5);
  }
  removeOccupant(character: Actor): void {
    this.crew.delete(character);
    for (const seat of this.seats) if (seat.occupant === character) seat.occupant = undefined;
  }
  hitTest({ x, y, z }: V): boolean {
    return y < 2 && Math.hypot(x - this.pos.x, z - this.pos.z) < this.def.radius;
  }
  pushOut(point: V): void {
    if (this.hitTest(point)) point.x = this.pos.x + this.def.radius + 0.45;
  }
  update(): void {}
  dispose(): void {
    this.removed = true;
  }
}
