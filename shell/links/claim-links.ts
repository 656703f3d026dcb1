import type { SchemeRegistry } from "../host/scheme-registry";

const APP_SCHEME = "orvanebot";
const CODE_SCHEME = "orvane-ide";

/** A checkout must not take the links from an installed copy, and a Store install declares them in its package. */
export function mayClaimLinks(appDir: string, isInstalled: boolean): boolean {
  return isInstalled && !/\\WindowsApps\\/i.test(appDir);
}

/**
 * Makes this install the system's handler of the app's links and, unless a standalone code application is, of code
 * links. Never rejects.
 */
export async function claimLinks(registry: SchemeRegistry, { hasCode }: { readonly hasCode: boolean }): Promise<void> {
  try {
    const takesCode = hasCode && !/orvane code|orvane[- ]ide/i.test(await registry.handlerOf(CODE_SCHEME));
    await registry.claim(takesCode ? [APP_SCHEME, CODE_SCHEME] : [APP_SCHEME]);
  } catch (error) {
    console.warn("[orvane] could not claim the app's links:", error instanceof Error ? error.message : error);
  }
}
