import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { base64UrlDecode, base64UrlEncode, utf8Bytes } from "./bytes";
import { IdeRemoteError } from "./remote-error";

/**
 * Orvane Code and a paired phone exchange files that the platform carries but can neither read nor forge. Each file
 * is one record, sealed with AES-256-GCM under keys that both derive from the pairing link's pre-shared key.
 */
export const IDE_REMOTE_VERSION = 1;

/** The protocol's name and version. It is part of the key derivation and of each file's authenticated data. */
const IDE_REMOTE_LABEL = "orvane-code-remote-v1";

/** "d2p": from the computer to the phone. "p2d": from the phone to the computer. */
export type IdeDirection = "d2p" | "p2d";

export interface IdePairingKeys extends Readonly<Record<IdeDirection, CryptoKey>> {
  /** The id of these keys, which distinguishes a file sealed under another pairing code from a damaged one. */
  readonly kid: string;
}

const ALGORITHM = "A256GCM";
const IV_BYTES = 12;
const KEY_ID_BITS = 72;

const envelopeSchema = z.object({
  v: z.literal(IDE_REMOTE_VERSION),
  kid: z.string(),
  alg: z.literal(ALGORITHM),
  iv: z.string(),
  ct: z.string(),
});

const derivations = new Map<string, Promise<IdePairingKeys>>();

/** Derives the keys from a pre-shared key. Results are cached for the life of the process. */
export function deriveIdePairingKeys(psk: string): Promise<IdePairingKeys> {
  const known = derivations.get(psk);
  if (known) return known;
  const derivation = computeKeys(psk);
  derivations.set(psk, derivation);
  derivation.catch(() => derivations.delete(psk));
  return derivation;
}

/**
 * Encrypts a record and returns the text of its file. `logicalName` binds the file to its place: see
 * `remote-folder.ts`.
 */
export async function sealIdeMessage(
  keys: IdePairingKeys,
  direction: IdeDirection,
  logicalName: string,
  value: unknown,
): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  const algorithm = { name: "AES-GCM", iv, additionalData: ideRemoteAssociatedData(direction, logicalName) };
  const ciphertext = await crypto.subtle.encrypt(algorithm, keys[direction], utf8Bytes(JSON.stringify(value)));
  return JSON.stringify({
    v: IDE_REMOTE_VERSION,
    kid: keys.kid,
    alg: ALGORITHM,
    iv: base64UrlEncode(iv),
    ct: base64UrlEncode(new Uint8Array(ciphertext)),
  } satisfies z.infer<typeof envelopeSchema>);
}

/** Decrypts a file and resolves to its record. Rejects with an `IdeRemoteError`. */
export async function openSealedIdeFile(
  keys: IdePairingKeys,
  direction: IdeDirection,
  logicalName: string,
  text: string,
): Promise<unknown> {
  const content = tryParseJson(text);
  if (content === undefined) throw new IdeRemoteError("Sealed file is not JSON", "malformed");
  const envelope = envelopeSchema.safeParse(content).data;
  if (!envelope) throw new IdeRemoteError("Sealed file is malformed", "malformed");
  if (envelope.kid !== keys.kid) throw new IdeRemoteError("Sealed with another pairing", "wrong-key");
  try {
    const iv = base64UrlDecode(envelope.iv);
    const algorithm = { name: "AES-GCM", iv, additionalData: ideRemoteAssociatedData(direction, logicalName) };
    const record = await crypto.subtle.decrypt(algorithm, keys[direction], base64UrlDecode(envelope.ct));
    return JSON.parse(new TextDecoder().decode(record));
  } catch {
    throw new IdeRemoteError("Sealed file failed authentication", "unauthenticated");
  }
}

/** Whether a file claims to be sealed with these keys. Compares only the id in it, without decrypting it. */
export function isSealedWith({ kid }: IdePairingKeys, text: string): boolean {
  return envelopeSchema.safeParse(tryParseJson(text)).data?.kid === kid;
}

/** The additional authenticated data of the encryption. */
function ideRemoteAssociatedData(direction: IdeDirection, logicalName: string): Uint8Array<ArrayBuffer> {
  return utf8Bytes(`${IDE_REMOTE_LABEL}|${direction}|${logicalName}`);
}

async function computeKeys(psk: string): Promise<IdePairingKeys> {
  const secret = await crypto.subtle.importKey("raw", base64UrlDecode(psk), "HKDF", false, ["deriveKey", "deriveBits"]);
  const hkdf = (info: string) => ({
    name: "HKDF",
    hash: "SHA-256",
    salt: utf8Bytes(IDE_REMOTE_LABEL),
    info: utf8Bytes(info),
  });
  const fileKey = (direction: IdeDirection) =>
    crypto.subtle.deriveKey(hkdf(direction), secret, { name: "AES-GCM", length: 256 }, false, ["encrypt", "decrypt"]);
  const [d2p, p2d, keyId] = await Promise.all([
    fileKey("d2p"),
    fileKey("p2d"),
    crypto.subtle.deriveBits(hkdf("kid"), secret, KEY_ID_BITS),
  ]);
  return { d2p, p2d, kid: base64UrlEncode(new Uint8Array(keyId)) };
}
