import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { BrowserEngineStatus, Configuration } from "@/lib/records/config";

/** Why the browser engine is unavailable; undefined if it is available. */
export function browserEngineProblem(engine: BrowserEngineStatus | undefined): string | undefined {
  if (engine?.kind === "engine") return undefined;
  if (engine?.installable) return translate("browser.notInstalled");
  return engine?.reason || translate("browser.noEngine");
}

/** Whether to offer the bot its own browser, even if its engine still has to be installed. */
export function offersLiveBrowser({ browser }: Pick<Bot, "browser">, config: Configuration | null): boolean {
  const engine = config?.browserEngine;
  return config?.features.browser === true && browser && (engine?.kind === "engine" || engine?.installable === true);
}
