/** A public link to a thread's conversation, or to a site that its computer serves. */
export interface ThreadShare {
  readonly id: string;
  readonly label: string;
  readonly port?: number | null;
  readonly path?: string | null;
  /** Whether visitors may also send requests that modify data. */
  readonly interactive: boolean;
  readonly createdAt?: string;
  readonly expiresAt?: string | null;
  /** The URL of the read-only page with the conversation. */
  readonly threadUrl: string;
  /** The public URL of the shared site; null for a shared conversation. */
  readonly previewUrl: string | null;
}
