import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { BrowserEngineStatus, Configuration } from "@/lib/records/config";

/** Why there is no browser engine; undefined if there is one. */
export function browserEngineProblem(engine: BrowserEngineStatus | undefined): string | undefined {
  if (engine?.kind === "engine") return undefined;
  if (engine?.installable) return translate("browser.notInstalled");
  return engine?.reason || translate("browser.noEngine");
}

/** Whether the bot can have a browser of its own, perhaps once the engine is installed. */
export function offersLiveBrowser({ browser }: Pick<Bot, "browser">, config: Configuration | null): boolean {
  const engine = config?.browserEngine;
  return config?.features.browser === true && browser && (engine?.kind === "engine" || engine?.installable === true);
}
