import { cloneData } from '#core/plainData.ts';
import { roleOf } from '#game/roles/kit.ts';
import type { ResolvedRole } from '#simulation/roles/role.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The role fields shown in menus. */
type RoleSummary = Pick<ResolvedRole, 'id' | 'label' | 'short' | 'about' | 'class' | 'abilities'>;

export interface RoleServices {
  /** Summaries of the given roles; defaults to the mode's own. */
  definitions(ids?: readonly string[]): RoleSummary[];
}

const MAX_ROLES = 256;

export const createRoleServices = ({ world, mode, active }: ServiceContext): RoleServices =>
  Object.freeze<RoleServices>({
    definitions(ids = Object.keys((mode.constructor as { readonly roles?: object }).roles ?? {})) {
      active();
      const areIds =
        Array.isArray(ids) && ids.length <= MAX_ROLES && ids.every((id) => typeof id === 'string');
      if (!areIds) throw new Error('Role metadata requires a bounded list of installed role IDs');
      return ids.map((name) => {
        const { id, label, short, about, class: playable, abilities } = roleOf(world, name);
        return { id, label, short, about, class: cloneData(playable), abilities: cloneData(abilities) };
      });
    },
  });
