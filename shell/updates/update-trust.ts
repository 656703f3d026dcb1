import { createPublicKey, verify } from "node:crypto";
import { fetchFromFeed, manifestName } from "./feed";

/** What precedes a raw Ed25519 key in its SubjectPublicKeyInfo form (RFC 8410). */
const SPKI_PREFIX = Buffer.from("302a300506032b6570032100", "hex");
const SIGNATURE_BYTES = 64;

/** The feed has no release for this operating system. */
export class NoFeedError extends Error {
  readonly code = "NO_FEED_FOR_PLATFORM";
}

export interface ManifestFacts {
  readonly version: string | undefined;
  readonly hashes: ReadonlySet<string>;
}

/** The part of the update framework's view of a manifest that must equal the signed one. */
export interface OfferedUpdate {
  readonly version: string;
  readonly files: readonly { readonly sha512?: string | undefined }[];
  readonly sha512?: string | undefined;
}

/** Fetches this system's manifest and returns its facts if the signature is that of `publicKey` (raw, in base64). */
export async function verifyManifest(feed: string, publicKey: string): Promise<ManifestFacts> {
  const name = manifestName(process.platform);
  const [manifest, signature] = await Promise.all([fetchFromFeed(feed, name), fetchFromFeed(feed, `${name}.sig`)]);
  if (!manifest.ok && manifest.status !== 404) throw new Error(`update feed answered ${manifest.status} for ${name}`);

  const bytes = Buffer.from(await manifest.arrayBuffer());
  const text = bytes.toString("utf8");
  // A web host may answer a missing file with an HTML page and status 200.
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

/** The framework fetches the manifest for itself, and a feed could answer the two requests differently. */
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
