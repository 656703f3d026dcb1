export interface Release {
  readonly version: string;
  /** The raw Ed25519 public key with which update manifests are verified, in base64. */
  readonly publicKey: string;
}

/**
 * The release's settings. `npm run release` replaces this name with a literal, so that no environment variable can
 * change them.
 */
declare const ORVANE_RELEASE: Release | undefined;

/** The release that this code was built for; undefined in a checkout. */
export const RELEASE: Release | undefined = typeof ORVANE_RELEASE === "undefined" ? undefined : ORVANE_RELEASE;
