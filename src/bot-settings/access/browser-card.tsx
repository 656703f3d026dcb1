import { desktopBridge } from "@/lib/bridge/bridge";
import { browserEngineProblem, builtInBrowserEnabled, hasBrowserEngine } from "@/lib/computer/browser-engine";
import { useAppStore } from "@/store";
import { SettingsCard, Switch } from "@/ui";
import type { SectionProps } from "../use-bot-settings-derived";

/** Enables or disables the bot's own browser. */
export function BrowserCard({ bot, derived: { engine, patch } }: SectionProps) {
  const browserEngine = useAppStore(({ config }) => config?.browserEngine);
  const isOffered = useAppStore(({ config }) => builtInBrowserEnabled(config));
  const canUse = engine?.capabilities.browserMcp === true;
  const hasEngine = useAppStore(({ config }) => hasBrowserEngine(config));
  const isInstallable = browserEngine?.installable === true;
  const isAllowed = bot.browser !== false;
  const isEnabled = isOffered && isAllowed;
  const isOff = bot.computer === "off";

  function explanationText(): string | undefined {
    if (!hasEngine) {
      const isBlockedOnWindows = desktopBridge()?.platform === "win32" && !isInstallable;
      return isBlockedOnWindows
        ? "The built-in browser is not available on Orvane yet."
        : browserEngineProblem(browserEngine);
    }
    if (!isOffered) return "The built-in browser is switched off under App Settings → Experimental.";
    if (!canUse) return "This bot's current engine cannot use the built-in browser.";
    if (isOff) {
      return "Works on is set to Off, so this bot has no browser. Pick another destination above to give it one.";
    }
    return isEnabled
      ? "This bot has its own browser with its own logins."
      : "Keep the built-in browser unavailable to this bot.";
  }
  const canEnable = (hasEngine || isInstallable) && isOffered && canUse;
  return (
    <SettingsCard
      title="Browser"
      subtitle={explanationText()}
      action={
        <Switch
          aria-label="Give this bot a built-in browser"
          title={isOff ? "Works on is set to Off, so this bot has no browser" : undefined}
          checked={isEnabled && !isOff}
          disabled={isOff || (!isEnabled && !canEnable)}
          onClick={() => patch({ browser: !isAllowed })}
        />
      }
    />
  );
}
