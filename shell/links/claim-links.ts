import type { SchemeRegistry } from "../host/scheme-registry";

const APP_SCHEME = "orvanebot";
const CODE_SCHEME = "orvane-ide";

/**
 * Whether this install may register as the handler of links. A checkout must not replace an installed copy, and a Store
 * install declares its links in its package.
 */
export function mayClaimLinks(appDir: string, isInstalled: boolean): boolean {
  return isInstalled && !/\\WindowsApps\\/i.test(appDir);
}

/**
 * Registers this install as the system's handler of the app's links. Also registers code links, unless a standalone
 * code application handles them. Never rejects.
 */
export async function claimLinks(registry: SchemeRegistry, { hasCode }: { readonly hasCode: boolean }): Promise<void> {
  try {
    const takesCode = hasCode && !/orvane code|orvane[- ]ide/i.test(await registry.handlerOf(CODE_SCHEME));
    await registry.claim(takesCode ? [APP_SCHEME, CODE_SCHEME] : [APP_SCHEME]);
  } catch (error) {
    console.warn("[orvane] could not claim the app's links:", error instanceof Error ? error.message : error);
  }
}
