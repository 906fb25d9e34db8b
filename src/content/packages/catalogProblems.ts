/** What is wrong with the packages of a catalogue. */
export class CatalogProblems {
  /** One message per problem, in the order found. */
  readonly issues: string[] = [];
  /** Why a package can't be installed, by its key. The first reason counts. */
  readonly reasons = new Map<string, string>();

  exclude(key: string, reason: string): void {
    this.issues.push(`${key} unavailable: ${reason}`);
    if (!this.reasons.has(key)) this.reasons.set(key, reason);
  }
}
