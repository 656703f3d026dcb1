import { createPublicKey, verify } from "node:crypto";
import { fetchFromFeed, manifestName } from "./feed";

/** The bytes that precede a raw Ed25519 key in the SubjectPublicKeyInfo format (RFC 8410). */
const SPKI_PREFIX = Buffer.from("302a300506032b6570032100", "hex");
const SIGNATURE_BYTES = 64;

/** Thrown if the feed has no release for this operating system. */
export class NoFeedError extends Error {
  readonly code = "NO_FEED_FOR_PLATFORM";
}

export interface ManifestFacts {
  readonly version: string | undefined;
  readonly hashes: ReadonlySet<string>;
}

/** The fields of the manifest from `readUpdateInfo` that must match the signed manifest. */
export interface OfferedUpdate {
  readonly version: string;
  readonly files: readonly { readonly sha512?: string | undefined }[];
  readonly sha512?: string | undefined;
}

/**
 * Fetches this system's manifest and verifies its signature with `publicKey` (raw, in base64). Returns the manifest's
 * data.
 */
export async function verifyManifest(feed: string, publicKey: string): Promise<ManifestFacts> {
  const name = manifestName(process.platform);
  const [manifest, signature] = await Promise.all([fetchFromFeed(feed, name), fetchFromFeed(feed, `${name}.sig`)]);
  if (!manifest.ok && manifest.status !== 404) throw new Error(`update feed answered ${manifest.status} for ${name}`);

  const bytes = Buffer.from(await manifest.arrayBuffer());
  const text = bytes.toString("utf8");
  // Some web hosts respond to a missing file with an HTML page and status 200.
  const isPage = /text\/html/i.test(manifest.headers.get("content-type") ?? "");
  if (!manifest.ok || isPage || !/^version:/m.test(text)) throw new NoFeedError(`no ${name} on the update feed yet`);
  if (!signature.ok) throw new Error(`update feed has no signature for ${name} (${signature.status})`);

  const signed = Buffer.from((await signature.text()).trim(), "base64");
  const der = Buffer.concat([SPKI_PREFIX, Buffer.from(publicKey, "base64")]);
  const key = createPublicKey({ key: der, format: "der", type: "spki" });
  if (signed.length !== SIGNATURE_BYTES || !verify(null, bytes, key, signed)) {
    throw new Error("update manifest signature did not verify — refusing the update");
  }
  return readManifestFacts(text);
}

function readManifestFacts(text: string): ManifestFacts {
  const hashes = text.matchAll(/^[ \t]*(?:-[ \t]*)?sha512:[ \t]*['"]?([A-Za-z0-9+/=]+)/gm);
  return {
    version: /^version:[ \t]*['"]?([^'"\s]+)/m.exec(text)?.[1],
    hashes: new Set(Array.from(hashes, ([, hash = ""]) => hash)),
  };
}

/**
 * Throws if the two manifests differ. `readUpdateInfo` fetches the manifest separately, and a feed could respond
 * differently to the two requests.
 */
export function assertInfoMatchesSigned(info: OfferedUpdate | undefined, signed: ManifestFacts): void {
  if (!info || !signed.version || info.version !== signed.version) {
    const versions = `${signed.version ?? "none"} signed, ${info?.version ?? "none"} read`;
    throw new Error(`the update feed changed while checking (${versions}) — refusing the update`);
  }
  const hashes = [...info.files.map(({ sha512 }) => sha512), ...(info.sha512 === undefined ? [] : [info.sha512])];
  if (hashes.length === 0 || !hashes.every((hash) => hash !== undefined && signed.hashes.has(hash))) {
    throw new Error(
      `the installer listed for ${info.version} is not the one in the signed manifest — refusing the update`,
    );
  }
}
