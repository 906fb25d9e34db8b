import { misspeltFields } from '#content/definitions/misspeltFields.ts';
import { fieldsOf, recordKeys } from '#core/plainData.ts';
import { BASE_PROFILE } from '#simulation/roles/profile.ts';
import { ROLE_FIELDS, type RoleClass, type RoleLook } from '#simulation/roles/role.ts';

/** Packages may add their own. */
export const PROFILE_FIELDS: readonly string[] = [
  ...recordKeys(BASE_PROFILE),
  'followDistance',
  'followLeash',
  'allowLoot',
];
const LOOK_FIELDS = recordKeys<keyof RoleLook>({ model: true, outfit: true });
const CLASS_FIELDS = recordKeys<keyof RoleClass>({
  limit: true,
  npcWeight: true,
  overflow: true,
  earned: true,
});
/** Only a patch adds to the behaviours with `add`. */
const DEFINITION_FIELDS = ROLE_FIELDS.filter((field) => field !== 'add');

/** Finds the misspelt fields of a new role, or of a patch. */
export function roleMistakes(subject: string, spec: unknown, isPatch = false): string[] {
  const { profile, look, class: playable } = fieldsOf(spec);
  return [
    misspeltFields(subject, fieldsOf(spec), isPatch ? ROLE_FIELDS : DEFINITION_FIELDS),
    misspeltFields(subject, fieldsOf(profile), PROFILE_FIELDS, 'profile.'),
    misspeltFields(subject, fieldsOf(look), LOOK_FIELDS, 'look.'),
    misspeltFields(subject, fieldsOf(playable), CLASS_FIELDS, 'class.'),
  ].flatMap((mistakes) => mistakes.map(({ problem }) => problem));
}
