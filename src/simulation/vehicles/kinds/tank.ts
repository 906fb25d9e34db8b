import type { TankSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { approach, approachAngle, clamp, wrapAngle } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { aimAngle } from '../base/crew.ts';
import { isTriggered } from '../base/seatWeapons.ts';
import { turretAngles, viewAngles } from '../base/turretAim.ts';
import { Vehicle } from '../base/vehicle.ts';
import type { SeatWeapon, VehicleSeat } from '../base/vehicleState.ts';
import { driveTank } from '../fallback/driveTank.ts';

/** Elevation limits in radians, and the barrel's rate in rad/s. */
const BARREL = { min: -0.12, max: 0.35, rate: 1 };
const MACHINE_GUN = { min: -0.35, max: 0.6 };
/** Radians between the turret and the view within which the cannon fires. */
const MAX_AIM_ERROR = 0.25;
/** Radians by which a player's barrel may still have to turn when it fires. */
const MAX_TURN_LEFT = 0.002;
/** How long a player's click waits for the barrel: a little longer than the stock tank takes for half a turn. */
const MAX_WAIT_SECONDS = 2.5;

/** Whether it fires along the barrel. */
const isCannon = ({ id }: SeatWeapon): boolean => id === 'tankCannon';

/** A tracked vehicle. The driver also aims the main gun; the second seat aims the machine gun on the turret. */
export class Tank extends Vehicle<TankSpec> {
  override speedF = 0;
  /** Radians: the turret relative to the hull, and the machine gun relative to the turret. */
  turretYaw = 0;
  barrelPitch = 0;
  mgYaw = 0;
  mgPitch = 0;
  /** Radians that the barrel still has to turn to where the driver aims. */
  #turnLeft = 0;
  /** A player's click that waits for the barrel. */
  #click: { readonly by: CharacterState; readonly secondsLeft: number } | undefined;

  override simulate(dt: number): void {
    driveTank(this, dt);
    this.aimParts(dt);
  }

  override aimParts(dt: number): void {
    const { driver, seats } = this;
    if (driver) {
      // An NPC's view already leads its target.
      const { yaw, pitch } = driver.isPlayer
        ? turretAngles(this, driver, seats[0]?.weapons.find(isCannon), dt)
        : viewAngles(this, driver);
      this.turretYaw = approachAngle(this.turretYaw, yaw, this.def.turretRate * dt);
      const elevation = clamp(pitch, BARREL.min, BARREL.max);
      this.barrelPitch = approach(this.barrelPitch, elevation, BARREL.rate * dt);
      // A gun without a turret is aimed by turning the hull.
      const yawLeft = this.def.turretRate > 0 ? wrapAngle(yaw - this.turretYaw) : 0;
      this.#turnLeft = Math.hypot(yawLeft, elevation - this.barrelPitch);
    }
    const gunner = seats[1]?.occupant;
    if (gunner) {
      this.mgYaw = wrapAngle(aimAngle(this, gunner) - this.turretYaw);
      this.mgPitch = clamp(gunner.pitch, MACHINE_GUN.min, MACHINE_GUN.max);
    }
    this.poseParts();
  }

  override poseParts(): void {
    const { turret, barrel, mg } = this.parts;
    turret?.rotation.set(0, this.turretYaw, 0);
    barrel?.rotation.set(-this.barrelPitch, 0, 0);
    mg?.rotation.set(-this.mgPitch, this.mgYaw, 0, 'YXZ');
  }

  override fireDirection(seat: VehicleSeat, weapon: SeatWeapon, origin: V, out: V): V {
    const { barrel } = this.parts;
    if (isCannon(weapon) && barrel) return barrel.getWorldDirection(out);
    return super.fireDirection(seat, weapon, origin, out);
  }

  /** A player's click still counts when the barrel has come round. */
  override updateWeapons(seat: VehicleSeat, dt: number): void {
    super.updateWeapons(seat, dt);
    const { occupant, weapons } = seat;
    const cannon = weapons.find(isCannon);
    if (!cannon) return;
    const click = this.#click;
    this.#click = undefined;
    if (!occupant?.isPlayer || !occupant.alive || cannon.cooldown > 0 || cannon.ammo <= 0) return;
    if (isTriggered(cannon, occupant)) {
      this.#click = { by: occupant, secondsLeft: MAX_WAIT_SECONDS };
    } else if (click?.by === occupant && click.secondsLeft > 0) {
      if (this.canFire(seat, cannon)) this.fire(seat, cannon);
      else this.#click = { by: occupant, secondsLeft: click.secondsLeft - dt };
    }
  }

  override canFire({ occupant }: VehicleSeat, weapon: SeatWeapon): boolean {
    if (!isCannon(weapon)) return true;
    if (occupant?.isPlayer && occupant === this.driver && this.#turnLeft > MAX_TURN_LEFT) return false;
    return !!occupant && Math.abs(wrapAngle(aimAngle(this, occupant) - this.turretYaw)) <= MAX_AIM_ERROR;
  }
}
