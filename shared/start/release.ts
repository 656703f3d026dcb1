export interface Release {
  readonly version: string;
  /** The raw Ed25519 key that update manifests must be signed with, in base64. */
  readonly publicKey: string;
}

/** Replaced with a literal by `npm run release`, so that no setting can change it. */
declare const ORVANE_RELEASE: Release | undefined;

/** The release that this code was built for; undefined in a checkout. */
export const RELEASE: Release | undefined = typeof ORVANE_RELEASE === "undefined" ? undefined : ORVANE_RELEASE;
