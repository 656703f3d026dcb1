import type { SchemeRegistry } from "../host/scheme-registry";
import { CODE_SCHEME } from "./chat-link";

/** A checkout must not take the links from an installed copy, and a Store install declares them in its package. */
export function mayClaimCodeLinks(appDir: string, isInstalled: boolean): boolean {
  return isInstalled && !/\\WindowsApps\\/i.test(appDir);
}

/** Makes this install the system's handler of code links, unless a standalone code application is. Never rejects. */
export async function claimCodeLinks(registry: SchemeRegistry): Promise<void> {
  try {
    if (!/orvane code|orvane[- ]ide/i.test(await registry.handlerOf(CODE_SCHEME))) await registry.claim(CODE_SCHEME);
  } catch (error) {
    console.warn(`[code] could not claim ${CODE_SCHEME}:// links:`, error instanceof Error ? error.message : error);
  }
}
