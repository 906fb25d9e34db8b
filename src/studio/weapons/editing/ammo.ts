// The pack's own ammunition types, and the values of the form that edits them.
import { installedItemOwner } from '#content/projects/itemOwners.ts';
import { validateWeaponProject } from '#content/projects/weapons/readWeaponProject.ts';
import type { AuthoredGun, WeaponProject } from '#content/projects/weapons/weaponProject.ts';
import { type AmmoDefinition, ITEMS, type Projectile } from '#content/stock/items.ts';
import { assert } from '#core/checks.ts';
import { cloneData, isRecord, plainData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';

const DEFAULT_NUMBERS = {
  maxDamage: 30,
  minDamage: 24,
  fullDamageRange: 30,
  minDamageRange: 200,
  speed: 75,
  gravity: 2.5,
  splashDamage: 100,
  radius: 4,
};

export type AmmoNumber = keyof typeof DEFAULT_NUMBERS;
type AmmoForm = typeof DEFAULT_NUMBERS & { id: string; name: string; behavior: 'bullet' | 'rocket' };

/** A draft's table may be damaged. */
const packAmmo = ({ ammo }: WeaponProject): Map<string, AmmoDefinition | undefined> =>
  new Map(Object.entries(isRecord(ammo) ? ammo : {}));

/** An installed version of the pack itself is left out. */
const isOffered = (id: string, project: WeaponProject): boolean =>
  ![undefined, project.id].includes(installedItemOwner(id));

/** The catalogue's ammunition, then the pack's. */
export const ammoChoices = (project: WeaponProject): { value: string; label: string }[] => [
  ...Object.entries(ITEMS).flatMap(([value, item]) =>
    item?.kind === 'ammo' && isOffered(value, project) ? { value, label: item.name } : [],
  ),
  ...[...packAmmo(project)].map(([value, type]) => ({ value, label: `${type?.name ?? value} (this pack)` })),
];

/** The projectile of the catalogue's launcher for an ammunition type. The stock rocket has none of its own. */
function launchedProjectile(ammo: string): Projectile | undefined {
  const launcher = Object.values(ITEMS).find(
    (item) => item?.kind === 'gun' && item.ammo === ammo && item.projectile,
  );
  return launcher?.kind === 'gun' ? launcher.projectile : undefined;
}

/** Also sets whether the gun fires bullets or projectiles, since its own projectile would replace the bullets. */
function loadGun(gun: AuthoredGun, id: string, project: WeaponProject): void {
  const type = packAmmo(project).get(id) ?? ITEMS[id];
  const projectile = launchedProjectile(id);
  gun.ammo = id;
  if (type?.kind === 'ammo' && (type.ballistics || type.projectile)) delete gun.projectile;
  else if (projectile) gun.projectile = cloneData(projectile);
}

export const setAmmo = (workshop: WeaponWorkshop, id: string): void =>
  workshop.change(({ definition }) => loadGun(definition, id, workshop.project));

/** Opens the dialog for a pack type, or without an id for a new one. */
export function editAmmo(workshop: WeaponWorkshop, id?: string): void {
  assert(
    id === undefined || packAmmo(workshop.project).has(id),
    'Base ammo stays unchanged. Choose New ammo type to make your own variant.',
  );
  workshop.ammoDialog = { id, error: '' };
}

/** The values that the dialog opens with. */
export function ammoForm(project: WeaponProject, id?: string): AmmoForm {
  const { name = 'Custom rounds', ballistics, projectile } = (id && packAmmo(project).get(id)) || {};
  const form = { ...DEFAULT_NUMBERS, ...ballistics, id: id ?? 'custom-ammo', name };
  if (!projectile) return { ...form, behavior: 'bullet' };
  const { speed, gravity = 9.8, direct = 0, splash } = projectile;
  const explosion = { splashDamage: splash?.damage ?? 0, radius: splash?.radius ?? 1 };
  return { ...form, ...explosion, behavior: 'rocket', maxDamage: direct, speed, gravity };
}

function definitionOf(form: AmmoForm): AmmoDefinition {
  const { name, maxDamage, minDamage, fullDamageRange, minDamageRange, speed, gravity, radius } = form;
  const item = { name, kind: 'ammo', size: [1, 1], stack: 60, color: 0xc9a764 } as const;
  if (form.behavior === 'bullet') {
    return { ...item, ballistics: { maxDamage, minDamage, fullDamageRange, minDamageRange } };
  }
  const splash = { damage: form.splashDamage, radius };
  return { ...item, projectile: { speed, gravity, direct: maxDamage, splash, look: 'rocket' } };
}

/** Stores the type and loads the selected weapon with it. A refusal shows in the dialog, which stays open. */
export function saveAmmo(workshop: WeaponWorkshop, form: AmmoForm): void {
  const { ammoDialog: dialog, readOptions } = workshop;
  if (!dialog) return;
  const { id } = form;
  const project = cloneData(workshop.project);
  const types = packAmmo(project);
  try {
    const isTaken = types.has(id) || ITEMS[id] || project.weapons.some((weapon) => weapon.id === id);
    assert(dialog.id !== undefined || !isTaken, 'Choose a unique ammo ID');
    project.ammo = { ...project.ammo, [id]: definitionOf(form) };
    // A weapon whose ammunition isn't installed must not keep the author from making a type for it.
    validateWeaponProject(project, { ...readOptions, itemOwner: () => '' });
    // An id such as "constructor" would make the project unsavable.
    plainData(project.ammo as unknown);
  } catch (failure) {
    dialog.error = reasonOf(failure);
    return;
  }
  workshop.store.change((edited) => {
    edited.ammo = project.ammo;
    workshop.current.definition.ammo = id;
    for (const { definition } of edited.weapons) {
      if (definition.ammo === id) loadGun(definition, id, edited);
    }
  });
  workshop.ammoDialog = undefined;
  workshop.page.note('Ammunition saved in this pack.');
}
