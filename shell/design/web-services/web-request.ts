import { PICTURES_ORIGIN } from "@shared/design/pictures-origin";
import type { createLocalPictureHandler } from "./local-pictures";

export type WebRequest = (address: string, init?: RequestInit) => Promise<Response>;

/**
 * Returns a `fetch` function that also supports the local platform's pictures, and whose network errors name the host.
 */
export function createWebRequest(pictures: ReturnType<typeof createLocalPictureHandler>): WebRequest {
  return async (address, init) => {
    const { origin, host } = new URL(address);
    if (origin === PICTURES_ORIGIN) return pictures(new Request(address, init));
    try {
      return await fetch(address, init);
    } catch (error) {
      throw new Error(describeNetworkError(host, error), { cause: error });
    }
  };
}

/** Returns an error text with the host and the error code, because `fetch` itself only reports "fetch failed". */
function describeNetworkError(host: string, error: unknown): string {
  if (error instanceof Error && error.name === "TimeoutError") return `${host} did not answer in time`;
  const cause = error instanceof Error && error.cause;
  const code = cause instanceof Error && "code" in cause ? ` (${cause.code})` : "";
  return `${host} can't be reached${code}`;
}
