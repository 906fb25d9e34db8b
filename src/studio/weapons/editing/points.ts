// The points of a weapon profile: hands, sight, barrel exits and attachment mounts.
import { MAX_EMITTERS, type Socket } from '#content/definitions/weapons/weaponDefinition.ts';
import type { Grip, WeaponProfile } from '#content/projects/weapons/weaponProject.ts';
import { ITEMS } from '#content/stock/items.ts';
import { assert } from '#core/checks.ts';
import { isRecord } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';

interface PointRecord {
  position: Vector3Tuple;
  rotation?: Vector3Tuple;
  direction?: Vector3Tuple;
}

export interface WeaponPoint {
  /** "primary", "secondary", "sight", "muzzle:<index>" or "socket:<slot>". */
  readonly key: string;
  readonly kind: 'primary' | 'secondary' | 'sight' | 'muzzle' | 'socket';
  readonly label: string;
  readonly record: PointRecord;
}

export const MOUNT_NAMES: Readonly<Record<Socket, string>> = {
  optic: 'Sight mount',
  muzzle: 'Barrel attachment mount',
  underbarrel: 'Under-barrel mount',
  magazine: 'Magazine mount',
};

const mountName = (slot: string): string =>
  Object.hasOwn(MOUNT_NAMES, slot) ? MOUNT_NAMES[slot as Socket] : `${slot} mount`;

export const newSupportHand = (): Grip => ({ position: [0, 0, -0.25], rotation: [0, 0, 0] });

/** In the order of the point selector; the trigger hand is first. */
export function pointsOf(profile: WeaponProfile): [WeaponPoint, ...WeaponPoint[]] {
  const { primaryGrip, secondaryGrip, sight, emitters, sockets } = profile;
  const point = (kind: WeaponPoint['kind'], label: string, record: PointRecord, name?: string | number) => ({
    kind,
    label,
    record,
    key: name === undefined ? kind : `${kind}:${name}`,
  });
  return [
    point('primary', 'Trigger hand', primaryGrip),
    ...(secondaryGrip ? [point('secondary', 'Support hand', secondaryGrip)] : []),
    ...(sight ? [point('sight', 'Sight alignment point', sight)] : []),
    ...emitters.map((exit, index) => point('muzzle', `Barrel exit ${index + 1} (muzzle)`, exit, index)),
    ...Object.entries(sockets).map(([slot, mount]) => point('socket', mountName(slot), mount, slot)),
  ];
}

/** The trigger hand stands in for a point that no longer exists. */
export function selectedPoint({
  profile,
  pointKey,
}: Pick<WeaponWorkshop, 'profile' | 'pointKey'>): WeaponPoint {
  const points = pointsOf(profile);
  return points.find(({ key }) => key === pointKey) ?? points[0];
}

export function selectPoint(workshop: WeaponWorkshop, key: string): void {
  workshop.cancelPick();
  workshop.pointKey = key;
}

export function editPoint(workshop: WeaponWorkshop, changes: Partial<PointRecord>, gesture?: unknown): void {
  const { pointKey } = workshop;
  workshop.change(({ definition }) => {
    Object.assign(selectedPoint({ profile: definition.weapon, pointKey }).record, changes);
  }, gesture);
}

/** Also grows the magazine to one complete shot. */
export function addMuzzle(workshop: WeaponWorkshop): void {
  const index = workshop.profile.emitters.length;
  assert(index < MAX_EMITTERS, 'Maximum 16 muzzles');
  workshop.change(({ definition }) => {
    const { emitters, ammoPerEmitter = 1 } = definition.weapon;
    emitters.push({ id: `muzzle${index}`, position: [0, 0, -0.3], direction: [0, 0, -1] });
    const shot = emitters.length * ammoPerEmitter;
    if (definition.magazine < shot) definition.magazine = shot;
  });
  workshop.pointKey = `muzzle:${index}`;
}

export function addSupportHand(workshop: WeaponWorkshop): void {
  workshop.changeProfile((profile) => Object.assign(profile, { secondaryGrip: newSupportHand() }));
  workshop.pointKey = 'secondary';
}

/**
 * Adds the mount chosen in the workshop, and its slot to the weapon's attachment slots. A weapon without the rail, thread or
 * magazine that attachments ask for gets a stock gun's, or nothing would fit.
 */
export function addMount(workshop: WeaponWorkshop): void {
  const { socket } = workshop;
  workshop.change(({ definition }) => {
    definition.weapon.sockets[socket] = { position: [0, 0.05, 0], rotation: [0, 0, 0] };
    const { attachments } = definition;
    const listed = Array.isArray(attachments) ? attachments.map((slot) => [slot, true]) : [];
    const slots = isRecord(attachments) ? attachments : Object.fromEntries(listed);
    definition.attachments = { ...slots, [socket]: true };
    const { mount } = definition.weapon.preset === 'pistol' ? ITEMS.glock : ITEMS.rifle;
    definition.mount = { ...mount, ...definition.mount };
  });
  workshop.pointKey = `socket:${socket}`;
}

/** Removes the selected support hand, barrel exit or mount. */
export function removePoint(workshop: WeaponWorkshop): void {
  const { key, kind } = selectedPoint(workshop);
  const isLastMuzzle = kind === 'muzzle' && workshop.profile.emitters.length === 1;
  assert(kind !== 'primary' && !isLastMuzzle, 'Keep a primary grip and at least one muzzle');
  const name = key.slice(kind.length + 1);
  workshop.changeProfile((profile) => {
    if (kind === 'secondary') delete profile.secondaryGrip;
    if (kind === 'muzzle') profile.emitters.splice(Number(name), 1);
    if (kind === 'socket') delete profile.sockets[name as Socket];
  });
  workshop.pointKey = 'primary';
}
