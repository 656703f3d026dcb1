import { decodeBase64, encodeBase64 } from "../values/base64";
import { IdeRemoteError } from "./remote-error";

export function utf8Bytes(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text);
}

/** Encodes bytes as base64url without padding. */
export function base64UrlEncode(bytes: Uint8Array): string {
  return encodeBase64(bytes).replaceAll("+", "-").replaceAll("/", "_").replace(/=+$/, "");
}

export function base64UrlDecode(text: string): Uint8Array<ArrayBuffer> {
  // Base64url text of whole bytes never has a length of 4n + 1 characters.
  if (!/^[\w-]*$/.test(text) || text.length % 4 === 1) throw new IdeRemoteError("Not base64url", "malformed");
  return decodeBase64(text.replaceAll("-", "+").replaceAll("_", "/"));
}
