import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import { type NpcBehavior, normalizeBehavior } from '#simulation/roles/behavior.ts';
import type { RoleSpec } from '#simulation/roles/role.ts';
import { type RolePackages, RoleRegistry } from '../roleRegistry.ts';

/** A fake package manager for role tests. Each name belongs to the first package that claims it. */
export class TestPackages implements RolePackages {
  readonly bodies = new BodyRegistry();
  readonly modes: Record<string, { readonly roles: Record<string, RoleSpec> }> = {};
  readonly claims = new Map<string, string>();
  readonly roles = new RoleRegistry(this);

  claim(packageId: string, kind: string, name: string): void {
    const owner = this.claims.get(`${kind}:${name}`) ?? packageId;
    if (owner !== packageId)
      throw new Error(`Packages ${owner} and ${packageId} both provide role "${name}"`);
    this.claims.set(`${kind}:${name}`, packageId);
  }

  /** Returns a stub for any id that starts with "npc.". */
  behavior(id: string): NpcBehavior {
    if (!id.startsWith('npc.')) throw new Error(`No NPC behavior "${id}"`);
    return normalizeBehavior({ id, run: () => true });
  }
}
