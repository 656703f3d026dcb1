import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { BrowserEngineStatus, Configuration } from "@/lib/records/config";

/** Whether bots are offered a browser of their own; off by default. */
export function builtInBrowserEnabled(config: Configuration | null): boolean {
  return config?.features.browser === true;
}

export function hasBrowserEngine(config: Configuration | null): boolean {
  return config?.browserEngine.kind === "engine";
}

/** Why the browser engine is unavailable; undefined if it is available. */
export function browserEngineProblem(engine: BrowserEngineStatus | undefined): string | undefined {
  if (engine?.kind === "engine") return undefined;
  if (engine?.installable) return translate("browser.notInstalled");
  return engine?.reason || translate("browser.noEngine");
}

/** Whether to offer the bot its own browser, even if its engine still has to be installed. */
export function offersLiveBrowser({ browser }: Pick<Bot, "browser">, config: Configuration | null): boolean {
  const canHaveEngine = hasBrowserEngine(config) || config?.browserEngine.installable === true;
  return builtInBrowserEnabled(config) && browser && canHaveEngine;
}
