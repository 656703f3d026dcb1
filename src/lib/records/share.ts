/** A public link to a thread's conversation, or to a site that its computer serves. */
export interface ThreadShare {
  readonly id: string;
  readonly label: string;
  readonly port?: number | null;
  readonly path?: string | null;
  /** Whether visitors may also send requests that change something. */
  readonly interactive: boolean;
  readonly createdAt?: string;
  readonly expiresAt?: string | null;
  /** The read-only page of the conversation. */
  readonly threadUrl: string;
  /** The public address of the site; null for a conversation share. */
  readonly previewUrl: string | null;
}
