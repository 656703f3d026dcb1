import { IdeRemoteError } from "./remote-error";

/** More arguments than this could overflow the stack of `fromCharCode`. */
const PIECE = 8192;

export function utf8Bytes(text: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(text);
}

export function base64Encode(bytes: Uint8Array): string {
  let binary = "";
  for (let start = 0; start < bytes.length; start += PIECE) {
    binary += String.fromCharCode(...bytes.subarray(start, start + PIECE));
  }
  return btoa(binary);
}

/** Throws if the text is not base64. */
export function base64Decode(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}

/** Without padding. */
export function base64UrlEncode(bytes: Uint8Array): string {
  return base64Encode(bytes).replaceAll("+", "-").replaceAll("/", "_").replace(/=+$/, "");
}

export function base64UrlDecode(text: string): Uint8Array<ArrayBuffer> {
  // No whole number of bytes takes 4n + 1 characters.
  if (!/^[\w-]*$/.test(text) || text.length % 4 === 1) throw new IdeRemoteError("Not base64url", "malformed");
  return base64Decode(text.replaceAll("-", "+").replaceAll("_", "/"));
}
