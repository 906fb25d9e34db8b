/**
 * Gives TypeScript the types of the gltf-validator package: validateBytes takes a file's bytes and
 * resolves to a report with an error count and messages.
 */
declare module 'gltf-validator' {
  export interface Message {
    readonly code: string;
    readonly message: string;
    readonly severity: number;
    readonly pointer?: string;
  }
  export function validateBytes(
    bytes: Uint8Array,
    options?: {
      readonly externalResourceFunction?: (uri: string) => Promise<Uint8Array>;
      readonly ignoredIssues?: readonly string[];
    },
  ): Promise<{ readonly issues: { readonly numErrors: number; readonly messages: readonly Message[] } }>;
}
