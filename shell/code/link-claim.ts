import type { SchemeRegistry } from "../host/scheme-registry";
import { CODE_SCHEME } from "./chat-link";

/** Makes this install the system's handler of code links, unless a standalone code application is. Never rejects. */
export async function claimCodeLinks(registry: SchemeRegistry): Promise<void> {
  try {
    if (!/orvane code|orvane[- ]ide/i.test(await registry.handlerOf(CODE_SCHEME))) await registry.claim(CODE_SCHEME);
  } catch (error) {
    console.warn(`[code] could not claim ${CODE_SCHEME}:// links:`, error instanceof Error ? error.message : error);
  }
}
